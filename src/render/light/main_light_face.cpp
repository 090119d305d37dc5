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
  mask_ = ShowQuad(mask_, "[Mask_LightFace]", MaskLightFaceMat());
}

void MainLightFace::IsNight(bool value) {
  isNight_ = value;
  if (value) {
    probe_ = ShowQuad(probe_, "[Probe_LightFace]", ProbeLightFaceMat());
  } else if (probe_) {
    probe_->Active(false);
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
  if (probeMaterial_) return probeMaterial_;
  probeMaterial_ = MakeMaterial("Engine/Effect/Probe", 5200, "LightFaceHelp/Probe");
  ProbeSize(probeSize_);
  return probeMaterial_;
}

Ref<host::Material> MainLightFace::MaskLightFaceMat() {
  if (!maskMaterial_) maskMaterial_ = MakeMaterial("Engine/Main LightFace Mask", 5000, "LightFaceHelp/LightFaceMask");
  return maskMaterial_;
}

void MainLightFace::ProbeSize(Vec2 value) {
  probeSize_ = value;
  if (!probeMaterial_) return;
  probeMaterial_->Set("_dark", std::clamp(value.x, 0.f, 1.f));
  probeMaterial_->Set("_Light", std::clamp(value.y, 0.f, 1.f));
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
      .Field("probeSize", &MainLightFace::probeSize_);
}

void LightFaceGroup::Describe() {
  velmora::Describe<LightFaceGroup>("LightFaceGroup").Base<host::Component>().Field("night", &LightFaceGroup::night);
}

}  // namespace velmora
