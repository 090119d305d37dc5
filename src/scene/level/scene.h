#pragma once

#include <string>

#include "engine/assets/asset_loan.h"
#include "host/tree/node.h"
#include "scene/level/base_scene.h"
#include "scene/level/i_game_scene.h"

namespace velmora {

namespace host {
class Camera;
}
class DetourMgr;

namespace Engine::Implement {

/// Loads levels with their navigation data, enters and leaves them, and knows the ground that one can walk on.
class Scene : public BaseScene, public IGameScene {
 public:
  Scene();

  void LoadScene(const std::string& name, bool withDetour = true, bool clearRes = true) override;
  void LoadSceneAsync(const std::string& name, bool withDetour = true, bool clearRes = true) override;
  void leaveScene() override { OnLeave(); }

  /// A level without an object "terrain" is not entered.
  void OnEnter() override;
  void OnLeave() override;
  /// One of the parts that the level loads by itself is there.
  void NotifyLoadDynamicFinished();
  /// The level is complete.
  void TellComplete();
  /// Navigation data has arrived. Whoever had changed the ground before, such as with obstacles, does it again.
  virtual void OnGroundChanged() {}
  /// Forgets the level's ground.
  void DeInit();

  const Delegate<void()>& OnEnterScene() const override { return onEnterScene_; }
  void OnEnterScene(Delegate<void()> value) override { onEnterScene_ = std::move(value); }
  const Delegate<void()>& OnDynamicLoadedOk() const override { return onDynamicLoadedOk_; }
  void OnDynamicLoadedOk(Delegate<void()> value) override { onDynamicLoadedOk_ = std::move(value); }
  const Delegate<void()>& OnLeaveScene() const override { return onLeaveScene_; }
  void OnLeaveScene(Delegate<void()> value) override { onLeaveScene_ = std::move(value); }

  /// The level's object "terrain", while it is entered.
  const Ref<host::Node>& Terrain() const { return terrain_; }
  static Ref<host::Node> GetTerrainGroup();
  velmora::DetourMgr& DetourMgr() const { return *detour_; }

  // The first ground on a ray. False, and nothing changed, when there is none.
  static bool GetIntersectTerrainPos(const Ray& ray, Vec3& terrainPos, Vec3& terrainNormal, float rayDistance = 1024);
  static bool GetIntersectTerrainPos(const host::Camera& camera, Vec2 screenPos, Vec3& terrainPos, Vec3& terrainNormal,
                                     float rayDistance = 1024);
  bool getIntersectTerrainPos(const Ray& ray, Vec3& terrainPos, Vec3& terrainNormal) const;
  /// Puts the place onto the ground that the sender may walk on, by the navigation data. False, and nothing changed,
  /// where that doesn't lie above 0.
  bool getIntersectTerrainPos(const IDetourSender* sender, Vec3& terrainPos) const;

 protected:
  static constexpr int mRayDistance = 4096;

 private:
  static std::string NavmeshOf(const std::string& level);
  void RequestNavmesh(const std::string& name);
  void OnNavmeshLoaded(const std::string& name, const Ref<host::Object>& obj);

  void ApplyQuality();
  /// False when the level has none.
  bool WaitForLinkedAreas();
  /// For one that is cut into cells. False when it has none.
  bool WaitForCells() const;

  velmora::DetourMgr* detour_;
  Ref<host::Node> terrain_;
  AssetLoan navMesh_;  // until the ground is made of it
  int partsLeft_ = 0;
  Delegate<void()> onEnterScene_, onDynamicLoadedOk_, onLeaveScene_;
};

}  // namespace Engine::Implement
}  // namespace velmora
