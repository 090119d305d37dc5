#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/memory_pool.h"
#include "scene/level/scene.h"

namespace velmora {

namespace host {
class AudioSource;
class Material;
class Shader;
}  // namespace host
class Entity;

/// The one scene of the game.
class GameScene : public Engine::Implement::Scene {
 public:
  GameScene();

  using Scene::GetIntersectTerrainPos;

  void Update() override;
  void OnEnter() override;
  void OnLeave() override;
  void OnGroundChanged() override;
  void ClearTileData() override;
  void AddTileData(const TileData& tile) override;

  Ref<IActorEntity> AddActor(const std::string& name = "") override;
  Ref<IEntity> AddEntity(const std::string& name = "") override;
  Ref<IEntity> AddEffect(const std::string& name, Vec3 pos, Quat rot, float scale = 1, float time = -1) override;
  /// Takes in one that was made elsewhere.
  void AddEntity(std::shared_ptr<Entity> obj);
  void DelEntity(const Ref<IEntity>& obj) override;
  void DelEntity(const std::string& id) override;
  Ref<IEntity> GetEntityByID(const std::string& id) const override;
  int EffectCount() const override { return effectCount_; }
  void EffectCount(int value) override { effectCount_ = value; }
  void Pause() override;
  void Restart() override;

  /// The player's own character.
  Ref<Entity> Hero;
  void SetHero(const Ref<IEntity>& obj) override;
  void AddHeroLoadListener() override;
  void RemoveHeroLoadListener() override;
  const Delegate<void(Ref<host::Node> hero)>& SetHeroGameObj() const { return setHeroGameObj_; }
  /// One more who is told when the hero's model is there.
  void SetHeroGameObj(const Delegate<void(Ref<host::Node> hero)>& value) { setHeroGameObj_ += value; }

  Vec3 GetBornPoint(int ind = 0) override;
  float GetHeight(float x, float z, float refY) const override;
  bool CheckPositonByRayCast(Vec3& pos) const override;
  bool CheckPositonByRayCast(Vec3& pos, Vec3& normal) const;
  /// Only ground below `pos`.
  bool CheckPositonByRayCastCustom(Vec3& pos, Vec3& normal) const;
  bool GetIntersectTerrainPos(Vec2 screenPos, Vec3& terrainPos) const override;
  float GetHeightByNavmesh(const IDetourSender* sender, Vec3 pos) const override;
  bool IsPositionWalkable(const IDetourSender* sender, Vec3 point) const override;
  int GetRaycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& cast) const override;
  std::vector<Vec3> GetPath(Vec3 start, Vec3 end, const IDetourSender* sender, float dis = 0) const override;
  /// The way as the path finder of the level has it: `end` counts as it is. Answers a `DetourState`.
  int GetPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& path) const;
  /// A place near `end` that can be reached from around it.
  Vec3 getNearestPoint(Vec3 end, const IDetourSender* sender) const;
  /// See `DetourBase`.
  Vec3 FixStartPoint(Vec3 startPoint) const;
  bool IsDetourAStar() const;
  void AddObstacle(Vec3 obstaclePosition, float obstacleWidth, float obstacleLenght) override;
  void AddObstacle(Vec3 obstaclePosition, float obstacleRadius);
  /// The one that was added at exactly this place.
  void RemoveObstacle(Vec3 obstaclePosition);

  void AddBackgroundMusic(const std::string& name) override;
  void AddBackgroundMusic(const std::string& name, bool loop, bool notFade) override;
  void RemoveBackgroundMusic(bool needFade = true) override;
  bool IsPlayingBackgroundMusic() const override;

  void SetLight(float light) override;
  float LightBrightness() const override { return 0; }
  void LightBrightness(float value) override { SetLight(value); }
  float MoonLightScale() const override { return 1; }
  void MoonLightScale(float) override {}
  bool FlashEnabled() const override { return false; }
  void FlashEnabled(bool) override {}
  bool RainEnabled() const override { return false; }
  void RainEnabled(bool) override {}

  void SetUserMaterialPool(bool usePool) override { useMaterialPool_ = usePool; }
  void SetClearMatPoolWhenLeaveScene(bool v) override { clearsPoolOnLeave_ = v; }
  /// A copy of `m`, or an empty one with that shader; give it back with `FreeMaterial`.
  Ref<host::Material> GetMaterialFromPool(const host::Material& m);
  Ref<host::Material> GetMaterialFromPool(const Ref<host::Shader>& shader);
  void FreeMaterial(const Ref<host::Material>& m);

 private:
  struct SceneDynamicObstacleData {
    Vec3 ObstacleCenterPosition;
    float ObstacleWidth, ObstacleLength;
  };

  void SetHeroFunc();
  /// Tells the parts of the level that load and change around the hero who he is.
  void TellLevel(const Ref<host::Node>& hero);

  Ref<host::Node> heroObject_;  // that the level knows; it may be another one's by now
  int effectCount_ = 0;
  std::vector<SceneDynamicObstacleData> dynamicObstacles_;
  Delegate<void(Ref<host::Node>)> setHeroGameObj_;
  Ref<host::AudioSource> backgroundMusic_;
  std::string musicName_;  // the piece that plays; empty: none
  Engine::Implement::MemoryPool<Ref<host::Material>> materialPool_{50};
  bool useMaterialPool_ = true;
  bool clearsPoolOnLeave_ = false;
};

}  // namespace velmora
