/*
 * Adds a glow in four draws: three prepare a quarter-size picture, and the last joins it with the
 * source. Where the device or the shader can't do it, the source is copied unchanged.
 */
#include "render/screen/x_bloom.h"

#include "base/describe.h"
#include "host/device/device.h"
#include "host/draw/material.h"
#include "render/shader_find.h"

namespace velmora {

void XBloom::Start() {
  CreateBloomMaterial();
}

void XBloom::CreateBloomMaterial() {
  host::Destroy(material_);
  const Ref<host::Shader> shader = ShaderFind::Find("Hidden/MobileBloom");
  if (shader) material_ = host::Material::Create(shader);
}

bool XBloom::Supported() {
  const host::DeviceState& device = host::Device();
  // Only a yes is kept. The material is part of the question, so asking before it exists gives a
  // no that can still change.
  if (!supported_)
    supported_ = device.imageEffects && device.renderTargets && material_ && material_->Shader()->Supported();
  return supported_;
}

bool XBloom::EarlyOutIfNotSupported(host::RenderTarget& source, host::RenderTarget& destination) {
  // The material is tested apart from `Supported`, whose remembered yes says nothing about the
  // material of today.
  if (material_ && Supported()) return false;
  host::Drawing().Copy(&source, &destination);
  return true;
}

void XBloom::Bloom(host::RenderTarget& source, host::RenderTarget& destination) {
  if (!material_) CreateBloomMaterial();
  if (EarlyOutIfNotSupported(source, destination)) return;
  // A screen of 1920 by 1080 gives 480 by 270, a sixteenth of the pixels.
  const int width = host::Screen().Width() / 4, height = host::Screen().Height() / 4;
  const Ref<host::RenderTarget> first = host::RenderTarget::Borrow(width, height);
  const Ref<host::RenderTarget> second = host::RenderTarget::Borrow(width, height);
  host::DrawBoard& board = host::Drawing();
  material_->Set("_Parameter", Vec4(0, 0, mThreshhold, mIntensity));
  // The two targets take turns, so that no draw reads what it writes. The result ends up in
  // `first`, which must not go back before the last draw has read it.
  board.Copy(&source, first, material_, 1);
  board.Copy(first, second, material_, 2);
  board.Copy(second, first, material_, 3);
  material_->Set("_Bloom", Ref<host::Texture>(first));
  board.Copy(&source, &destination, material_, 0);
  first->GiveBack();
  second->GiveBack();
}

void XBloom::Describe() {
  velmora::Describe<XBloom>("XBloom")
      .Base<host::Component>()
      .Field("mIntensity", &XBloom::mIntensity)
      .Field("mThreshhold", &XBloom::mThreshhold);
}

}  // namespace velmora
