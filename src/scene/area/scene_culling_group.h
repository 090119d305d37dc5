#pragma once

#include <vector>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

namespace host {
class SphereCollider;
}

/// Decoration that is there only while its sphere is in sight.
class CullingUnit : public host::Component {
 public:
  Ref<host::SphereCollider> sphere;
  std::vector<Ref<host::Node>> cullObjs;

  /// Switches everything, the sphere's node too.
  void Active(bool on) const;
  static void Describe();
};

/// Switches a level's units with what the main camera sees, from a moment after the level's start on. It keeps its
/// camera until `RefreshCamera`.
class SceneCullingGroup : public host::Component {
 public:
  std::vector<Ref<CullingUnit>> cullingObjs;

  /// Takes in the units as they are now. Nothing when the game doesn't use them.
  void SetUpCulling();
  void ReStart() { SetUpCulling(); }
  /// The units stay as they are.
  void Dispose() { watched_.clear(); }
  void RefreshCamera();

  void Start() override;
  static void Describe();

 private:
  struct Watched {
    Ref<CullingUnit> unit;
    Vec3 centre;
    float radius = 0;
    bool visible = false;
  };
  void LateUpdate() override;

  Ref<host::Camera> camera_;
  std::vector<Watched> watched_;
};

}  // namespace velmora
