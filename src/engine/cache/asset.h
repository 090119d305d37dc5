#pragma once

#include <string>

#include "core/memory_pool.h"
#include "engine/assets/i_project_resource.h"

namespace velmora {

/// A loaded asset: counts the objects that it has handed out, and keeps instances that came back for the next request,
/// which gets them as new.
class Asset : public Tracked {
 public:
  Asset(Ref<host::Object> object, std::string name, std::string bundleName = {});

  /// One more reference: a spare or new instance of a template, or the shared object itself. None when the asset is no
  /// longer loaded.
  Ref<host::Object> GetAsset(bool& fromPool);
  /// The same for a callback; true when the object came from the pool.
  bool GetAsset(const AssetCallback& callback);
  /// Takes an object back. Instances wait for the next request or are destroyed; more than were handed out are, too.
  void ReleaseAssetReference(const Ref<host::Object>& object);

  /// Every request gets an instance of its own. Decided once, by the first object that is asked about.
  bool NeedInstance() { return GetNeedInstance(object_); }
  bool GetNeedInstance(const Ref<host::Object>& object);
  /// The same question without a record: asked anew each time, and never for pictures in ".exr" files.
  static bool IsNeedInstance(const Ref<host::Object>& object, const std::string& name);
  /// A new instance of a template, any other object itself.
  Ref<host::Object> InstanceAsset(const Ref<host::Object>& object);

  /// Whether it may be unloaded: nobody refers to it. When a level is being left (`onLevel`), references don't count,
  /// but for the loading screen's pictures. Fonts always stay. An asset that the game wants cached is refused once.
  bool CanRelease(bool onLevel);
  /// Destroys spare instances: all, or all but a few.
  void ReleaseRedudantAsset(bool releaseAll);
  /// Destroys the spare instances; `withAsset`: unloads the asset, too.
  void ReleaseAsset(bool withAsset);

  const std::string& Name() const { return name_; }
  const std::string& BundleName() const { return bundleName_; }
  const Ref<host::Object>& AssetObj() const { return object_; }
  void AssetObj(Ref<host::Object> value) { object_ = std::move(value); }
  bool AssetValid() const { return static_cast<bool>(object_); }
  int Reference() const { return referenceCount_; }
  void Reference(int value) { referenceCount_ = value; }
  bool HasNoReference() const { return referenceCount_ <= 0; }
  /// How many spare instances there are.
  int PoolCount() const { return objectPool_.Count(); }

  /// Of the request that loaded it.
  LoadPriority Priority = LoadPriority::Default;

 private:
  static constexpr int poolSize_ = 30;        // spare instances at the most
  static constexpr int optimalPoolSize_ = 5;  // those that a trim leaves

  std::string name_, bundleName_;
  Ref<host::Object> object_;
  int referenceCount_ = 0;
  Engine::Implement::MemoryPool<Ref<host::Object>> objectPool_{poolSize_};
  bool isNeedKnown_ = false, needsInstance_ = false;
  bool hasAskedConfig_ = false;  // the game's list of cached assets has been asked
};

}  // namespace velmora
