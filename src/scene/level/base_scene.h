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

  CameraX& Camera() const { return *_camera; }
  SceneEntityContainer& EntityContainer() const { return *_entities; }
  SceneBigTerrainX& BigTerrain() const { return *_cells; }
  SceneRandomTile& RandomTile() const { return *_tiles; }
  SceneCameraTransitionAreaMgr& CameraAreas() const { return *_cameraAreas; }

  /// A level is there, is being left: every component hears of it.
  virtual void OnEnter();
  virtual void OnLeave();

 private:
  std::shared_ptr<CameraX> _camera;
  SceneEntityContainer* _entities;
  SceneBigTerrainX* _cells;
  SceneRandomTile* _tiles;
  SceneCameraTransitionAreaMgr* _cameraAreas;
};

}  // namespace velmora
