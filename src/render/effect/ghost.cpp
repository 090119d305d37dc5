#include "render/effect/ghost.h"

#include "base/describe.h"
#include "host/app/time.h"

namespace velmora {

void Ghost::Active() {
  for (const Ref<host::SkinnedRenderer>& render : mRenders) Run(MakeGhosts(render));
}

Routine Ghost::MakeGhosts(Ref<host::SkinnedRenderer> srcRender) {
  const int count = mTimeInterval > 0 ? static_cast<int>(mTimeLong / mTimeInterval) : 0;
  for (int i = 0; i < count && srcRender; ++i) {
    ghosts_.push_back(CreateGhost(*srcRender));
    Run(DestroyGhost(ghosts_.back()->Get<host::MeshHolder>()));
    co_await Seconds{mTimeInterval};
  }
}

Ref<host::Node> Ghost::CreateGhost(const host::SkinnedRenderer& srcRender) const {
  const host::Node& source = srcRender.Self();
  const Ref<host::Mesh> mesh = host::Mesh::Create("yingzi");
  srcRender.Bake(*mesh);
  const Ref<host::Node> ghost = host::Node::Create("yingzi");
  ghost->Position(source.Position());
  ghost->Rotation(source.Rotation());
  ghost->Scale(source.Scale());
  ghost->Add<host::MeshHolder>()->Mesh(mesh);
  ghost->Add<host::MeshRenderer>()->Shared({mMaterial});
  return ghost;
}

Routine Ghost::DestroyGhost(Ref<host::MeshHolder> srcMesh) {
  for (float remaining = mClearTime; remaining > 0 && srcMesh && srcMesh->Mesh();) {
    remaining -= host::Time().Delta();
    const float part = remaining / mClearTime;
    const Ref<host::Mesh> mesh = srcMesh->Mesh();
    mesh->colours.assign(mesh->vertices.size(), host::ToRgba8({part, part, part, 1}));
    co_await EndOfFrame{};
  }
  if (srcMesh) Drop(&srcMesh->Self());
}

void Ghost::Drop(const Ref<host::Node>& ghost) {
  if (!ghost) return;
  host::Destroy(ghost->Get<host::MeshHolder>()->Mesh());
  host::Destroy(ghost);
}

void Ghost::Removed() {
  for (const Ref<host::Node>& ghost : ghosts_) Drop(ghost);
}

void Ghost::Describe() {
  velmora::Describe<Ghost>("Ghost")
      .Base<host::Component>()
      .Field("mRenders", &Ghost::mRenders)
      .Field("mMaterial", &Ghost::mMaterial)
      .Field("mClearTime", &Ghost::mClearTime)
      .Field("mTimeLong", &Ghost::mTimeLong)
      .Field("mTimeInterval", &Ghost::mTimeInterval);
}

}  // namespace velmora
