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
  host::Destroy(_material);
  const Ref<host::Shader> shader = ShaderFind::Find("Hidden/MobileBloom");
  if (shader) _material = host::Material::Create(shader);
}

bool XBloom::Supported() {
  const host::DeviceState& device = host::Device();
  if (!_supported)
    _supported = device.imageEffects && device.renderTargets && _material && _material->Shader()->Supported();
  return _supported;
}

bool XBloom::EarlyOutIfNotSupported(host::RenderTarget& source, host::RenderTarget& destination) {
  if (_material && Supported()) return false;
  host::Drawing().Copy(&source, &destination);
  return true;
}

void XBloom::Bloom(host::RenderTarget& source, host::RenderTarget& destination) {
  if (!_material) CreateBloomMaterial();
  if (EarlyOutIfNotSupported(source, destination)) return;
  const int width = host::Screen().Width() / 4, height = host::Screen().Height() / 4;
  const Ref<host::RenderTarget> first = host::RenderTarget::Borrow(width, height);
  const Ref<host::RenderTarget> second = host::RenderTarget::Borrow(width, height);
  host::DrawBoard& board = host::Drawing();
  _material->Set("_Parameter", Vec4(0, 0, mThreshhold, mIntensity));
  board.Copy(&source, first, _material, 1);
  board.Copy(first, second, _material, 2);
  board.Copy(second, first, _material, 3);
  _material->Set("_Bloom", Ref<host::Texture>(first));
  board.Copy(&source, &destination, _material, 0);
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
