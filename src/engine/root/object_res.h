#pragma once

#include <string>

#include "engine/assets/i_project_resource.h"
#include "engine/root/component_object.h"
#include "host/tree/node.h"

namespace velmora {

/// NONE: nothing has been asked for. WAIT: the asset is on its way. ERROR: the answer brought nothing of use.
enum class ResStatus { NONE = 0, OK = 1, ERROR = 2, WAIT = 3, DESTROYED = 4 };

/// Stands for one asset by its name: loads it through the resource service and gives it back. Destroying it ends its
/// life: references to it read as none from then on. Whoever uses a destroyed one all the same gets an exception.
class ObjectRes : public Engine::Implement::ComponentObject {
 public:
  explicit ObjectRes(std::string name = "") : name_(std::move(name)) {}

  const std::string& Name() const { return name_; }
  /// Another name gives back what is held or awaited. Nothing is loaded until `Load`.
  void Name(std::string value);
  velmora::ResStatus ResStatus() const { return mResStatus; }
  void ResStatus(velmora::ResStatus value) { mResStatus = value; }
  const Ref<host::Object>& Object() const { return mObject; }
  LoadPriority Priority() const { return loadPriority_; }
  void Priority(LoadPriority value) { loadPriority_ = value; }

  /// Requests the asset, once. A cached one arrives inside the call.
  void Load();
  /// Gives back what it has and requests it anew.
  void Reload();
  /// Gives back what it has, and ends its own life.
  virtual void Destroy();
  /// The level is being left, and with it all pending requests: it can be loaded again.
  virtual void OnLeaveScene();

  /// Called after each answer, also when it brought nothing.
  Delegate<void()> OnResLoaded;

 protected:
  /// Asks the resource service; for who fetches his asset in another way.
  virtual void LoadRes(const std::string& name, const AssetCallback& callback);
  /// The answer is there.
  virtual void OnLoadRes(const std::string&) {}
  /// No answer will bring it: nobody has such an asset, it is broken, or the level was left meanwhile.
  virtual void OnNothing() {}
  /// Gives back what is held or awaited.
  virtual void DestoryObject();
  /// Takes back a request that is on its way.
  void CancelRequest();
  /// Throws for a destroyed one.
  void CheckAlive() const;

  velmora::ResStatus mResStatus = ResStatus::NONE;
  Ref<host::Object> mObject;

 private:
  AssetCallback Answer() { return Bind<&ObjectRes::OnAnswer>(this); }
  void OnAnswer(const std::string& name, Ref<host::Object> asset);

  std::string name_;
  LoadPriority loadPriority_ = LoadPriority::Default;
};

/// One whose asset is a scene object. The object outlives the levels.
class GameObjectRes : public ObjectRes {
 public:
  using ObjectRes::ObjectRes;

  /// None until it is loaded, and when the object is gone.
  const Ref<host::Node>& GameObject() const { return mGameObject; }
  /// Takes an object that is there already in place of loading one.
  void GameObject(const Ref<host::Node>& value);

  // On the loaded object; none without one.
  template <class T>
  Ref<T> GetEngineComponent() const {
    return Loaded() ? mGameObject->template Get<T>() : nullptr;
  }
  template <class T>
  Ref<T> AddEngineComponent() {
    return Loaded() ? mGameObject->template Add<T>() : nullptr;
  }
  template <class T>
  std::vector<Ref<T>> GetEngineComponentsInChildren(bool inactiveToo) const {
    return Loaded() ? mGameObject->template GetAllBelow<T>(inactiveToo) : std::vector<Ref<T>>();
  }

 protected:
  bool Loaded() const { return mResStatus == ResStatus::OK && mGameObject; }
  void OnLoadRes(const std::string& name) override;
  void DestoryObject() override;

  Ref<host::Node> mGameObject;
};

}  // namespace velmora
