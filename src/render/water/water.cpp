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
  if (cameraDepth) SwitchDepth(false);
  Cleanup();
}

void CommandBufferRefraction::UpdateDepthState() {
  if (Self().Get<host::Camera>() && cameraDepth != CameraDepthON) SwitchDepth(CameraDepthON);
}

void CommandBufferRefraction::UpdateWaterDepth(bool state) {
  if (CameraDepthON && !(state && cameraDepth)) SwitchDepth(state);
}

void CommandBufferRefraction::SwitchDepth(bool on) {
  cameraDepth = on;
  host::ShaderGlobals().Keyword("_CameraDepth_ON", on);
  if (const Ref<host::Camera> camera = Self().Get<host::Camera>()) camera->DepthTexture(on);
}

void CommandBufferRefraction::UpdateStates() {
  if (!Running()) return Cleanup();
  if (buf) return;
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  if (!camera) return;
  host::ShaderGlobals().Keyword("_GRAB_ON", true);
  host::ShaderGlobals().Keyword("_WATERGRAB_ON", WaterGrabON);
  buf = std::make_shared<host::DrawList>();
  buf->name = "Grab screen and blur";
  buf->Borrow("_ScreenCopyTexture", ScreenSize, ScreenSize);
  buf->CopyCurrent("_ScreenCopyTexture");
  buf->Global("_GrabBlurTexture", "_ScreenCopyTexture");
  buf->GiveBack("_ScreenCopyTexture");
  camera->Add(buf);
}

void CommandBufferRefraction::Cleanup() {
  host::ShaderGlobals().Keyword("_GRAB_ON", false);
  host::ShaderGlobals().Keyword("_WATERGRAB_ON", false);
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  if (camera && buf) camera->Remove(*buf);
  buf.reset();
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
  frameIndex %= causticFrames.size();  // others may have made the list shorter
  host::ShaderGlobals().Set(planarShadowTex, causticFrames[frameIndex]);
  host::ShaderGlobals().Set(planarShadowParams, ShadowParams);
  causticsTime += host::Time().Delta();
  if (causticsTime <= causticIntensity) return;
  causticsTime = 0;
  ++frameIndex;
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
