#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/root/object_res.h"
#include "scene/entity/i_entity.h"

namespace velmora {

namespace host {
class Animation;
}  // namespace host
class EngineComponentsCache;
class EntityMaterial;
class GameScene;
class ResConfig;

/// A thing in the scene with its model. Its components move it, turn it and change its look.
class Entity : public GameObjectRes, public virtual IEntity {
 public:
  explicit Entity(std::string name = "");
  /// One with an empty object, in no scene: the caller owns it.
  static std::shared_ptr<Entity> CreateEmptyEntity();

  /// The scene that it is in; none for those that were never added to one.
  const Ref<GameScene>& Scene() const { return mScene; }
  void Scene(Ref<GameScene> value) { mScene = std::move(value); }
  /// It has been destroyed: its owner drops it.
  bool LifeOver() const { return lifeOver_; }

  const std::string& ID() const override { return id_; }
  void ID(std::string value) { id_ = std::move(value); }
  const std::string& Name() const override { return GameObjectRes::Name(); }
  void Name(std::string value) override { GameObjectRes::Name(std::move(value)); }
  LoadPriority Priority() const override { return GameObjectRes::Priority(); }
  void Priority(LoadPriority value) override { GameObjectRes::Priority(value); }
  void Load() override { GameObjectRes::Load(); }
  void Reload() override { GameObjectRes::Reload(); }
  const Delegate<void()>& OnLoadResource() const override { return onLoadResource_; }
  void OnLoadResource(Delegate<void()> value) override { onLoadResource_ = std::move(value); }
  using GameObjectRes::GameObject;
  const Ref<host::Node>& GameObject() const override { return mGameObject; }
  void Destroy() override;
  void Update() override;

  Ref<host::Node> Parent() const override;
  void Parent(const Ref<host::Node>& value) override;
  Vec3 Position() const override;
  void Position(Vec3 value) override;
  Quat Rotation() const override;
  void Rotation(Quat value) override;
  Vec3 Orientation() const override;
  void Orientation(Vec3 value) override;
  Vec3 Scale() const override;
  void Scale(Vec3 value) override;
  Vec3 LocalPosition() const override;
  void LocalPosition(Vec3 value) override;
  Quat LocalRotation() const override;
  void LocalRotation(Quat value) override;
  float SqrtDistanceTo(const IEntity& other) const override { return SqrtDistanceTo(other.Position()); }
  float SqrtDistanceTo(Vec3 point) const;
  Vec3 AcOrginPos() const override { return acOriginPos_; }
  void AcOrginPos(Vec3 value) override { acOriginPos_ = value; }
  bool InAcRange(float sqrtRange) const override { return SqrtDistanceTo(acOriginPos_) < sqrtRange; }

  /// The box around the model at its present scale, with the centre as seen from the entity's place. One that is set is
  /// meant for scale 1, and counts for later models, too.
  const Box& Bound() const { return bounds_; }
  void Bound(const Box& value);
  Box BoundInScene() const { return {Position() + bounds_.centre, bounds_.size}; }

  bool Visible() const override;
  void Visible(bool value) override;
  bool GlobalVisible() const override;
  bool RenderVisible() const override { return renderVisible_; }
  void RenderVisible(bool value) override;
  int Layer() const override { return layer_; }
  void Layer(int value) override;
  velmora::CastShadows CastShadows() const override { return castShadows_; }
  void CastShadows(velmora::CastShadows value) override;
  int AniCullingType() const override { return aniCullingType_; }
  void AniCullingType(int value) override { aniCullingType_ = value; }
  /// `AniCullingType` for the present model.
  virtual void SetAniCullingType(int mode);
  const std::vector<Ref<host::Renderer>>& Renderers() const override;
  /// Takes in the model's renderers, also those that have come since.
  void UpdateRenderers();
  /// It isn't drawn, nor what hangs on it by then.
  bool Vanished() const { return vanished_; }
  void Vanished(bool value);
  bool SetSortingOrder(int order) override;
  bool SetAddSortingOrder(int order) override;
  void ShowBoundLineRenderer(bool showLine) override;

  void SetColor(const std::string& name, Rgba color, const std::string& nodeName = "") override;
  void ReplaceShader(const MaterialEffectInfo& info) override;
  void ReplaceOriginalShader(const MaterialEffectInfo& info) override;
  void OriginalShader() override;
  bool IsOriginalShader() const override;
  void StopShader(const std::string& name, bool destory) override;
  void UpdateSharedMaterials(const std::vector<std::string>& shaderNames) override;
  std::string CurShaderName() const override;

  Ref<IEntity> AddAttach(const std::string& name, const std::string& bindPoint) override;
  Ref<IEntity> AddAttach(const std::string& name, const Ref<host::Node>& parent) override;
  void AddAttach(const Ref<IEntity>& entity, const std::string& bindPoint) override;
  void AddAttach(const Ref<IEntity>& entity, const Ref<host::Node>& parent) override;
  void RemoveAttach(const Ref<IEntity>& entity, bool noDelete = false) override;
  Ref<IEntity> GetAttchById(const std::string& attachId) const override;
  Ref<IEntity> GetAttchByName(const std::string& text) const override;
  Ref<host::Node> GetBindPoint(const std::string& name) override;

  bool EnableCollid() const override { return collides_; }
  void EnableCollid(bool value) override;
  CollisionTypes CollisionType() const override { return collisionType_; }
  void CollisionType(CollisionTypes value) override { collisionType_ = value; }
  float CollisionRadius() const override { return collisionRadius_; }
  void CollisionRadius(float value) override { collisionRadius_ = value; }
  float CollisionWidth() const override { return collisionWidth_; }
  void CollisionWidth(float value) override { collisionWidth_ = value; }
  float CollisionDepth() const override { return collisionDepth_; }
  void CollisionDepth(float value) override { collisionDepth_ = value; }
  bool IgnorePathFindingCollision() const override { return ignorePathFindingCollision_; }
  void IgnorePathFindingCollision(bool value) override { ignorePathFindingCollision_ = value; }
  bool EnablePhysics() const override { return enablePhysics_; }
  void EnablePhysics(bool value) override { enablePhysics_ = value; }
  bool IsPhysicsDisabled() const override { return isPhysicsDisabled_; }
  void IsPhysicsDisabled(bool value) override { isPhysicsDisabled_ = value; }
  /// Takes colliders, joints and bodies off the model.
  void DeletePhysics();
  float Weight() const override { return weight_; }
  void Weight(float value) override { weight_ = value; }
  void ApplyForce(float forceMagtitude, Vec3 localForceDir, float mass = 20) override;

  void Pause() override;
  void Restart() override;
  void SetSpeed(float speed) override;
  /// Ends it so many seconds after it is loaded, pauses apart.
  void AutoDestory(float time);
  bool IsAnimationPlaying() const override;
  /// The one on the model's root.
  Ref<host::Animation> Animation() const;
  /// The model's prepared lists, or none.
  const Ref<EngineComponentsCache>& MCompCache() const { return componentsCache_; }

  bool IsEffect() const override { return isEffect_; }
  void IsEffect(bool value) override { isEffect_ = value; }
  bool IsNoRenderer() const override { return isNoRenderer_; }
  void IsNoRenderer(bool value) override { isNoRenderer_ = value; }
  bool IsAttachActor() const override { return isAttachActor_; }
  void IsAttachActor(bool value) override { isAttachActor_ = value; }
  bool IsBoss() const override { return isBoss_; }
  void SetIsBoss(bool value) override { isBoss_ = value; }
  float EffectScaler() const override { return effectScaler_; }
  void EffectScaler(float value) override { effectScaler_ = value; }
  /// It has no model of its own: it animates a part of another entity's model, and leaves that part in its place.
  bool IsVirtual() const { return isVirtual_; }
  void IsVirtual(bool value) { isVirtual_ = value; }
  /// Kept for those who ask.
  bool GetRenderersVisible() const { return getRenderersVisible_; }
  void GetRenderersVisible(bool value) { getRenderersVisible_ = value; }

 protected:
  void OnLoadRes(const std::string& name) override;
  void OnNothing() override { isLost_ = lifeTime_ > 0; }
  /// The model has its place and its state; its renderers are still to come.
  virtual void onLoadPost();
  void DestoryObject() override;
  /// The model shows itself again, with its own materials.
  void GiveBackLook();
  void Attach(Entity& entity);

  Ref<GameScene> mScene;
  std::vector<Ref<Entity>> mAttaches;  // in the order of their coming

 private:
  /// The model is there: gives it the state that was set until now.
  void ApplyState();
  void ScaleBounds();
  void EndSounds();
  void SwitchColliders();
  /// Hides what is drawn, or shows it again.
  void SwitchParts();
  void HideParts(const std::vector<Ref<host::Renderer>>& parts);
  void ShowHidden();
  void SwitchRenderers(bool on);
  bool IsHidden() const { return vanished_ || carrierVanished_; }
  void ArmDestruction();
  void PauseParts();

  std::string id_;
  bool lifeOver_ = false;
  Delegate<void()> onLoadResource_;

  Ref<host::Node> parent_;
  Vec3 position_, localPosition_, scale_{1, 1, 1}, orientation_{0, 0, 1}, acOriginPos_;
  Quat rotation_, localRotation_;
  Box bounds_, originalBounds_;
  bool hasCustomBounds_ = false;

  bool visible_ = true, renderVisible_ = true;
  bool vanished_ = false, carrierVanished_ = false;
  std::vector<Ref<host::Renderer>> hiddenRenderers_;  // for that
  int layer_ = -1;
  velmora::CastShadows castShadows_ = velmora::CastShadows::Default;
  int aniCullingType_ = 1;
  Ref<EngineComponentsCache> componentsCache_;
  bool hasRenderers_ = false;  // `Renderers` answers those of `componentsCache_`
  std::map<std::string, Ref<host::Node>> cachedBindPoints_;

  CollisionTypes collisionType_ = CollisionTypes::Ring;
  float collisionRadius_ = 0.3f, collisionWidth_ = 0, collisionDepth_ = 0, weight_ = 100;
  bool collides_ = false, enablePhysics_ = false, isPhysicsDisabled_ = false, ignorePathFindingCollision_ = false;

  bool isPaused_ = false;
  float speed_ = 1;
  float lifeTime_ = -1;  // seconds that it lives from its load on; not above 0: for ever
  bool isLost_ = false;  // its model cannot be had, so that time would never begin: it ends in the next frame
  Ref<ResConfig> lifeConfig_;

  bool isEffect_ = false, isNoRenderer_ = false, isAttachActor_ = false, isBoss_ = false, isVirtual_ = false;
  bool getRenderersVisible_ = false;
  float effectScaler_ = 1;
};

}  // namespace velmora
