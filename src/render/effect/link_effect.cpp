#include "render/effect/link_effect.h"

#include <cmath>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/camera.h"
#include "host/draw/drawing.h"

namespace velmora {

void LinkEffect::Start() {
  mesh_ = host::Mesh::Create("LinkEffect");
  mesh_->vertices = {{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {1, 1, 0}};
  mesh_->uv = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
  mesh_->triangles = {0, 1, 2, 1, 3, 2};
}

void LinkEffect::Removed() {
  host::Destroy(mesh_);
}

void LinkEffect::Update() {
  if (!material || !startGo || !endGo) return;
  const Ref<host::Camera> camera = host::Camera::Main();
  if (!camera) return;
  const Vec3 start = startGo->Position(), end = endGo->Position(), middle = (start + end) / 2.f;
  const Vec3 axis = Normalized(end - start), view = Normalized(camera->Self().Position() - middle);
  const Vec3 facing = glm::cross(glm::cross(axis, view), axis);
  matrix = Place(middle, LookRotation(facing, axis), {width, glm::distance(start, end) * 0.5f, 1});

  m_fOffsetX += host::Time().Delta() * m_fScrollSpeedX;
  m_fOffsetY += host::Time().Delta() * m_fScrollSpeedY;
  material->Tiling({m_fTilingX, m_fTilingY});
  material->Offset({m_fOffsetX - std::trunc(m_fOffsetX), m_fOffsetY - std::trunc(m_fOffsetY)});
  host::Drawing().Mesh(mesh_, matrix, material, layer);
}

void LinkEffect::Describe() {
  velmora::Describe<LinkEffect>("LinkEffect")
      .Base<host::Component>()
      .Field("material", &LinkEffect::material)
      .Field("layer", &LinkEffect::layer)
      .Field("m_fScrollSpeedX", &LinkEffect::m_fScrollSpeedX)
      .Field("m_fScrollSpeedY", &LinkEffect::m_fScrollSpeedY)
      .Field("m_fTilingX", &LinkEffect::m_fTilingX)
      .Field("m_fTilingY", &LinkEffect::m_fTilingY)
      .Field("m_fOffsetX", &LinkEffect::m_fOffsetX)
      .Field("m_fOffsetY", &LinkEffect::m_fOffsetY)
      .Field("width", &LinkEffect::width)
      .Field("startGo", &LinkEffect::startGo)
      .Field("endGo", &LinkEffect::endGo);
}

}  // namespace velmora
