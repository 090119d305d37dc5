#pragma once

#include "host/draw/drawing.h"
#include "host/draw/material.h"

// Full-screen passes that draw the picture through one material.
namespace velmora {

/// Glows where its mask does.
class ScreenGlow : public host::ScreenPass {
 public:
  float threshold = 1;

  int TexNum() const { return texNum; }
  /// Which mask, 1 or 2; takes effect at the start.
  void TexNum(int value) { texNum = value; }
  /// None before it has started.
  const Ref<host::Material>& Mat() const { return _material; }

  void Start() override;
  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override;
  static void Describe();

 private:
  int texNum = 1;
  Ref<host::Material> _material;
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

  Ref<host::Material> _material;
};

/// All passes of one shader share their material.
class FixedPass : public host::ScreenPass {
 public:
  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override;

 protected:
  explicit FixedPass(const char* shader) : _shader(shader) {}

 private:
  const char* _shader;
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
