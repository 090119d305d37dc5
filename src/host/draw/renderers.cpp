#include "host/draw/renderers.h"

#include "base/describe.h"
#include "host/tree/node.h"

namespace velmora {

constexpr std::pair<std::string_view, int64_t> lightKinds[] = {{"Spot", 0}, {"Directional", 1}, {"Point", 2}};
template <>
inline constexpr std::span<const std::pair<std::string_view, int64_t>> namesOf<host::LightKind> = lightKinds;

}  // namespace velmora

namespace velmora::host {

void Renderer::Shared(std::vector<Ref<Material>> m) {
  materials_ = std::move(m);
  own_ = false;
}

const std::vector<Ref<Material>>& Renderer::Own() {
  if (!own_) {
    for (Ref<Material>& material : materials_) {
      if (material) material = material->Copy();
    }
    own_ = true;
  }
  return materials_;
}

void Renderer::Own(std::vector<Ref<Material>> m) {
  materials_ = std::move(m);
  own_ = true;
}

Box Renderer::Bounds() const {
  return {Self().Position(), Vec3()};
}

Box Renderer::InWorld(const Box& box) const {
  const Mat4 toWorld = Self().ToWorld();
  Box result{Vec3(toWorld * Vec4(box.centre, 1)), Vec3()};
  for (int axis = 0; axis < 3; ++axis) result.size += glm::abs(Vec3(toWorld[axis])) * box.size[axis];
  return result;
}

void Renderer::Describe() {
  velmora::Describe<Renderer>("Renderer")
      .Base<Component>()
      .Property<std::vector<Ref<Material>>>("Materials", &Renderer::Shared, &Renderer::Shared)
      .Property<int>("Order", &Renderer::Order, &Renderer::Order)
      .Property<bool>("CastsShadows", &Renderer::CastsShadows, &Renderer::CastsShadows)
      .Property<int>("LightMap", &Renderer::LightMap, &Renderer::LightMap)
      .Property<Vec4>("LightMapPlace", &Renderer::LightMapPlace, &Renderer::LightMapPlace);
}

void MeshHolder::Describe() {
  velmora::Describe<MeshHolder>("MeshHolder").Base<Component>().Field("Mesh", &MeshHolder::mesh_);
}

Box MeshRenderer::Bounds() const {
  const Ref<MeshHolder> holder = Self().Get<MeshHolder>();
  return holder && holder->Mesh() ? InWorld(holder->Mesh()->Bounds()) : Renderer::Bounds();
}

void MeshRenderer::Describe() {
  velmora::Describe<MeshRenderer>("MeshRenderer").Base<Renderer>();
}

void SkinnedRenderer::Bake(host::Mesh& into) const {
  std::string name = into.Name();
  into = mesh_ ? *mesh_ : host::Mesh();
  into.Name(std::move(name));
}

Box SkinnedRenderer::Bounds() const {
  return mesh_ ? InWorld(mesh_->Bounds()) : Renderer::Bounds();
}

void SkinnedRenderer::Describe() {
  velmora::Describe<SkinnedRenderer>("SkinnedRenderer").Base<Renderer>().Field("Mesh", &SkinnedRenderer::mesh_);
}

void SpriteRenderer::Describe() {
  velmora::Describe<SpriteRenderer>("SpriteRenderer").Base<Renderer>().Field("Sprite", &SpriteRenderer::sprite_);
}

void TrailRenderer::Describe() {
  velmora::Describe<TrailRenderer>("TrailRenderer").Base<Renderer>();
}

Box LineRenderer::Bounds() const {
  if (points.empty()) return Renderer::Bounds();
  Box box{points.front(), Vec3()};
  for (const Vec3& point : points) box.Grow(point);
  return inWorld ? box : InWorld(box);
}

void LineRenderer::Describe() {
  velmora::Describe<LineRenderer>("LineRenderer")
      .Base<Renderer>()
      .Field("Points", &LineRenderer::points)
      .Field("StartColour", &LineRenderer::startColour)
      .Field("EndColour", &LineRenderer::endColour)
      .Field("StartWidth", &LineRenderer::startWidth)
      .Field("EndWidth", &LineRenderer::endWidth)
      .Field("InWorld", &LineRenderer::inWorld);
}

void ParticleRenderer::Describe() {
  velmora::Describe<ParticleRenderer>("ParticleRenderer").Base<Renderer>();
}

void ParticleSystem::Created() {
  if (!Self().Get<ParticleRenderer>()) Self().Add<ParticleRenderer>();
}

void ParticleSystem::SwitchedOn() {
  if (playAtStart) Play(false);
}

void ParticleSystem::Play(bool below) {
  Enter(State::Plays, below);
}

void ParticleSystem::Pause(bool below) {
  Enter(State::Pauses, below);
}

void ParticleSystem::Stop(bool below) {
  Enter(State::Stands, below);
}

void ParticleSystem::Enter(State state, bool below) {
  // One that stands has nothing to pause.
  if (state != State::Pauses || state_ == State::Plays) state_ = state;
  if (!below) return;
  for (const Ref<ParticleSystem>& system : Self().GetAllBelow<ParticleSystem>()) {
    if (system.Get() != this) system->Enter(state, false);
  }
}

void ParticleSystem::Describe() {
  velmora::Describe<ParticleSystem>("ParticleSystem")
      .Base<Component>()
      .Field("StartSize", &ParticleSystem::startSize)
      .Field("StartRotation", &ParticleSystem::startRotation)
      .Field("Emits", &ParticleSystem::emits)
      .Field("PlayAtStart", &ParticleSystem::playAtStart);
}

void Light::Describe() {
  velmora::Describe<Light>("Light")
      .Base<Component>()
      .Field("Kind", &Light::kind)
      .Field("Colour", &Light::colour)
      .Field("Strength", &Light::strength)
      .Field("Layers", &Light::layers)
      .Field("Mode", &Light::mode);
}

}  // namespace velmora::host
