// How an entity is seen: its renderers, their materials, layers and shadows.

#include "host/app/log.h"
#include "host/draw/renderers.h"
#include "host/motion/animation.h"
#include "render/shader_find.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/entity.h"
#include "scene/entity/entity_material.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

bool Entity::Visible() const {
  return mGameObject ? mGameObject->Active() : visible_;
}

void Entity::Visible(bool value) {
  visible_ = value;
  if (mGameObject) mGameObject->Active(value);
}

bool Entity::GlobalVisible() const {
  return mGameObject && mGameObject->ActiveInTree();
}

void Entity::Layer(int value) {
  layer_ = value;
  if (value >= 0 && mGameObject) GameObjectUtil::SetLayer(mGameObject, value);
}

void Entity::CastShadows(velmora::CastShadows value) {
  castShadows_ = value;
  if (value == CastShadows::Default || !Loaded()) return;
  for (const Ref<host::Renderer>& renderer : Renderers()) {
    if (renderer) renderer->CastsShadows(value == CastShadows::Yes);
  }
}

void Entity::SetAniCullingType(int mode) {
  aniCullingType_ = mode;
  if (!Loaded() || !componentsCache_) return;
  for (const Ref<host::Animation>& animation : componentsCache_->animations) {
    if (animation) animation->culling = mode;
  }
}

// --- Its renderers

const std::vector<Ref<host::Renderer>>& Entity::Renderers() const {
  static const std::vector<Ref<host::Renderer>> none;
  return hasRenderers_ && componentsCache_ ? componentsCache_->renderers : none;
}

void Entity::UpdateRenderers() {
  hasRenderers_ = componentsCache_ && !componentsCache_->renderers.empty();
  if (!hasRenderers_) host::LogError("MCompCache or MCompCache.renderers is null!!");
}

void Entity::Vanished(bool value) {
  vanished_ = value;
  SwitchParts();
}

void Entity::SwitchParts() {
  for (const Ref<Entity>& attach : mAttaches) {
    if (!attach || !attach->Loaded()) continue;  // an effect that is still to come is seen
    attach->carrierVanished_ = IsHidden();
    attach->SwitchParts();
  }
  if (IsHidden()) return HideParts(GetEngineComponentsInChildren<host::Renderer>(true));
  ShowHidden();
  if (!renderVisible_) SwitchRenderers(false);
}

void Entity::HideParts(const std::vector<Ref<host::Renderer>>& parts) {
  for (const Ref<host::Renderer>& part : parts) {
    if (!part || !part->Enabled()) continue;
    part->Enabled(false);
    hiddenRenderers_.push_back(part);
  }
}

void Entity::ShowHidden() {
  for (const Ref<host::Renderer>& part : std::exchange(hiddenRenderers_, {})) {
    if (part) part->Enabled(true);
  }
}

void Entity::GiveBackLook() {
  if (auto* material = GetComponent<EntityMaterial>()) {
    material->OriginalShader();
    material->ClearEffect();
    DelComponent(*material);
  }
  RenderVisible(true);
  ShowHidden();
  hasRenderers_ = false;
}

void Entity::RenderVisible(bool value) {
  if (value == renderVisible_ || Renderers().empty()) return;
  renderVisible_ = value;
  SwitchRenderers(value);
}

void Entity::SwitchRenderers(bool on) {
  for (const Ref<host::Renderer>& renderer : Renderers()) {
    if (renderer) renderer->Enabled(on);
  }
  if (IsHidden()) HideParts(Renderers());
}

bool Entity::SetSortingOrder(int order) {
  for (const Ref<host::Renderer>& renderer : Renderers()) {
    if (renderer) renderer->Order(order);
  }
  return !Renderers().empty();
}

bool Entity::SetAddSortingOrder(int order) {
  if (Renderers().empty()) return false;
  componentsCache_->SetRendererAddSortingOrder(order);
  return true;
}

void Entity::ShowBoundLineRenderer(bool showLine) {
  if (!Loaded()) return;
  Ref<host::LineRenderer> line = mGameObject->Get<host::LineRenderer>();
  if (!showLine) {
    if (line) line->Enabled(false);
    return;
  }
  if (!line) {
    line = mGameObject->Add<host::LineRenderer>();
    line->Shared({host::Material::Create(ShaderFind::Find("Particles/Additive"))});
    line->startColour = {1, 0, 0, 1};
    line->endColour = {1, 0.92f, 0.016f, 1};
    line->startWidth = line->endWidth = 0.13f;
  }
  line->Enabled(true);
  // One line over all corners: each a set of the axes on which it lies high.
  enum { x = 1, y = 2, z = 4 };
  static constexpr int corners[] = {0,     x, x | z, z,     0,     y,         x | y, x | y | z,
                                    y | z, y, x,     x | y, x | z, x | y | z, z,     y | z};
  const Box box = BoundInScene();
  const Vec3 low = box.Min(), high = box.Max();
  line->points.clear();
  for (const int corner : corners) {
    line->points.emplace_back(corner & x ? high.x : low.x, corner & y ? high.y : low.y, corner & z ? high.z : low.z);
  }
}

// --- Its materials

void Entity::SetColor(const std::string& name, Rgba color, const std::string& nodeName) {
  Add<EntityMaterial>(*this).SetColor(name, color, nodeName);
}

void Entity::ReplaceShader(const MaterialEffectInfo& info) {
  Add<EntityMaterial>(*this).ReplaceShader(info);
}

void Entity::ReplaceOriginalShader(const MaterialEffectInfo& info) {
  auto& material = Add<EntityMaterial>(*this);
  material.ReplaceShader(info);
  material.ChangeSharedMaterials();
}

void Entity::OriginalShader() {
  if (auto* material = GetComponent<EntityMaterial>()) material->OriginalShader();
}

bool Entity::IsOriginalShader() const {
  const auto* material = GetComponent<EntityMaterial>();
  return !material || material->IsOriginalshader();
}

void Entity::StopShader(const std::string& name, bool destory) {
  if (auto* material = GetComponent<EntityMaterial>()) material->StopShader(name, destory);
}

void Entity::UpdateSharedMaterials(const std::vector<std::string>& shaderNames) {
  Add<EntityMaterial>(*this).UpdateSharedMaterials(shaderNames);
}

std::string Entity::CurShaderName() const {
  const auto* material = GetComponent<EntityMaterial>();
  return material ? material->CurShaderName() : "GOE";
}

}  // namespace velmora
