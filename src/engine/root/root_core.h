#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/assets/i_project_resource.h"
#include "engine/root/realtime.h"
#include "host/scene/levels.h"
#include "host/tree/component.h"

namespace velmora {

class AudioMgr;
class IAudioMgr;
class ILog;
class ProjectResource;

/// The engine layer's one place in the scene: owns the resource service, the clock and the audio service and updates
/// them once per frame, in this order. Calls the ready callbacks once, when the resource service has started up.
class RootCore : public host::Component {
 public:
  /// Puts a root on `context`, which outlives all levels from then on.
  static void Start(Ref<host::Node> context, Delegate<void()> onReady, bool editor = false);

  // What the running root owns; none when no root runs.
  static IProjectResource* ResMgr();
  static ProjectResource* ResMgrImp();
  static IRealtime* RealTime();
  static IAudioMgr* AudioMgr();
  static velmora::AudioMgr* AudioMgrImp();
  static Ref<host::Node> Context();
  static RootCore* MSystem() { return instance_.Get(); }
  static bool IsResEditor();
  static bool IsRunning() { return static_cast<bool>(instance_); }
  static ILog& GetLogger(const std::string& name);
  static inline int64_t FrameNum = 0;

  /// Prepares the level beside the present one, which goes when it is ready. It is entered at the end of its first
  /// frame, unless the load has been cancelled by then.
  host::LevelLoad BeginLoadSceneAsync(const std::string& name);

  virtual void Init();
  void Update() override;
  virtual void OnSceneLoaded() {}
  virtual void Destroy();

  void Removed() override { OnDestory(); }

  RootCore();
  ~RootCore() override;

 protected:
  /// What `Start` does with a root of any class.
  static void Begin(Ref<RootCore> root, Delegate<void()> onReady, bool editor);

 private:
  void OnDestory();
  void OnLevelLoaded(Ref<host::Level> level, host::LoadMode mode);
  Routine LoadSceneAsync(host::LevelLoad load, std::string name);
  Routine ActiveLoadedScene(host::LevelLoad load);

  static inline Ref<RootCore> instance_;

  std::unique_ptr<ProjectResource> resMgr_;
  Realtime realTime_;
  std::unique_ptr<velmora::AudioMgr> audioMgr_;
  Delegate<void()> onEngineReady_;
  bool isEditor_ = false;
  host::LevelLoad nextLevel_;  // replaces the present one
};

}  // namespace velmora
