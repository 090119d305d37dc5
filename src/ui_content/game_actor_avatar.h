#pragma once

#include <memory>
#include <string>

#include "action/acts/act_type.h"
#include "base/ordered.h"
#include "config/conf.h"
#include "render/layer_def.h"
#include "scene/actor/i_actor_entity.h"
#include "scene/entity/material_effect_info.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora::Game::UI {

class GameUIEffect;

/// Something that hangs on a model in a frame: its weapon, its wings, its mount.
struct HangObjInfo {
  std::string Name;       // the widget knows it by this
  std::string ModelSN;    // for the scripts
  std::string ModelName;  // its asset
  std::string HangPoint;  // on the model
  Vec3 LocalPos, LocalScale, LocalAngle;
  int SortingOrder = 0;  // 0: in front of the model
  bool SameLayerWithParent = true, forceSetLayer = true;
  int Layer = LayerDef::UI;
  Ref<IActorEntity> HangObj;  // while it exists
  bool SameMatWithParent = true;
  bool NeedReplaceShader = false;  // `Mat` counts, unless it looks like its parent
  MaterialEffectInfo Mat;
};

/// Shows a model of the character table in a frame: a real actor of the scene, as large as its row says. What is asked
/// of it before it has loaded is done when it has. Leaving the scene takes it away; then it wants a new `ModelSn`.
class GameActorAvatar : public GameUIComponent {
 public:
  GameActorAvatar();

  /// The row of the model. `Load`, or the next show, fetches the model; until then the present one stays, but one that
  /// is still loading doesn't come any more.
  const std::string& ModelSn() const { return modelSn_; }
  void ModelSn(std::string value);
  void Load() { DoLoad(); }
  /// Loads it with that act, which begins together with the model. `time`: as the fade length of `PlayACT`.
  void LoadWithPreAct(const std::string& act, Engine::ActType mask = {}, float time = -10, bool returnToStand = true,
                      bool immediatelyRun = true);
  /// Forgets the row; a model that is there stays.
  void ResetData();
  int WeaponSN() const { return weaponSN_; }
  void WeaponSN(int value);
  std::string DeathAct() const { return confWeapon_ ? confWeapon_->death_act : ""; }
  virtual void DisposeActor();

  /// Called after each load.
  const Delegate<void()>& OnLoadAction() const { return onLoadAction_; }
  void OnLoadAction(Delegate<void()> value) { onLoadAction_ = std::move(value); }
  const Ref<IActorEntity>& Actor() const { return actor; }
  /// "self" is the model itself; none before it has loaded.
  Ref<host::Node> getBindPoint(const std::string& name) const;

  // Its place. Scale 1 is the size that the row gives it in frames.

  Vec3 Scale() const { return actor ? actor->Scale() : scale_; }
  void Scale(Vec3 value);
  Vec3 Position() const { return position_; }
  void Position(Vec3 value);
  /// In degrees: first about the upright axis, then towards the viewer.
  void SetRotation(float yawAngle, float pitchAngle);

  // What it does. `mask`: the kinds of components to leave out of the act; `fadeLength` below 0: each animation's own.

  void PlayACT(const std::string& act, Engine::ActType mask = {}, float fadeLength = -10, bool returnToStand = true,
               bool immediatelyRun = false, bool isNotCheckPreLoad = true, float aniSpeed = 1);
  void StopACT(const std::string& act);
  void CrossFadeFBXAnim(const std::string& fbxAnim, bool returnToStand = false);
  // Those of the row, unless others are set. They are forgotten with the model.
  virtual std::string StandAnimation() const;
  virtual void StandAnimation(std::string value);
  std::string AnimPrefix() const;
  void AnimPrefix(std::string value);
  bool PlayStandAnimationWhenLoaded = false;

  // Its materials. Those named `Set...` also hold for the models that come later.

  /// A loaded model shows it until it goes; else each model from the next one on.
  void ReplaceShader(const MaterialEffectInfo& info);
  /// The look for frames, which it has at first.
  void SetNormalShader() { SetShader(UILightingShader); }
  void SetTransparentShader();
  void SetTransparentGradientShader() { SetShader(UITransparentGradientShader); }
  void SetGreyShader() { SetShader(greyShader); }
  void SetRimShader() { SetShader(RimShader); }
  void ShowInvisible() { ReplaceShader(invisibleShader); }
  bool NeedReplaceShader() const { return needReplaceShader_; }
  void NeedReplaceShader(bool value) { needReplaceShader_ = value; }
  bool NeedRim = false;  // the look for frames has its bright edge
  MaterialEffectInfo NormalShader, MaskShader, UILightingShader, UITransparentShader, UITransparentGradientShader,
      RimShader;
  static MaterialEffectInfo invisibleShader, greyShader;

  /// Goes from one transparency to the other, where the materials can, while the frame's logic has `NeedUpdateByFrame`.
  void FadeShow(bool value);
  float fadeTime = 1, startAlpha = 1, endAlpha = 1;

  // What hangs on it. It stays from model to model.

  void AddHangObj(const std::shared_ptr<HangObjInfo>& info);
  void RemoveHangObj(const std::string& name);
  /// Takes them off the present model; `force`: for good.
  void ClearHangObj(bool force = false);
  int actorLayer = LayerDef::UI;  // for those that share the layer of their parent

  // How it is seen. Without a remark, these hold for the next load.

  int SortingOrder() const { return sortingOrder_; }
  void SortingOrder(int value) { sortingOrder_ = value; }
  bool bIsSortingOrderAdd = false;  // on top of the renderers' own orders
  /// At once.
  bool ActorVisible() const { return actorVisible_; }
  void ActorVisible(bool value);
  LoadPriority Priority() const { return priority_; }
  void Priority(LoadPriority value);
  /// When animations go on: 0 always, 1 while renderers are in view.
  int CullType() const { return cullType_; }
  void CullType(int value) { cullType_ = value; }
  bool use3DScale = false;                   // the size that it has in the scene
  float particleScale = 1;                   // of its particles, once for the widget
  bool alreadyParticleScale = false;         // that is done
  bool GeComponentsRenderersVisible = true;  // for the actor
  bool AutoDispose = true;                   // it goes when the scene is left
  bool bIsShowFullEffect = true;             // with the row's effect behind it
  Vec3 fullBgPos;                            // of that effect, in the frame

  void OnInit() override;
  void Dispose() override;
  using GameUIComponent::Dispose;
  void OnShow(const Value& param) override;
  void OnHide() override;
  void OnUpdate() override;

 protected:
  virtual void DoLoad();
  /// The model is there.
  virtual void OnLoadRes();
  /// Tells the actor which animations are its own.
  void NameAnimations();
  /// The asset of the model: the row's, unless another one is set.
  std::string PrefabName() const;
  void PrefabName(std::string value) { prefabName_ = std::move(value); }

  Ref<IActorEntity> actor;

 private:
  struct PendingAct {
    std::string name;
    Engine::ActType mask{};
    float fadeLength = -10;
    bool returnToStand = true, immediatelyRun = false;
  };
  struct PendingClip {
    std::string name;
    bool returnToStand = false;
  };

  bool IsLoaded() const { return actor && actor->GameObject(); }
  bool IsLoading() const;
  void OnLeaveScene();
  void OnActLoaded(const std::string& name);
  void ShowAgain();
  void Stand();
  /// It doesn't wait for a script to tell it what to do.
  virtual bool StandsWhenLoaded() const { return PlayStandAnimationWhenLoaded; }
  void Resize();
  void Turn();
  void ScaleParticles();
  void SetShader(const MaterialEffectInfo& info);
  void LoadBgEffect();

  void DoAddHangObj(HangObjInfo& info);
  void OnHangObjLoaded(const HangObjInfo& info) const;
  void TakeOff(HangObjInfo& info);

  std::string modelSn_, prefabName_, standAnimation_, animPrefix_;
  bool modelChanged_ = false;
  std::shared_ptr<Config::ConfCharacterModel> confModel_;
  int weaponSN_ = 0;
  std::shared_ptr<Config::ConfWeapon> confWeapon_;
  Delegate<void()> onLoadAction_;

  Vec3 scale_{1, 1, 1}, position_;
  float yaw_ = 0, pitch_ = 0;
  int sortingOrder_ = 501, cullType_ = 0;
  bool actorVisible_ = true;
  LoadPriority priority_ = LoadPriority::Default;
  PendingAct pendingAct_;
  PendingClip pendingClip_;

  bool needReplaceShader_ = true;
  MaterialEffectInfo cachedInfo_;  // that models have from their load on
  MaterialEffectInfo shownInfo_;   // that the present one has
  bool fadeShow_ = false;
  float fadeBegan_ = 0;
  OrderedMap<std::string, std::shared_ptr<HangObjInfo>> hangObjects_;
  std::shared_ptr<GameUIEffect> backgroundEffect_;
};

/// A player's model: it takes its stand as soon as it is there.
class PlayerActorAvatar : public GameActorAvatar {
 public:
  void RefreshStandAnim();
  void Upate() {}

  // For the scripts.
  int fakeID = 0;
  MaterialEffectInfo deletingInfo{.name = "UIAvatarGrayShader", .shaderName = "Unlit/Gray"};

 protected:
  void OnLoadRes() override;
  bool StandsWhenLoaded() const override { return !StandAnimation().empty(); }
};

}  // namespace velmora::Game::UI
