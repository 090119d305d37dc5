#pragma once

#include <memory>

#include "engine/root/component_object.h"

namespace velmora {

class CameraX;
class SceneBigTerrainX;
class SceneCameraTransitionAreaMgr;
class SceneEntityContainer;
class SceneRandomTile;

/// What every scene is made of: a camera, and components that enter and leave the levels with it.
class BaseScene : public Engine::Implement::ComponentObject {
 public:
  BaseScene();

  CameraX& Camera() const { return *camera_; }
  SceneEntityContainer& EntityContainer() const { return *entities_; }
  SceneBigTerrainX& BigTerrain() const { return *bigTerrain_; }
  SceneRandomTile& RandomTile() const { return *randomTile_; }
  SceneCameraTransitionAreaMgr& CameraAreas() const { return *cameraAreas_; }

  /// A level is there, is being left: every component hears of it.
  virtual void OnEnter();
  virtual void OnLeave();

 private:
  std::shared_ptr<CameraX> camera_;
  SceneEntityContainer* entities_;
  SceneBigTerrainX* bigTerrain_;
  SceneRandomTile* randomTile_;
  SceneCameraTransitionAreaMgr* cameraAreas_;
};

}  // namespace velmora
