#pragma once

#include "host/draw/drawing.h"
#include "host/draw/material.h"

// Full-screen passes that draw the picture through one material.
namespace velmora {

/// Glows where its mask does.
class ScreenGlow : public host::ScreenPass {
 public:
  float threshold = 1;

  int TexNum() const { return maskNumber_; }
  /// Which mask, 1 or 2; takes effect at the start.
  void TexNum(int value) { maskNumber_ = value; }
  /// None before it has started.
  const Ref<host::Material>& Mat() const { return material_; }

  void Start() override;
  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override;
  static void Describe();

 private:
  int maskNumber_ = 1;
  Ref<host::Material> material_;
};

/// Eats the picture away from the edges of its noise.
class Dissolve : public host::ScreenPass {
 public:
  float amount = 0.1f;
  Rgba dissolveColor{1, 0, 0, 1}, dissolveColor2{1, 0.62f, 0, 1};

  /// Made on first need.
  const Ref<host::Material>& Mat();
  void DissolveTexture(Ref<host::Texture> value) { Mat()->Set("_DissolveTex", value); }

  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override;
  static void Describe();

 private:
  void Update() override;

  Ref<host::Material> material_;
};

/// All passes of one shader share their material.
class FixedPass : public host::ScreenPass {
 public:
  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override;

 protected:
  explicit FixedPass(const char* shader) : shaderName_(shader) {}

 private:
  const char* shaderName_;
};

/// The player is close to death.
class LowHp : public FixedPass {
 public:
  LowHp() : FixedPass("Engine/ImageEffect/LowHP") {}
  static void Describe();
};

/// The player is a ghost.
class Soul : public FixedPass {
 public:
  Soul() : FixedPass("Engine/ImageEffect/Soul") {}
  static void Describe();
};

}  // namespace velmora
