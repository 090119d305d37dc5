#include "render/water/rain.h"

#include "base/describe.h"
#include "host/app/app.h"
#include "host/app/log.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"

namespace velmora {

void RainManager::Update() {
  if (!target) return;
  const Vec3 place = target->Position();
  minYPosition_ = place.y - 3;
  Self().Position(place + Vec3(0, 5, 0));
}

Ref<host::Mesh> RainManager::GetPreGennedMesh() {
  return preGennedMeshes.empty() ? nullptr : preGennedMeshes[nextMesh_++ % preGennedMeshes.size()];
}

Ref<host::Mesh> RainManager::CreateMesh() const {
  const host::Node& camera = host::Camera::Main()->Self();
  host::Dice& dice = host::Random();
  const Ref<host::Mesh> mesh = host::Mesh::Create("Rain");
  for (int i = 0; i < numberOfParticles; ++i) {
    const float x = dice.Unit() - 0.5f, y = dice.Unit(), z = dice.Unit() - 0.5f;
    const Vec3 centre(x * areaSize, y * areaHeight, z * areaSize);
    const Vec3 up(0, particleSize + dice.Unit() * flakeRandom, 0), right = camera.Right() * (particleSize * 0.215f);
    const int first = 4 * i;
    mesh->vertices.insert(mesh->vertices.end(),
                          {centre - right - up, centre + right - up, centre + right + up, centre - right + up});
    mesh->normals.insert(mesh->normals.end(), 4, -camera.Forward());
    mesh->uv.insert(mesh->uv.end(), {{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    const auto u = static_cast<float>(4 * dice.Below(-2, 2)), v = static_cast<float>(dice.Below(-1, 1));
    mesh->uv2.insert(mesh->uv2.end(), 4, {u, v});
    mesh->triangles.insert(mesh->triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
  }
  return mesh;
}

void RainManager::Describe() {
  velmora::Describe<RainManager>("RainManager")
      .Base<host::Component>()
      .Field("numberOfParticles", &RainManager::numberOfParticles)
      .Field("areaSize", &RainManager::areaSize)
      .Field("areaHeight", &RainManager::areaHeight)
      .Field("fallingSpeed", &RainManager::fallingSpeed)
      .Field("particleSize", &RainManager::particleSize)
      .Field("flakeRandom", &RainManager::flakeRandom)
      .Field("preGennedMeshes", &RainManager::preGennedMeshes)
      .Field("target", &RainManager::target);
}

void RainBox::Start() {
  const Ref<host::Node> parent = Self().Parent();
  if (parent) manager_ = parent->Get<RainManager>();
  if (!manager_) return host::LogError("RainManager null");
  cachedAreaHeight_ = manager_->areaHeight;
  cachedFallingSpeed_ = manager_->fallingSpeed;
  if (const Ref<host::MeshHolder> holder = Self().Get<host::MeshHolder>()) holder->Mesh(manager_->GetPreGennedMesh());
}

void RainBox::Update() {
  if (!manager_) return;
  Vec3 place = Self().Position();
  place.y -= host::Time().Delta() * cachedFallingSpeed_;
  if (place.y + cachedAreaHeight_ < manager_->MinYPosition()) place.y += 2 * cachedAreaHeight_;
  Self().Position(place);
}

void RainBox::Describe() {
  velmora::Describe<RainBox>("RainBox").Base<host::Component>();
}

}  // namespace velmora
