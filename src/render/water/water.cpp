#include "render/water/water.h"

#include "base/describe.h"
#include "host/app/time.h"
#include "host/tree/node.h"

namespace velmora {

namespace {
const host::Prop planarShadowTex("_PlanarShadowTex"), planarShadowParams("_PlanarShadowParams");
}  // namespace

// --- Refraction

void CommandBufferRefraction::SwitchedOn() {
  host::Drawing().Drawn += Bind<&CommandBufferRefraction::OnDrawn>(this);
  UpdateDepthState();
}

void CommandBufferRefraction::SwitchedOff() {
  host::Drawing().Drawn -= Bind<&CommandBufferRefraction::OnDrawn>(this);
  if (isDepthOn_) SwitchDepth(false);
  Cleanup();
}

void CommandBufferRefraction::UpdateDepthState() {
  if (Self().Get<host::Camera>() && isDepthOn_ != CameraDepthON) SwitchDepth(CameraDepthON);
}

void CommandBufferRefraction::UpdateWaterDepth(bool state) {
  if (CameraDepthON && !(state && isDepthOn_)) SwitchDepth(state);
}

void CommandBufferRefraction::SwitchDepth(bool on) {
  isDepthOn_ = on;
  host::ShaderGlobals().Keyword("_CameraDepth_ON", on);
  if (const Ref<host::Camera> camera = Self().Get<host::Camera>()) camera->DepthTexture(on);
}

void CommandBufferRefraction::UpdateStates() {
  if (!Running()) return Cleanup();
  if (drawList_) return;
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  if (!camera) return;
  host::ShaderGlobals().Keyword("_GRAB_ON", true);
  host::ShaderGlobals().Keyword("_WATERGRAB_ON", WaterGrabON);
  drawList_ = std::make_shared<host::DrawList>();
  drawList_->name = "Grab screen and blur";
  drawList_->Borrow("_ScreenCopyTexture", ScreenSize, ScreenSize);
  drawList_->CopyCurrent("_ScreenCopyTexture");
  drawList_->Global("_GrabBlurTexture", "_ScreenCopyTexture");
  drawList_->GiveBack("_ScreenCopyTexture");
  camera->Add(drawList_);
}

void CommandBufferRefraction::Cleanup() {
  host::ShaderGlobals().Keyword("_GRAB_ON", false);
  host::ShaderGlobals().Keyword("_WATERGRAB_ON", false);
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  if (camera && drawList_) camera->Remove(*drawList_);
  drawList_.reset();
}

void CommandBufferRefraction::Describe() {
  velmora::Describe<CommandBufferRefraction>("CommandBufferRefraction")
      .Base<host::Component>()
      .Field("CameraDepthON", &CommandBufferRefraction::CameraDepthON)
      .Field("WaterGrabON", &CommandBufferRefraction::WaterGrabON)
      .Field("ScreenSize", &CommandBufferRefraction::ScreenSize);
}

// --- Caustics

void CausticModule::SwitchedOn() {
  host::ShaderGlobals().Set(planarShadowParams, ShadowParams);
}

void CausticModule::SwitchedOff() {
  host::ShaderGlobals().Keyword("CLOUD_ON", false);
}

void CausticModule::LateUpdate() {
  if (causticFrames.empty()) return;
  frameIndex_ %= causticFrames.size();  // others may have made the list shorter
  host::ShaderGlobals().Set(planarShadowTex, causticFrames[frameIndex_]);
  host::ShaderGlobals().Set(planarShadowParams, ShadowParams);
  causticsTime_ += host::Time().Delta();
  if (causticsTime_ <= causticIntensity) return;
  causticsTime_ = 0;
  ++frameIndex_;
}

void CausticModule::Describe() {
  velmora::Describe<CausticModule>("CausticModule")
      .Base<host::Component>()
      .Field("causticIntensity", &CausticModule::causticIntensity)
      .Field("causticFrames", &CausticModule::causticFrames)
      .Field("ShadowParams", &CausticModule::ShadowParams);
}

void Water::Describe() {
  velmora::Describe<Water>("Water")
      .Base<host::Component>()
      .Field("wavaLightTexture", &Water::wavaLightTexture)
      .Field("wavaLightNoiseTexture", &Water::wavaLightNoiseTexture)
      .Field("tiling", &Water::tiling)
      .Field("lightFace", &Water::lightFace);
}

}  // namespace velmora
