#include "ui_content/graphics/game_ui_effect.h"

#include "config/conf.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "scene/entity/entity.h"
#include "scene/level/i_game_scene.h"
#include "scene/root.h"
#include "ui/frames/ui_tools.h"
#include "ui_content/graphics/ui_effect_scale.h"

namespace velmora::Game::UI {

void GameUIEffect::PrefabName(std::string value) {
  if (actor && value == prefabName) return;
  prefabName = std::move(value);
  if (Visible() && !prefabName.empty()) playEffect();
}

void GameUIEffect::PrefabNameSpecialSound(const std::string& value) {
  const bool isNew = !IsShown(value) || !Visible();
  prefabName = value;
  if (value.empty()) return;
  if (isNew) {
    RemoveEffect();
    if (!Visible()) Visible(true);
    if (!actor) playEffect();
  }
  if (effScale) effScale->Dirty(true);
}

void GameUIEffect::OnShow(const Value& param) {
  GameUIComponent::OnShow(param);
  if (!showPlaySound || prefabName.empty()) return;
  if (!IsShown(prefabName)) playEffect();
  addSound();
}

// --- The effect

bool GameUIEffect::IsShown(const std::string& name) const {
  const Ref<Entity> entity = actor.As<Entity>();
  return entity && entity->Name() == name && (entity->GameObject() || entity->ResStatus() == ResStatus::WAIT);
}

void GameUIEffect::playEffect() {
  RemoveEffect();
  IGameScene* scene = Root::Scene();
  if (!scene) return;
  actor = scene->AddEffect(prefabName, Vec3(), Quat());
  scene->OnLeaveScene(scene->OnLeaveScene() + Bind<&GameUIEffect::DisposeActor>(this));
  actor->OnLoadResource(Bind<&GameUIEffect::OnLoadRes>(this));
  if (Root::QualityMgr().CanCacheObject()) actor->Load();
}

void GameUIEffect::OnLoadRes() {
  if (!gameObject) {
    D::error("GameUIEffect:OnLoadRes gameObject is null");
    return RemoveEffect();
  }
  // Whoever hears of the effect may choose another one, or close the screen.
  const auto isGone = [this, loaded = actor] { return !loaded || actor != loaded; };
  const Ref<host::Node> object = actor->GameObject();
  host::Safely(Functions::Scene::AddSoundEffectGroup, object);
  if (isGone()) return;
  actor->Visible(true);
  actor->Parent(gameObject);
  actor->Scale(Vec3(maskable ? 0.f : 1.f));  // unseen until it is masked
  actor->LocalPosition(position);
  actor->Layer(Layer);
  Turn();

  effScale = UITools::AddMissingComponent<UIEffectScale>(object);
  effScale->mAddSoringOrder = bAddSortingOrder;
  effScale->BaseSortingOrder(order);
  effScale->Scale(scale);
  effScale->Maskable(maskable);
  effScale->actor = actor;
  effScale->Dirty(true);
  effScale->Enabled(true);

  host::Safely(onLoadAction);
  if (loadPlaySound && !isGone()) addSound();
}

void GameUIEffect::DisposeActor() {
  if (!dontDestroyOnLoad) RemoveEffect();
}

void GameUIEffect::RemoveEffect() {
  if (effScale) effScale->Enabled(false);  // the object may be used elsewhere
  effScale = nullptr;
  const Ref<IEntity> removed = std::exchange(actor, {});
  IGameScene* scene = Root::Scene();
  if (!scene) return;
  scene->OnLeaveScene(scene->OnLeaveScene() - Bind<&GameUIEffect::DisposeActor>(this));
  if (removed) removed->OnLoadResource({});
  scene->DelEntity(removed);
}

void GameUIEffect::addSound() {
  if (!actor || !PlaySound || !VisibleInHierarchy() || !Root::QualityMgr().CanCacheObject()) return;
  const auto music = Config::ConfEffectMusic::Get(prefabName);
  if (!music || music->soundname.empty()) return;
  Functions::Scene::AddSound.SafeInvoke(music->soundname, gameObject);
  host::LogInfo("effectSound = " + music->soundname);
}

// --- How it looks

void GameUIEffect::SetScale(float value) {
  scale = value;
  if (effScale) effScale->Scale(value);
}

void GameUIEffect::SetOrder(int value) {
  order = value;
  if (effScale) effScale->BaseSortingOrder(value);
}

void GameUIEffect::AddSortingOrder(bool value) {
  bAddSortingOrder = value;
  if (!effScale) return;
  effScale->mAddSoringOrder = value;
  effScale->Dirty(true);
}

void GameUIEffect::SetRotation(float raw, float pitchAngle, float rollAngle) {
  yaw = raw;
  pitch = pitchAngle;
  roll = rollAngle;
  Turn();
}

void GameUIEffect::Turn() const {
  if (actor && actor->GameObject()) actor->LocalRotation(Euler({yaw, 0, roll}) * Euler({yaw, 0, pitch}));
}

void GameUIEffect::Position(Vec3 value) {
  position = value;
  if (actor && actor->GameObject()) actor->LocalPosition(value);
}

void GameUIEffect::Maskable(bool value) {
  maskable = value;
  if (effScale) effScale->Maskable(value);
}

void GameUIEffect::EffectVisible(bool value) {
  if (actor) actor->Visible(value);
}

void GameUIEffect::Refresh() {
  if (effScale) effScale->Dirty(true);
  addSound();
}

void GameUIEffect::ForceRefersh() {
  Refresh();
  if (effScale) effScale->ForceUpdate();
}

}  // namespace velmora::Game::UI
