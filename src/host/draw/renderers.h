#pragma once

#include <vector>

#include "host/draw/material.h"
#include "host/draw/mesh.h"
#include "host/draw/sprite.h"
#include "host/tree/component.h"

namespace velmora::host {

/// Draws what its node carries. `Enabled` is its visibility.
class Renderer : public Component {
 public:
  // One material for each part of the mesh.

  /// The materials as all their users share them.
  const std::vector<Ref<Material>>& Shared() const { return materials_; }
  void Shared(std::vector<Ref<Material>> m);
  /// Materials of this renderer alone: the first call replaces the shared ones by copies.
  const std::vector<Ref<Material>>& Own();
  void Own(std::vector<Ref<Material>> m);
  // The first of them, for those that have one; none without any.
  Ref<Material> SharedMaterial() const { return materials_.empty() ? nullptr : materials_.front(); }
  Ref<Material> OwnMaterial() { return Own().empty() ? nullptr : materials_.front(); }

  /// Renderers with a higher order cover the others.
  int Order() const { return order_; }
  void Order(int sortingOrder) { order_ = sortingOrder; }
  bool CastsShadows() const { return castsShadows_; }
  void CastsShadows(bool on) { castsShadows_ = on; }

  /// Which of the level's light maps it uses, and where on it: scale in x and y, offset in z and w. -1: none.
  int LightMap() const { return lightMap_; }
  void LightMap(int index) { lightMap_ = index; }
  Vec4 LightMapPlace() const { return lightMapPlace_; }
  void LightMapPlace(Vec4 scaleOffset) { lightMapPlace_ = scaleOffset; }

  /// In the world, around everything that it draws; it follows the node.
  virtual Box Bounds() const;

  static void Describe();

 protected:
  /// `box` as it stands in the node's space, seen from the world.
  Box InWorld(const Box& box) const;

 private:
  std::vector<Ref<Material>> materials_;
  bool own_ = false;
  int order_ = 0, lightMap_ = -1;
  bool castsShadows_ = true;
  Vec4 lightMapPlace_{1, 1, 0, 0};
};

/// Holds the mesh that the mesh renderer beside it draws.
class MeshHolder : public Component {
 public:
  Ref<host::Mesh> Mesh() const { return mesh_; }
  void Mesh(Ref<host::Mesh> m) { mesh_ = std::move(m); }

  static void Describe();

 private:
  Ref<host::Mesh> mesh_;
};

class MeshRenderer : public Renderer {
 public:
  Box Bounds() const override;
  static void Describe();
};

/// Draws a mesh that bones bend.
class SkinnedRenderer : public Renderer {
 public:
  Ref<host::Mesh> Mesh() const { return mesh_; }
  void Mesh(Ref<host::Mesh> m) { mesh_ = std::move(m); }
  /// The mesh as it stands now, without its bones.
  void Bake(host::Mesh& into) const;

  Box Bounds() const override;
  static void Describe();

 private:
  Ref<host::Mesh> mesh_;
};

class SpriteRenderer : public Renderer {
 public:
  Ref<host::Sprite> Sprite() const { return sprite_; }
  void Sprite(Ref<host::Sprite> s) { sprite_ = std::move(s); }
  static void Describe();

 private:
  Ref<host::Sprite> sprite_;
};

/// Draws the way that its node has gone.
class TrailRenderer : public Renderer {
 public:
  void Clear() {}
  static void Describe();
};

class LineRenderer : public Renderer {
 public:
  std::vector<Vec3> points{2};
  Rgba startColour{1, 1, 1, 1}, endColour{1, 1, 1, 1};
  float startWidth = 1, endWidth = 1;
  bool inWorld = true;  // else the points stand in the node's space

  Box Bounds() const override;
  static void Describe();
};

/// Draws the particles of the system beside it.
class ParticleRenderer : public Renderer {
 public:
  static void Describe();
};

/// Throws out particles. It comes with its renderer.
class ParticleSystem : public Component {
 public:
  float startSize = 1;
  Vec3 startRotation;  // radians
  bool emits = true;
  bool playAtStart = true;

  // `below`: all systems on the nodes below, too.
  void Play(bool below = true);
  void Pause(bool below = true);
  void Stop(bool below = true);
  void Clear(bool = true) {}
  bool Playing() const { return state_ == State::Plays; }
  bool Paused() const { return state_ == State::Pauses; }

  void Created() override;
  void SwitchedOn() override;
  static void Describe();

 private:
  enum class State { Stands, Plays, Pauses };
  void Enter(State state, bool below);

  State state_ = State::Stands;
};

enum class LightKind { Spot, Directional, Point };

class Light : public Component {
 public:
  LightKind kind = LightKind::Point;
  Rgba colour{1, 1, 1, 1};
  float strength = 1;
  int layers = -1;  // that it shines on
  int mode = 0;

  static void Describe();
};

}  // namespace velmora::host
