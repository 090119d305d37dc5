#pragma once

#include <string>
#include <vector>

#include "scene/actor/i_actor_entity.h"

namespace velmora {

struct TileData;

/// The game's world: its level, everything in it, the ground and the ways over it. There is one for the whole run;
/// loading another level fills it anew. Entities stay until they are removed, also from level to level.
class IGameScene {
 public:
  virtual ~IGameScene() = default;

  // The level. `withDetour`: with the level's navigation data; `clearRes`: the present level is left first.

  virtual void LoadScene(const std::string& name, bool withDetour = true, bool clearRes = true) = 0;
  /// The same, loading beside the present level.
  virtual void LoadSceneAsync(const std::string& name, bool withDetour = true, bool clearRes = true) = 0;
  virtual void leaveScene() = 0;
  /// The level is there.
  virtual const Delegate<void()>& OnEnterScene() const = 0;
  virtual void OnEnterScene(Delegate<void()> value) = 0;
  /// The level is there, with all parts that it loads by itself.
  virtual const Delegate<void()>& OnDynamicLoadedOk() const = 0;
  virtual void OnDynamicLoadedOk(Delegate<void()> value) = 0;
  /// The level is being left. Its objects are still there.
  virtual const Delegate<void()>& OnLeaveScene() const = 0;
  virtual void OnLeaveScene(Delegate<void()> value) = 0;
  // What the next level is laid out with, when it is made of tiles.
  virtual void ClearTileData() = 0;
  virtual void AddTileData(const TileData& tile) = 0;

  // Who is in it. New ones wait for `Load`.

  virtual Ref<IActorEntity> AddActor(const std::string& name = "") = 0;
  virtual Ref<IEntity> AddEntity(const std::string& name = "") = 0;
  /// `time`: seconds that it lives once it is loaded, for ever when not above 0. Effects have no use for `scale`.
  virtual Ref<IEntity> AddEffect(const std::string& name, Vec3 pos, Quat rot, float scale = 1, float time = -1) = 0;
  virtual void DelEntity(const Ref<IEntity>& obj) = 0;
  virtual void DelEntity(const std::string& id) = 0;
  virtual Ref<IEntity> GetEntityByID(const std::string& id) const = 0;
  /// Effects alive.
  virtual int EffectCount() const = 0;
  virtual void EffectCount(int value) = 0;
  // Everybody stands still, those who come meanwhile too.
  virtual void Pause() = 0;
  virtual void Restart() = 0;

  /// Camera, light and level look to the hero as soon as it is loaded. None: there is no hero.
  virtual void SetHero(const Ref<IEntity>& obj) = 0;
  // Whether that is done again for each model that the hero loads.
  virtual void AddHeroLoadListener() = 0;
  virtual void RemoveHeroLoadListener() = 0;

  // The ground. `sender`: whose abilities count; may be none.

  /// Where new arrivals stand; the origin when the level doesn't say. `ind` has no effect: a level has one such place.
  virtual Vec3 GetBornPoint(int ind = 0) = 0;
  /// Of the highest ground up to 100 above `refY`; `refY` when there is none.
  virtual float GetHeight(float x, float z, float refY) const = 0;
  /// Puts the place onto the ground. False, and unchanged, when there is none.
  virtual bool CheckPositonByRayCast(Vec3& pos) const = 0;
  /// The ground that is seen at a place of the screen.
  virtual bool GetIntersectTerrainPos(Vec2 screenPos, Vec3& terrainPos) const = 0;
  /// 0 where there is no ground for the sender.
  virtual float GetHeightByNavmesh(const IDetourSender* sender, Vec3 pos) const = 0;
  virtual bool IsPositionWalkable(const IDetourSender* sender, Vec3 point) const = 0;
  /// `cast`: how far one gets on the straight line to `end`. 0 is success.
  virtual int GetRaycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& cast) const = 0;
  /// The corners of the way that ends `dis` short of `end`; none when there is no way.
  virtual std::vector<Vec3> GetPath(Vec3 start, Vec3 end, const IDetourSender* sender, float dis = 0) const = 0;
  /// Bars a rectangle of ground around the place. The same place again: it takes the new size.
  virtual void AddObstacle(Vec3 obstaclePosition, float obstacleWidth, float obstacleLenght) = 0;

  // Music. The piece that plays already goes on.

  virtual void AddBackgroundMusic(const std::string& name) = 0;
  virtual void AddBackgroundMusic(const std::string& name, bool loop, bool notFade) = 0;
  virtual void RemoveBackgroundMusic(bool needFade = true) = 0;
  virtual bool IsPlayingBackgroundMusic() const = 0;

  // Light and weather. Only the light does something.

  /// 1: full day, 0: deep night.
  virtual void SetLight(float light) = 0;
  virtual float LightBrightness() const = 0;
  virtual void LightBrightness(float value) = 0;
  virtual float MoonLightScale() const = 0;
  virtual void MoonLightScale(float value) = 0;
  virtual bool FlashEnabled() const = 0;
  virtual void FlashEnabled(bool value) = 0;
  virtual bool RainEnabled() const = 0;
  virtual void RainEnabled(bool value) = 0;

  // Materials of entities that change their look are kept for the next one.

  virtual void SetUserMaterialPool(bool usePool) = 0;
  virtual void SetClearMatPoolWhenLeaveScene(bool v) = 0;
};

}  // namespace velmora
