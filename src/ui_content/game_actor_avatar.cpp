#include "ui_content/game_actor_avatar.h"

#include <algorithm>

#include "app/common/game_const.h"
#include "core/hub.h"
#include "core/services/timer_mod.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/renderers.h"
#include "host/motion/animation.h"
#include "host/ui/rect.h"
#include "scene/entity/entity.h"
#include "scene/entity/game_object_util.h"
#include "scene/level/i_game_scene.h"
#include "scene/root.h"
#include "ui/frames/ui_logic_base.h"
#include "ui_content/graphics/game_ui_effect.h"

namespace velmora::Game::UI {

// --- Its looks

namespace {

const std::vector<std::string> clothes = {"_Color", "_FashionColor", "_FashionColor2", "_FashionColor3", "_CapColor"};

MaterialEffectInfo Lighting() {
  return {.name = "UILighting",
          .shaderName = "Engine/Role/UIRole",
          .materialColorParamDic = {{"_EdgeColor", {0, 0, 0, 1}}},
          .materialFloatParamDic = {{"_MinHeight", 1.f}, {"_Rim", 0.8f}},
          .materialCopyColorParamDic = {"_Color", "_FashionColor", "_FashionColor2", "_FashionColor3", "_CapColor",
                                        "_EdgeColor"},
          .materialCopyTextureParamDic = {"_MaskTex", "_AlphaTex", "_CapTex", "_FlowMask", "_FlowTex"},
          .materialCopyFloatParamDic = {"_EmissionIntensity", "_CapIntensity", "_RefIntensity", "_Specuar", "_Rim",
                                        "_FlowSpeedX", "_FlowSpeedY"}};
}

MaterialEffectInfo Transparent(std::string name, std::string shader) {
  return {.name = std::move(name),
          .shaderName = std::move(shader),
          .materialFloatParamDic = {{"_MinHeight", 1.f}, {"_Alpha", 0.2f}},
          .materialCopyColorParamDic = clothes,
          .materialCopyTextureParamDic = {"_MaskTex", "_CapTex"},
          .materialCopyFloatParamDic = {"_CapIntensity", "_RefIntensity"}};
}

}  // namespace

MaterialEffectInfo GameActorAvatar::invisibleShader{.name = "隐身效果",
                                                    .shaderName = "Engine/RoleTransparent",
                                                    .materialFloatParamDic = {{"_TransparentFactor", 0.35f}}};
MaterialEffectInfo GameActorAvatar::greyShader{
    .name = "灰色效果",
    .shaderName = "Engine/Role/RoleGrey",
    .materialFloatParamDic = {
        {"_CapIntensity", 0.f}, {"_RefIntensity", 0.f}, {"_EmissionIntensity", 1.f}, {"_LFFactor", 0.f}}};

GameActorAvatar::GameActorAvatar()
    : NormalShader{.name = "Normal", .shaderName = "Unlit/TextureOnly", .materialFloatParamDic = {{"_Stencil", 0.f}}},
      MaskShader{.name = "Mask", .shaderName = "Unlit/TextureOnly", .materialFloatParamDic = {{"_Stencil", 1.f}}},
      UILightingShader(Lighting()),
      UITransparentShader(Transparent("UITransparent", "Engine/Role2/UIRoleTransparent")),
      UITransparentGradientShader(Transparent("UITransparentGradient", "Engine/Role2/UIRoleTransparentGradient")),
      RimShader{.name = "Rim",
                .shaderName = "Base/Rim",
                .materialCopyColorParamDic = {"_MainColor", "_EdgeColor"},
                .materialCopyFloatParamDic = {"_Specuar", "_Rim"}},
      cachedInfo_(UILightingShader) {}

void GameActorAvatar::ReplaceShader(const MaterialEffectInfo& info) {
  if (info.name.empty()) return;
  if (!IsLoaded()) {
    cachedInfo_ = info;
    needReplaceShader_ = true;
    return;
  }
  if (!actor->IsOriginalShader()) actor->OriginalShader();
  shownInfo_ = info;
  shownInfo_.materialFloatParamDic = *info.materialFloatParamDic;  // a fade changes them, and no preset
  actor->ReplaceShader(shownInfo_);
}

void GameActorAvatar::SetShader(const MaterialEffectInfo& info) {
  cachedInfo_ = info;
  ReplaceShader(info);
}

void GameActorAvatar::SetTransparentShader() {
  UITransparentShader.materialFloatParamDic["_Alpha"] = startAlpha;
  SetShader(UITransparentShader);
}

void GameActorAvatar::FadeShow(bool value) {
  if (value == fadeShow_) return;
  fadeShow_ = value;
  fadeBegan_ = host::Time().Now();
}

void GameActorAvatar::OnUpdate() {
  if (!fadeShow_) return;
  const float now = host::Time().Now();
  if (!IsLoaded()) {
    fadeBegan_ = now;
    return;
  }
  const float progress = (now - fadeBegan_) / (fadeTime > 0 ? fadeTime : 1);
  const float alpha = progress < 1 ? Lerp(startAlpha, endAlpha, progress) : endAlpha;
  fadeShow_ = alpha != endAlpha;
  static const host::Prop property("_Alpha");
  auto& numbers = *shownInfo_.materialFloatParamDic;  // an act that changes its look for a while shows this one again
  if (const auto own = numbers.find("_Alpha"); own != numbers.end()) own->second = alpha;
  const auto isFading = [](const Ref<host::Material>& material) { return material && material->Has(property); };
  for (const Ref<host::Renderer>& renderer : actor->GameObject()->GetAllBelow<host::Renderer>()) {
    if (std::none_of(renderer->Shared().begin(), renderer->Shared().end(), isFading)) continue;
    for (const Ref<host::Material>& material : renderer->Own()) {
      if (isFading(material)) material->Set(property, alpha);
    }
  }
}

// --- Its life

void GameActorAvatar::OnInit() {
  GameUIComponent::OnInit();
  needUpdateComponent = true;
  needReplaceShader_ = true;
  if (IGameScene* scene = Root::Scene()) {
    scene->OnLeaveScene(scene->OnLeaveScene() + Bind<&GameActorAvatar::OnLeaveScene>(this));
  }
}

void GameActorAvatar::Dispose() {
  if (IGameScene* scene = Root::Scene()) {
    scene->OnLeaveScene(scene->OnLeaveScene() - Bind<&GameActorAvatar::OnLeaveScene>(this));
  }
  pendingAct_ = {};  // it may still be loading
  DisposeActor();
  const std::shared_ptr<GameUIEffect> effect = std::exchange(backgroundEffect_, nullptr);
  if (!effect) return;
  effect->Dispose(false);
  Forget(effect);
  host::Destroy(effect->gameObject);  // it stands beside the widget, in the frame
}

void GameActorAvatar::OnLeaveScene() {
  if (!AutoDispose) return;
  pendingAct_ = {};
  DisposeActor();
}

void GameActorAvatar::DisposeActor() {
  ClearHangObj();
  modelSn_.clear();
  fadeShow_ = false;
  if (backgroundEffect_) backgroundEffect_->Visible(false);
  if (!actor) return;
  actor->StopAct();
  actor->Layer(0);
  actor->OnLoadResource({});
  if (IGameScene* scene = Root::Scene()) scene->DelEntity(actor);
  actor = nullptr;
  modelChanged_ = false;
  for (std::string* text : {&prefabName_, &animPrefix_, &standAnimation_}) text->clear();
}

void GameActorAvatar::OnShow(const Value& param) {
  GameUIComponent::OnShow(param);
  const bool isThere = IsLoaded() && !modelChanged_;
  DoLoad();
  if (isThere) LoadBgEffect();
}

void GameActorAvatar::OnHide() {
  GameUIComponent::OnHide();
  if (backgroundEffect_) backgroundEffect_->Visible(false);
}

// --- Its model

void GameActorAvatar::ModelSn(std::string value) {
  if (value == modelSn_) return;
  if (IsLoading()) DisposeActor();
  modelChanged_ = true;
  modelSn_ = std::move(value);
  confModel_ = Config::ConfCharacterModel::Get(modelSn_);
  if (!confModel_) D::error("ConfCharacterModel 无sn {0}", modelSn_);
}

std::string GameActorAvatar::PrefabName() const {
  return confModel_ && (modelChanged_ || prefabName_.empty()) ? confModel_->modelSn : prefabName_;
}

void GameActorAvatar::ResetData() {
  confModel_ = nullptr;
  prefabName_.clear();
  modelSn_.clear();
}

void GameActorAvatar::WeaponSN(int value) {
  if (value == weaponSN_) return;
  weaponSN_ = value;
  confWeapon_ = Config::ConfWeapon::Get(value);
}

bool GameActorAvatar::IsLoading() const {
  const Ref<Entity> entity = actor.As<Entity>();
  return entity && entity->ResStatus() == ResStatus::WAIT;
}

void GameActorAvatar::DoLoad() {
  const std::string asset = PrefabName();
  IGameScene* scene = Root::Scene();
  if (asset.empty() || modelSn_.empty() || !scene) return;
  if (!modelChanged_) {
    if (IsLoading()) return;
    if (IsLoaded()) return TimerMod::SetTimeout(Bind<&GameActorAvatar::ShowAgain>(this), 0.1f);
  }
  std::string sn = modelSn_;
  DisposeActor();
  modelSn_ = std::move(sn);
  modelChanged_ = false;

  actor = scene->AddActor();
  actor->Priority(priority_);
  actor->GeComponentsRenderersVisible(GeComponentsRenderersVisible);
  actor->OnLoadResource(Bind<&GameActorAvatar::OnLoadRes>(this));
  actor->AniCullingType(cullType_);
  actor->Name(asset);
  actor->Load();
}

/// Its animations begin anew.
void GameActorAvatar::ShowAgain() {
  if (!actor) return;
  actor->Visible(false);
  actor->Visible(actorVisible_);
  const Ref<host::Animation> animation = actor.As<Entity>()->Animation();
  if (StandsWhenLoaded() && animation && !animation->Playing()) Stand();
}

void GameActorAvatar::Stand() {
  actor->CrossFade(StandAnimation(), 0.3f, host::PlayMode::StopLayer, false);
}

void GameActorAvatar::OnLoadRes() {
  // Whoever hears of the model or its act may choose another one, or close the screen.
  const auto isGone = [this, loaded = actor] { return !loaded || actor != loaded; };
  host::Safely(Functions::Scene::AddSoundEffectGroup, actor->GameObject());
  if (isGone()) return;
  actor->Parent(gameObject);
  Resize();
  actor->LocalPosition(position_);
  NameAnimations();
  actor->Layer(LayerDef::UI);
  Turn();
  ScaleParticles();
  host::Safely(onLoadAction_);
  if (isGone()) return;
  if (needReplaceShader_) {
    if (!NeedRim && cachedInfo_.shaderName == UILightingShader.shaderName) {
      cachedInfo_.materialFloatParamDic["_Rim"] = 0;
    }
    ReplaceShader(cachedInfo_);
  }
  const PendingAct act = std::exchange(pendingAct_, {});
  PlayACT(act.name, act.mask, act.fadeLength, act.returnToStand, act.immediatelyRun);
  if (isGone()) return;
  const PendingClip clip = std::exchange(pendingClip_, {});
  CrossFadeFBXAnim(clip.name, clip.returnToStand);
  if (PlayStandAnimationWhenLoaded) Stand();
  actor->Visible(actorVisible_);
  bIsSortingOrderAdd ? actor->SetAddSortingOrder(sortingOrder_) : actor->SetSortingOrder(sortingOrder_);
  for (const auto& [name, info] : hangObjects_) DoAddHangObj(*info);
  LoadBgEffect();
}

void GameActorAvatar::ScaleParticles() {
  if (particleScale == 1 || std::exchange(alreadyParticleScale, true)) return;
  for (const Ref<host::ParticleSystem>& system : actor->GameObject()->GetAllBelow<host::ParticleSystem>()) {
    system->Clear();
    system->startSize *= particleScale;
    system->Play();
  }
}

void GameActorAvatar::LoadBgEffect() {
  if (backgroundEffect_) backgroundEffect_->Visible(false);
  if (!bIsShowFullEffect || !Visible() || !confModel_ || confModel_->modelBgEffect.empty()) return;
  if (!backgroundEffect_) {
    const Ref<host::Node> object = host::Node::Create("BgEffect", LogicHandler ? LogicHandler->RootObj() : gameObject);
    object->Add<host::UIRect>();
    backgroundEffect_ = Make<GameUIEffect>(object);
    backgroundEffect_->AddSortingOrder(true);
    backgroundEffect_->SetScale(1);
  }
  const std::shared_ptr<GameUIEffect> effect = backgroundEffect_;  // whoever hears of it may close the screen
  effect->SetOrder(sortingOrder_ + 1);
  effect->Position(fullBgPos);
  effect->PrefabName(confModel_->modelBgEffect);
  effect->Visible(true);
}

// --- Its place and how it is seen

void GameActorAvatar::Scale(Vec3 value) {
  scale_ = value;
  if (actor || !confModel_) Resize();
}

void GameActorAvatar::Resize() {
  if (!confModel_) return D::error("ConfModel is null:" + modelSn_);
  actor->Scale(scale_ *
               (use3DScale ? confModel_->modelSize : GameConst::MODEL_BASE_SIZE_IN_UI * confModel_->modelSizeUI));
}

void GameActorAvatar::Position(Vec3 value) {
  position_ = value;
  if (IsLoaded()) actor->LocalPosition(value);
}

void GameActorAvatar::SetRotation(float yawAngle, float pitchAngle) {
  yaw_ = yawAngle;
  pitch_ = pitchAngle;
  Turn();
}

void GameActorAvatar::Turn() {
  if (IsLoaded()) actor->LocalRotation(Euler({pitch_, 0, 0}) * Euler({0, yaw_, 0}));
}

void GameActorAvatar::ActorVisible(bool value) {
  actorVisible_ = value;
  if (actor) actor->Visible(value);
}

void GameActorAvatar::Priority(LoadPriority value) {
  priority_ = value;
  if (actor) actor->Priority(value);
}

Ref<host::Node> GameActorAvatar::getBindPoint(const std::string& name) const {
  return IsLoaded() ? GameObjectUtil::GetBindPoint(actor->GameObject(), name) : nullptr;
}

// --- What it does

void GameActorAvatar::LoadWithPreAct(const std::string& act, Engine::ActType mask, float time, bool returnToStand,
                                     bool immediatelyRun) {
  if (modelSn_.empty()) return D::error("模型SN为空");
  pendingAct_ = {};
  if (act.empty()) {
    DoLoad();
    if (!Visible()) Visible(true);
    return;
  }
  pendingAct_ = {act, mask, time, returnToStand, immediatelyRun};
  RootCore::ResMgr()->PreLoadActAsset(act, Bind<&GameActorAvatar::OnActLoaded>(this));
}

void GameActorAvatar::OnActLoaded(const std::string& name) {
  if (name != pendingAct_.name) return;
  const bool isReady = IsLoaded() && !modelChanged_;
  if (!Visible()) {
    Visible(true);  // which loads it
  } else if (!isReady) {
    DoLoad();
  }
  if (isReady) OnLoadRes();
}

void GameActorAvatar::PlayACT(const std::string& act, Engine::ActType mask, float fadeLength, bool returnToStand,
                              bool immediatelyRun, bool isNotCheckPreLoad, float aniSpeed) {
  if (act.empty()) return;
  if (IsLoaded()) {
    actor->PlayAct(act, mask, aniSpeed, immediatelyRun, isNotCheckPreLoad, fadeLength, returnToStand);
  } else {
    pendingAct_ = {act, mask, fadeLength, returnToStand, immediatelyRun};
  }
}

void GameActorAvatar::StopACT(const std::string& act) {
  if (!act.empty() && IsLoaded()) actor->StopAct(act);
}

void GameActorAvatar::CrossFadeFBXAnim(const std::string& fbxAnim, bool returnToStand) {
  if (fbxAnim.empty()) return;
  if (IsLoaded()) {
    actor->CrossFade(fbxAnim, 0, host::PlayMode::StopLayer, returnToStand);
  } else {
    pendingClip_ = {fbxAnim, returnToStand};
  }
}

std::string GameActorAvatar::StandAnimation() const {
  return standAnimation_.empty() && confModel_ ? confModel_->stand_act : standAnimation_;
}

void GameActorAvatar::StandAnimation(std::string value) {
  standAnimation_ = std::move(value);
  if (actor) actor->StandAnimation(standAnimation_);
}

std::string GameActorAvatar::AnimPrefix() const {
  return animPrefix_.empty() && confModel_ ? confModel_->animPrefix : animPrefix_;
}

void GameActorAvatar::AnimPrefix(std::string value) {
  animPrefix_ = std::move(value);
  if (actor) actor->AnimationPrefix(animPrefix_);
}

void GameActorAvatar::NameAnimations() {
  if (const std::string name = StandAnimation(); !name.empty()) actor->StandAnimation(name);
  if (const std::string prefix = AnimPrefix(); !prefix.empty()) actor->AnimationPrefix(prefix);
}

// --- What hangs on it

void GameActorAvatar::AddHangObj(const std::shared_ptr<HangObjInfo>& info) {
  if (!info) return D::error("AddHangObj: info is null");
  if (!hangObjects_.Add(info->Name, info)) return D::error("已存在挂件。{0}", info->Name);
  if (IsLoaded()) DoAddHangObj(*info);
}

void GameActorAvatar::DoAddHangObj(HangObjInfo& info) {
  if (info.HangObj || !getBindPoint(info.HangPoint)) return;
  info.HangObj = actor->AddActorAttach(info.ModelName, info.HangPoint);
  // Whoever takes it off ends this call.
  info.HangObj->OnLoadResource(While(this, [this, &info] { OnHangObjLoaded(info); }));
  info.HangObj->Load();
}

void GameActorAvatar::OnHangObjLoaded(const HangObjInfo& info) const {
  constexpr int inFront = 2000;
  IActorEntity& object = *info.HangObj;
  object.LocalPosition(info.LocalPos);
  object.LocalRotation(Euler(info.LocalAngle));
  object.Scale(info.LocalScale);
  object.SetSortingOrder(info.SortingOrder != 0 ? info.SortingOrder : inFront);
  GameObjectUtil::SetLayer(object.GameObject(), info.SameLayerWithParent ? actorLayer : info.Layer, info.forceSetLayer);
  for (const Ref<host::Renderer>& renderer : object.Renderers()) {
    const Ref<host::Material> material = renderer ? renderer->OwnMaterial() : nullptr;
    if (!material) continue;
    material->Keyword("LIGHT_FACE_ON", false);
    material->Keyword("LIGHT_FACE_OFF", true);
  }
  if (info.SameMatWithParent) {
    object.ReplaceShader(cachedInfo_);
  } else if (info.NeedReplaceShader) {
    object.ReplaceShader(info.Mat);
  }
}

void GameActorAvatar::TakeOff(HangObjInfo& info) {
  const Ref<IActorEntity> object = std::exchange(info.HangObj, {});
  if (!object) return;
  object->OnLoadResource({});
  if (actor) actor->RemoveAttach(object);
}

void GameActorAvatar::RemoveHangObj(const std::string& name) {
  const std::shared_ptr<HangObjInfo>* info = hangObjects_.Find(name);
  if (!info) return;
  TakeOff(**info);
  hangObjects_.Remove(name);
}

void GameActorAvatar::ClearHangObj(bool force) {
  for (const auto& [name, info] : hangObjects_) TakeOff(*info);
  if (force) hangObjects_.Clear();
}

// --- Players

void PlayerActorAvatar::OnLoadRes() {
  NameAnimations();
  RefreshStandAnim();
  GameActorAvatar::OnLoadRes();
}

void PlayerActorAvatar::RefreshStandAnim() {
  const std::string name = StandAnimation();
  if (actor && !name.empty()) actor->CrossFade(name, 0.1f);
}

}  // namespace velmora::Game::UI
