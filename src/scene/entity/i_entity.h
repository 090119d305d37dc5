#pragma once

#include <string>
#include <vector>

#include "base/delegate.h"
#include "engine/assets/i_project_resource.h"
#include "host/math.h"

namespace velmora {

namespace host {
class Node;
class Renderer;
}  // namespace host
struct MaterialEffectInfo;

/// The shape that others run into when they walk.
enum class CollisionTypes { Ring = 0, Rectangle = 1 };
/// `Default` changes nothing: after `No` a model stays without.
enum class CastShadows { Default = 0, Yes = 1, No = 2 };

/// A thing in the scene: one model by its asset name. It is there before its model: whatever is set until then is
/// applied when the model arrives, and nothing loads before `Load`. The scene owns it and removes it; references read
/// as none from that moment on.
class IEntity {
 public:
  virtual ~IEntity() = default;

  /// Counts up over the whole run: "Entity_1", "Entity_2" ...
  virtual const std::string& ID() const = 0;
  virtual const std::string& Name() const = 0;
  /// Another name gives the present model back; `Load` fetches the new one.
  virtual void Name(std::string value) = 0;
  virtual LoadPriority Priority() const = 0;
  virtual void Priority(LoadPriority value) = 0;
  virtual void Load() = 0;
  virtual void Reload() = 0;
  /// Called after each load.
  virtual const Delegate<void()>& OnLoadResource() const = 0;
  virtual void OnLoadResource(Delegate<void()> value) = 0;
  /// The model, once it is loaded.
  virtual const Ref<host::Node>& GameObject() const = 0;
  /// The same: a node is object and transform in one.
  const Ref<host::Node>& Transform() const { return GameObject(); }

  // Its place.

  /// The object keeps its values and takes them as local ones. None: the scene itself.
  virtual Ref<host::Node> Parent() const = 0;
  virtual void Parent(const Ref<host::Node>& value) = 0;
  virtual Vec3 Position() const = 0;
  virtual void Position(Vec3 value) = 0;
  virtual Quat Rotation() const = 0;
  virtual void Rotation(Quat value) = 0;
  /// The direction that it faces.
  virtual Vec3 Orientation() const = 0;
  virtual void Orientation(Vec3 value) = 0;
  virtual Vec3 Scale() const = 0;
  virtual void Scale(Vec3 value) = 0;
  // These two move a loaded object only.
  virtual Vec3 LocalPosition() const = 0;
  virtual void LocalPosition(Vec3 value) = 0;
  virtual Quat LocalRotation() const = 0;
  virtual void LocalRotation(Quat value) = 0;
  /// Squared, and over the ground: heights don't count.
  virtual float SqrtDistanceTo(const IEntity& other) const = 0;
  /// A place of the game's choice, for `InAcRange`.
  virtual Vec3 AcOrginPos() const = 0;
  virtual void AcOrginPos(Vec3 value) = 0;
  /// Nearer to `AcOrginPos` than the root of `sqrtRange`.
  virtual bool InAcRange(float sqrtRange) const = 0;

  // How it is seen.

  virtual bool Visible() const = 0;
  virtual void Visible(bool value) = 0;
  /// False also when something above it is hidden, and before it is loaded.
  virtual bool GlobalVisible() const = 0;
  /// Its renderers alone; they are all on after each load.
  virtual bool RenderVisible() const = 0;
  virtual void RenderVisible(bool value) = 0;
  /// Of the object and all below it; -1: as the model has them.
  virtual int Layer() const = 0;
  virtual void Layer(int value) = 0;
  virtual velmora::CastShadows CastShadows() const = 0;
  virtual void CastShadows(velmora::CastShadows value) = 0;
  /// When the model's animations go on: 0 always, 1 while its renderers are in view. Counts from the next load on.
  virtual int AniCullingType() const = 0;
  virtual void AniCullingType(int value) = 0;
  virtual const std::vector<Ref<host::Renderer>>& Renderers() const = 0;
  // The order in which its renderers are drawn: `SetSortingOrder` gives all of them the same, `SetAddSortingOrder` adds
  // to what each has, once for each loaded model. Both answer false when there are no renderers.
  virtual bool SetSortingOrder(int order) = 0;
  virtual bool SetAddSortingOrder(int order) = 0;
  /// Red and yellow lines around its bounds, for those who look for mistakes.
  virtual void ShowBoundLineRenderer(bool showLine) = 0;

  // Colours and shaders on top of the model's own materials.

  /// `nodeName`: only on the object of that name.
  virtual void SetColor(const std::string& name, Rgba color, const std::string& nodeName = "") = 0;
  virtual void ReplaceShader(const MaterialEffectInfo& info) = 0;
  /// The same, and from then on that is its own look.
  virtual void ReplaceOriginalShader(const MaterialEffectInfo& info) = 0;
  virtual void OriginalShader() = 0;
  virtual bool IsOriginalShader() const = 0;
  /// `destory`: its materials are not kept for the next time.
  virtual void StopShader(const std::string& name, bool destory) = 0;
  /// Prepares the named effects for renderers that came later.
  virtual void UpdateSharedMaterials(const std::vector<std::string>& shaderNames) = 0;
  /// "GOE" while it shows its own look.
  virtual std::string CurShaderName() const = 0;

  // What hangs on it goes with it.

  /// A new entity, not loaded yet, at the bind point, or below any object.
  virtual Ref<IEntity> AddAttach(const std::string& name, const std::string& bindPoint) = 0;
  virtual Ref<IEntity> AddAttach(const std::string& name, const Ref<host::Node>& parent) = 0;
  virtual void AddAttach(const Ref<IEntity>& entity, const std::string& bindPoint) = 0;
  virtual void AddAttach(const Ref<IEntity>& entity, const Ref<host::Node>& parent) = 0;
  /// `noDelete`: it stays in the scene, hidden.
  virtual void RemoveAttach(const Ref<IEntity>& entity, bool noDelete = false) = 0;
  virtual Ref<IEntity> GetAttchById(const std::string& id) const = 0;
  /// The first whose name contains the text.
  virtual Ref<IEntity> GetAttchByName(const std::string& text) const = 0;
  /// The object of that name in the model, "self" for the model itself; none before it is loaded.
  virtual Ref<host::Node> GetBindPoint(const std::string& name) = 0;

  // In the way of others.

  virtual bool EnableCollid() const = 0;
  virtual void EnableCollid(bool value) = 0;
  virtual CollisionTypes CollisionType() const = 0;
  virtual void CollisionType(CollisionTypes value) = 0;
  virtual float CollisionRadius() const = 0;
  virtual void CollisionRadius(float value) = 0;
  virtual float CollisionWidth() const = 0;
  virtual void CollisionWidth(float value) = 0;
  virtual float CollisionDepth() const = 0;
  virtual void CollisionDepth(float value) = 0;
  /// Those who follow a found path walk through it.
  virtual bool IgnorePathFindingCollision() const = 0;
  virtual void IgnorePathFindingCollision(bool value) = 0;
  virtual bool EnablePhysics() const = 0;
  virtual void EnablePhysics(bool value) = 0;
  /// Its colliders stay as they are, and no force moves it.
  virtual bool IsPhysicsDisabled() const = 0;
  virtual void IsPhysicsDisabled(bool value) = 0;
  virtual float Weight() const = 0;
  virtual void Weight(float value) = 0;
  /// It falls as a ragdoll, pushed in a direction of its own space.
  virtual void ApplyForce(float forceMagtitude, Vec3 localForceDir, float mass = 20) = 0;

  // Its time.

  virtual void Pause() = 0;
  virtual void Restart() = 0;
  /// How fast its flying effects are. Each call divides their present flying times by `speed`.
  virtual void SetSpeed(float speed) = 0;
  virtual bool IsAnimationPlaying() const = 0;

  // What it is.

  /// It counts among the scene's effects, and keeps the renderers as the model has them.
  virtual bool IsEffect() const = 0;
  virtual void IsEffect(bool value) = 0;
  virtual bool IsNoRenderer() const = 0;
  virtual void IsNoRenderer(bool value) = 0;
  /// While it hangs on an actor it plays the same animations and shows the same shaders.
  virtual bool IsAttachActor() const = 0;
  virtual void IsAttachActor(bool value) = 0;
  virtual bool IsBoss() const = 0;
  virtual void SetIsBoss(bool value) = 0;
  /// The size of effects that are played on it.
  virtual float EffectScaler() const = 0;
  virtual void EffectScaler(float value) = 0;
};

}  // namespace velmora
