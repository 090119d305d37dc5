#pragma once

#include <vector>

#include "host/draw/renderers.h"
#include "host/tree/node.h"

namespace velmora {

/// Leaves images of a moving actor behind, which fade away.
class Ghost : public host::Component {
 public:
  std::vector<Ref<host::SkinnedRenderer>> mRenders;  // of whom
  Ref<host::Material> mMaterial;
  // Seconds: until an image has faded; for how long, and how often, new ones are made.
  float mClearTime = 0.5f, mTimeLong = 1, mTimeInterval = 0.02f;

  void Active();
  /// One image, which stays.
  Ref<host::Node> CreateGhost(const host::SkinnedRenderer& srcRender) const;
  /// Fades it away.
  Routine DestroyGhost(Ref<host::MeshHolder> srcMesh);

  void Removed() override;
  static void Describe();

 private:
  Routine MakeGhosts(Ref<host::SkinnedRenderer> srcRender);
  static void Drop(const Ref<host::Node>& ghost);

  std::vector<Ref<host::Node>> ghosts_;
};

}  // namespace velmora
