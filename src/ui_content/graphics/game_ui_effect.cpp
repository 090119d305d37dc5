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
  if (actor_ && value == prefabName_) return;
  prefabName_ = std::move(value);
  if (Visible() && !prefabName_.empty()) playEffect();
}

void GameUIEffect::PrefabNameSpecialSound(const std::string& value) {
  const bool isNew = value != prefabName_ || !IsShown(value) || !Visible();
  prefabName_ = value;
  if (value.empty()) return;
  if (isNew) {
    RemoveEffect();
    if (!Visible()) Visible(true);
    if (!actor_) playEffect();
  }
  if (effectScale_) effectScale_->Dirty(true);
}

void GameUIEffect::OnShow(const Value& param) {
  GameUIComponent::OnShow(param);
  if (!showPlaySound || prefabName_.empty()) return;
  if (!IsShown(prefabName_)) playEffect();
  addSound();
}

// --- The effect

bool GameUIEffect::IsShown(const std::string& name) const {
  const Ref<Entity> entity = actor_.As<Entity>();
  return entity && entity->Name() == name && (entity->GameObject() || entity->ResStatus() == ResStatus::WAIT);
}

void GameUIEffect::playEffect() {
  RemoveEffect();
  IGameScene* scene = Root::Scene();
  if (!scene) return;
  actor_ = scene->AddEffect(prefabName_, Vec3(), Quat());
  scene->OnLeaveScene(scene->OnLeaveScene() + Bind<&GameUIEffect::DisposeActor>(this));
  actor_->OnLoadResource(Bind<&GameUIEffect::OnLoadRes>(this));
  if (Root::QualityMgr().CanCacheObject()) actor_->Load();
}

void GameUIEffect::OnLoadRes() {
  if (!gameObject) {
    D::error("GameUIEffect:OnLoadRes gameObject is null");
    return RemoveEffect();
  }
  // Whoever hears of the effect may choose another one, or close the screen.
  const auto isGone = [this, loaded = actor_] { return !loaded || actor_ != loaded; };
  const Ref<host::Node> object = actor_->GameObject();
  host::Safely(Functions::Scene::AddSoundEffectGroup, object);
  if (isGone()) return;
  actor_->Visible(true);
  actor_->Parent(gameObject);
  actor_->Scale(Vec3(maskable_ ? 0.f : 1.f));  // unseen until it is masked
  actor_->LocalPosition(position_);
  actor_->Layer(Layer);
  Turn();

  effectScale_ = UITools::AddMissingComponent<UIEffectScale>(object);
  effectScale_->mAddSoringOrder = addSortingOrder_;
  effectScale_->BaseSortingOrder(order_);
  effectScale_->Scale(scale_);
  effectScale_->Maskable(maskable_);
  effectScale_->actor = actor_;
  effectScale_->Dirty(true);
  effectScale_->Enabled(true);

  host::Safely(onLoadAction_);
  if (loadPlaySound && !isGone()) addSound();
}

void GameUIEffect::DisposeActor() {
  if (!dontDestroyOnLoad_) RemoveEffect();
}

void GameUIEffect::RemoveEffect() {
  if (effectScale_) effectScale_->Enabled(false);  // the object may be used elsewhere
  effectScale_ = nullptr;
  const Ref<IEntity> removed = std::exchange(actor_, {});
  IGameScene* scene = Root::Scene();
  if (!scene) return;
  scene->OnLeaveScene(scene->OnLeaveScene() - Bind<&GameUIEffect::DisposeActor>(this));
  if (removed) removed->OnLoadResource({});
  scene->DelEntity(removed);
}

void GameUIEffect::addSound() {
  if (!actor_ || !PlaySound || !VisibleInHierarchy() || !Root::QualityMgr().CanCacheObject()) return;
  const auto music = Config::ConfEffectMusic::Get(prefabName_);
  if (!music || music->soundname.empty()) return;
  Functions::Scene::AddSound.SafeInvoke(music->soundname, gameObject);
  host::LogInfo("effectSound = " + music->soundname);
}

// --- How it looks

void GameUIEffect::SetScale(float value) {
  scale_ = value;
  if (effectScale_) effectScale_->Scale(value);
}

void GameUIEffect::SetOrder(int value) {
  order_ = value;
  if (effectScale_) effectScale_->BaseSortingOrder(value);
}

void GameUIEffect::AddSortingOrder(bool value) {
  addSortingOrder_ = value;
  if (!effectScale_) return;
  effectScale_->mAddSoringOrder = value;
  effectScale_->Dirty(true);
}

void GameUIEffect::SetRotation(float raw, float pitchAngle, float rollAngle) {
  yaw_ = raw;
  pitch_ = pitchAngle;
  roll_ = rollAngle;
  Turn();
}

void GameUIEffect::Turn() const {
  if (actor_ && actor_->GameObject()) actor_->LocalRotation(Euler({yaw_, 0, roll_}) * Euler({yaw_, 0, pitch_}));
}

void GameUIEffect::Position(Vec3 value) {
  position_ = value;
  if (actor_ && actor_->GameObject()) actor_->LocalPosition(value);
}

void GameUIEffect::Maskable(bool value) {
  maskable_ = value;
  if (effectScale_) effectScale_->Maskable(value);
}

void GameUIEffect::EffectVisible(bool value) {
  if (actor_) actor_->Visible(value);
}

void GameUIEffect::Refresh() {
  if (effectScale_) effectScale_->Dirty(true);
  addSound();
}

void GameUIEffect::ForceRefersh() {
  Refresh();
  if (effectScale_) effectScale_->ForceUpdate();
}

}  // namespace velmora::Game::UI
