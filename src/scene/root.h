#pragma once

#include <memory>
#include <string>

#include "engine/root/root_core.h"
#include "scene/quality/i_quality_mgr.h"

namespace velmora {

namespace Engine {
class ICamera;
}
class CameraX;
class GameScene;
class IGameScene;

/// The engine root with the game scene: after the resources it updates the scene with all that is in it, then the
/// camera.
class Root : public RootCore {
 public:
  /// Puts the root on `context`, which outlives all levels from then on.
  static void Start(Ref<host::Node> context, Delegate<void()> onReady = {}, bool editor = false);

  // None when no root runs.
  static IGameScene* Scene();
  static GameScene* SceneImp();
  static Engine::ICamera* Camera();
  static CameraX* MCameraX();
  static IQualityMgr& QualityMgr();

  /// Loads an act's text and assets, so that it can play at once. `callBack` hears its name then.
  static void PreLoadActAsset(const std::string& name, Delegate<void(const std::string&)> callBack);

  Root();
  ~Root() override;

 private:
  void Init() override;
  void Update() override;
  void OnSceneLoaded() override;
  void Destroy() override;

  std::shared_ptr<GameScene> scene_;
};

}  // namespace velmora
