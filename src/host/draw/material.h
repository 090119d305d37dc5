#pragma once

#include <optional>

#include "host/draw/shader.h"

namespace velmora::host {

/// A shader with the values that it reads. All renderers that share a material see its changes.
class Material final : public Object, public ShaderValues {
 public:
  /// Named like its shader.
  static Ref<Material> Create(Ref<host::Shader> shader);
  Ref<Material> Copy() const;
  /// Everything but the name.
  void CopyFrom(const Material& other);

  Ref<host::Shader> Shader() const { return shader_; }
  /// Values that were set stay.
  void Shader(Ref<host::Shader> s);
  /// Its shader lists it, or it was given a value.
  bool Has(Prop p) const;

  // The texture "_MainTex", and how it lies on the surface.
  Ref<Texture> MainTexture() const;
  void MainTexture(Ref<Texture> t);
  Vec2 Tiling() const { return tiling_; }
  void Tiling(Vec2 v) { tiling_ = v; }
  Vec2 Offset() const { return offset_; }
  void Offset(Vec2 v) { offset_ = v; }

  /// The shader's own, until another one is set.
  int Queue() const;
  void Queue(int queue) { queue_ = queue; }

  static void Describe();

 private:
  Ref<host::Shader> shader_;
  Vec2 tiling_{1, 1}, offset_;
  std::optional<int> queue_;
};

}  // namespace velmora::host
