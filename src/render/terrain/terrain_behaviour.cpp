#include "render/terrain/terrain_behaviour.h"

#include <array>

#include "base/describe.h"
#include "host/draw/renderers.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"
#include "render/terrain/grass_interaction.h"

namespace velmora {

void TerrainBehaviour::Start() {
  impl_ = std::make_unique<TerrainBehaviourImpl>();
  const int chunkSize = mHorizontalChunkNum <= 0 ? 0 : mWidth / mHorizontalChunkNum;
  impl_->Init(&Self(), mHero, mVerticalChunkNum, mHorizontalChunkNum, chunkSize, mChunkLodArray);
  SetQualityLevel(quality_, project_);
  Every(0, 1, Bind<&TerrainBehaviour::_ChunkVisableUpdate>(this));
  Every(0.1f, 0.05f, Bind<&TerrainBehaviour::ShadowSurfaceUpdate>(this));
}

void TerrainBehaviour::Update() {
  if (mRealTime) UpdateForce();
}

void TerrainBehaviour::Removed() {
  mHero = nullptr;
  GrassInteraction::Instance().DoEnd();
}

void TerrainBehaviour::Hero(Ref<host::Node> hero) {
  mHero = hero;
  if (impl_) impl_->SetHero(hero);
}

void TerrainBehaviour::SetQualityLevel(TerrainQualityLevel quality, ELodProj proj) {
  quality_ = quality;
  project_ = proj;
  switch (proj) {
    case ELodProj::Zorvik:
      if (quality == TerrainQualityLevel::High) mChunkLodArray = {ELod::LOD_3, ELod::LOD_3};
      if (quality == TerrainQualityLevel::Mid) mChunkLodArray = {ELod::LOD_2, ELod::LOD_2};
      if (quality == TerrainQualityLevel::Low) mChunkLodArray = {ELod::LOD_1, ELod::LOD_1};
      break;
    case ELodProj::Reserve0:
      mChunkLodArray.assign(10, ELod::LOD_3);
      break;
    case ELodProj::Reserve1:
      mChunkLodArray.clear();
      break;
    default:
      mChunkLodArray = {ELod::LOD_3, ELod::LOD_3};
  }
  UpdateForce();
  GrassInteraction::Instance().SwitchQuality(quality);
}

void TerrainBehaviour::UpdateForce() {
  if (!impl_) return;
  impl_->SetLodRing(mChunkLodArray);
  impl_->LodOnly(mLodOnly);
}

void TerrainBehaviour::ChunkVisableUpdate(bool force) {
  if (impl_) impl_->ChunkVisibleUpdate(force);
}

int TerrainBehaviour::GetCenterChunkID() const {
  return impl_ ? impl_->GetCenterChunkID() : -1;
}

std::vector<std::string> TerrainBehaviour::GetVisibleLodArray() const {
  return impl_ ? impl_->GetVisibleLodArray() : std::vector<std::string>();
}

void TerrainBehaviour::ShadowSurfaceUpdate() {
  for (const Ref<host::Node>& object : shadowSurfaceObjects_) {
    if (!object) continue;
    std::array<host::RayHit, 1> surface;
    const Ray down{object->Position() + Vec3(0, 2000, 0), {0, -1, 0}};
    const bool below = host::CastRay(down, 3000, 1 << LayerDef::Shadow_Light_Face, surface) > 0;
    SetShadowLight(*object, below ? mShadowSurfaceLight : 0);
  }
}

void TerrainBehaviour::SetShadowLight(const host::Node& object, float light) {
  for (const Ref<host::Renderer>& renderer : object.GetAllBelow<host::Renderer>()) {
    if (renderer->Self().IsOn(1 << LayerDef::Effect | 1 << LayerDef::FakeShadow)) continue;
    if (!renderer.As<host::MeshRenderer>() && !renderer.As<host::SkinnedRenderer>()) continue;
    if (const Ref<host::Material> material = renderer->OwnMaterial()) material->Set("_ShadowSurfaceLight", light);
  }
}

void TerrainBehaviour::Describe() {
  velmora::Describe<TerrainBehaviour>("TerrainBehaviour")
      .Base<host::Component>()
      .Field("mLength", &TerrainBehaviour::mLength)
      .Field("mWidth", &TerrainBehaviour::mWidth)
      .Field("mHorizontalChunkNum", &TerrainBehaviour::mHorizontalChunkNum)
      .Field("mVerticalChunkNum", &TerrainBehaviour::mVerticalChunkNum)
      .Field("mRealTime", &TerrainBehaviour::mRealTime)
      .Field("mChunkLodArray", &TerrainBehaviour::mChunkLodArray)
      .Field("mLodOnly", &TerrainBehaviour::mLodOnly)
      .Field("mHero", &TerrainBehaviour::mHero)
      .Field("mShadowSurfaceObjects", &TerrainBehaviour::shadowSurfaceObjects_)
      .Field("mShadowSurfaceLight", &TerrainBehaviour::mShadowSurfaceLight)
      .Field("mGrassWaveTime", &TerrainBehaviour::mGrassWaveTime)
      .Field("mGrassTex", &TerrainBehaviour::mGrassTex)
      .Field("NeedDynamicLoad", &TerrainBehaviour::NeedDynamicLoad);
}

}  // namespace velmora
