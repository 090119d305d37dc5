#pragma once

#include <string>
#include <unordered_map>

#include "host/assets/bundle.h"
#include "host/draw/shader.h"

namespace velmora {

/// Shaders by name: those of the program first, then those of the shader bundle.
struct ShaderFind {
  /// None when neither has it.
  static Ref<host::Shader> Find(const std::string& name);

  static const Ref<host::Bundle>& assets() { return assets_; }
  /// Adds all shaders of the bundle; a name that is taken keeps its shader. None does nothing.
  static void assets(Ref<host::Bundle> bundle);
  /// Forgets the bundle's shaders.
  static void RestartGame() { shaders.clear(); }

  static inline std::unordered_map<std::string, Ref<host::Shader>> shaders;

 private:
  static inline Ref<host::Bundle> assets_;
};

}  // namespace velmora
