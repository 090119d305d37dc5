#include "render/light/main_light_face.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"
#include "host/draw/renderers.h"
#include "render/layer_def.h"
#include "render/shader_find.h"

namespace velmora {

namespace {

Ref<host::Material> MakeMaterial(const std::string& shaderName, int queue, std::string_view picture) {
  const Ref<host::Shader> shader = ShaderFind::Find(shaderName);
  if (!shader) {
    host::LogError("Not Find " + shaderName + " Shader!!");
    return {};
  }
  const Ref<host::Material> material = host::Material::Create(shader);
  material->Queue(queue);
  material->MainTexture(host::BuiltIn(picture).As<host::Texture>());
  return material;
}

}  // namespace

void MainLightFace::SwitchedOn() {
  _mask = ShowQuad(_mask, "[Mask_LightFace]", MaskLightFaceMat());
}

void MainLightFace::IsNight(bool value) {
  mIsNight = value;
  if (value) {
    _probe = ShowQuad(_probe, "[Probe_LightFace]", ProbeLightFaceMat());
  } else if (_probe) {
    _probe->Active(false);
  }
}

Ref<host::Node> MainLightFace::ShowQuad(Ref<host::Node> quad, const char* name, Ref<host::Material> material) {
  if (!quad) quad = host::FindNode(name);
  if (!quad) {
    quad = host::Node::Create(name);
    quad->Add<host::MeshHolder>()->Mesh(MainLightFaceMesh());
    quad->Add<host::MeshRenderer>()->Shared({material});
  }
  quad->Layer(LayerDef::LIGHT_FACE);
  quad->Parent(&Self());
  quad->LocalPosition({});
  quad->Scale(Vec3(1));
  quad->Active(true);
  return quad;
}

Ref<host::Material> MainLightFace::ProbeLightFaceMat() {
  if (_probeMat) return _probeMat;
  _probeMat = MakeMaterial("Engine/Effect/Probe", 5200, "LightFaceHelp/Probe");
  ProbeSize(probeSize);
  return _probeMat;
}

Ref<host::Material> MainLightFace::MaskLightFaceMat() {
  if (!_maskMat) _maskMat = MakeMaterial("Engine/Main LightFace Mask", 5000, "LightFaceHelp/LightFaceMask");
  return _maskMat;
}

void MainLightFace::ProbeSize(Vec2 value) {
  probeSize = value;
  if (!_probeMat) return;
  _probeMat->Set("_dark", std::clamp(value.x, 0.f, 1.f));
  _probeMat->Set("_Light", std::clamp(value.y, 0.f, 1.f));
}

Ref<host::Mesh> MainLightFace::MainLightFaceMesh() {
  static Ref<host::Mesh> mesh;
  if (mesh) return mesh;
  mesh = host::Mesh::Create("LightFace");
  mesh->vertices = {{-1, 1, 0}, {1, 1, 0}, {-1, -1, 0}, {1, -1, 0}};
  mesh->normals.assign(4, {0, 1, 0});
  mesh->colours.assign(4, {255, 255, 255, 255});
  mesh->uv = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
  mesh->triangles = {0, 1, 2, 2, 1, 3};
  return mesh;
}

void MainLightFace::Describe() {
  velmora::Describe<MainLightFace>("MainLightFace")
      .Base<host::Component>()
      .Field("probeSize", &MainLightFace::probeSize);
}

void LightFaceGroup::Describe() {
  velmora::Describe<LightFaceGroup>("LightFaceGroup").Base<host::Component>().Field("night", &LightFaceGroup::night);
}

}  // namespace velmora
