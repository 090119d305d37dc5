#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "app/common/game_state.h"
#include "base/clock.h"
#include "core/next_frame_queue.h"
#include "engine/assets/i_project_resource.h"
#include "host/tree/node.h"
#include "net/msg_recorder.h"

namespace velmora {

namespace host {
class Domain;
class MixerGroup;
class RawImage;
}  // namespace host
namespace Utils {
class ModuleMgr;
}
class BundleMod;
class CameraBGControl;
class LoadingData;
class LoadingUILogic;
class MainRT;
class NatureWorld;

/// The start-up component, on the first object of the start-up scene. It brings the client up step by step, runs the
/// main loop once per frame, and answers pause, focus and quit.
class Main : public host::Component {
 public:
  static inline Ref<Main> Inst;
  Main();
  ~Main() override;

  // Set by the start-up scene.
  Ref<host::MixerGroup> BGMGroup, SkillFXGroup, VoiceGroup, AmbientGroup;
  Ref<host::Node> AudioListener;
  Ref<host::Node> LoadingObj;  // root of the start-up loading screen
  int useJIT = 0;              // how the scripts are translated: a `host::Jit`
  bool CloseLog = false;
  bool SetScreenAtStart = false;  // apply the cap on the resolution
  Ref<MainRT> _mainRT;
  int ActiveFrameRate = 30, IdleFrameRate = 15;

  /// The scripts of this run; none before they are loaded.
  host::Domain* AppDomain() const { return appdomain.get(); }
  /// Tells the domain what scripts may derive from, pass as callbacks and call. Before any script runs.
  static void VettoInitScriptRuntime(host::Domain& domain);

  // Steps of the start-up that others lead to.

  /// The entry configuration is applied: the engine may start.
  virtual void VettoinitEngine();
  /// The scripts are loaded: they take over.
  virtual void VettoOnFinishLoadDynamicDLL();

  // For the scripts.
  void VettoNotifyILChangeState(Game::States state);
  void VettoModuleStart();
  void VettoshowLoading(const std::string& text, float progress);
  void VettogotoPreload() { Game::GameState::EnterState(Game::States::PRELOAD); }
  void VettoOnLoadConfig(const std::string& name, const std::string& text);
  void onQuit();
  static void VettoGetAsset(std::string name, AssetCallback callback, int priority);
  /// The login background has loaded: the start-up loading screen goes.
  void ClearLoading();

  // The main render texture, which the scripts switch and scale.
  /// Its size as a part of the screen's; touches follow it.
  static float CurrentRTRatio() { return currentRTRatio_; }
  static void CurrentRTRatio(float value);
  // In pixels: of the screen once the cap is applied, and of what is rendered, which is as large unless the scripts
  // change it.
  float RealScreenWidth() const { return realScreenWidth_; }
  float RealScreenHeight() const { return realScreenHeight_; }
  float RenderScreenWidth() const { return renderScreenWidth_; }
  void RenderScreenWidth(float value) { renderScreenWidth_ = value; }
  float RenderScreenHeight() const { return renderScreenHeight_; }
  void RenderScreenHeight(float value) { renderScreenHeight_ = value; }
  static inline bool UseMainRT = true;
  static inline float CustomRTRatio = 0;

  /// The player does something: ends the power saving.
  void VettoSetActive();
  int LastFPS() const { return lastFps_; }
  /// Asked after half a minute of low frame rate; true ends the asking.
  Delegate<bool()> OnLowFPSAlert;
  static inline int msFrameCount = 0;  // frames since the program's start
  /// Counts a delivered message of the game server.
  static void PushMsg(int msgId);
  static inline bool UseMsgRecorder = true;

  void Created() override { VettoSetScreen(); }
  void Start() override;
  void Update() override;
  void LateUpdate() override;
  void AppPaused(bool paused) override;
  void AppFocused(bool focused) override;
  void AppQuit() override;

  std::unique_ptr<host::Domain> appdomain;
  std::shared_ptr<LoadingUILogic> loadingLogic;  // the start-up loading screen; none once the login has loaded
  Ref<CameraBGControl> cameraBG;
  Ref<NatureWorld> natureWorld;
  std::shared_ptr<BundleMod> bundleMod;

 private:
  // The start-up, in order. `Start` leads by way of the entry configuration to `VettoinitEngine`, the engine's being
  // ready to the scripts' loading, and this to `VettoOnFinishLoadDynamicDLL`.
  void VettoSetScreen();
  void FillEngineSettings();
  void VettoinitLoading();
  void VettoOnEngineReady();
  void TuneResourceCache();
  void StartScripts();
  void VettoOnLoadConfigBundle(const std::string& name, Ref<host::Bundle> bundle);

  // What the engine layer reports.
  void VettoOnUpdateRes(const std::vector<std::string>& bundles);
  void VettoonUpdateDepress(int64_t all, int64_t now);
  void VettoShowCDNConfirm(int num, int size, Delegate<void(const Value&)> action, const Value& data);
  void VettoOnNativeCopyFileStart();

  // Steps of the main loop.
  void RunFrame();
  void MeasureFrameRate();
  void AlertLowFrameRate(float sinceSample, int threshold);
  void SavePower();
  void PlayHintSound();
  void VettoMainUpdateDePress();
  int IdleSeconds() const;

  static inline float currentRTRatio_ = 1;
  Utils::ModuleMgr* moduleMgr_ = nullptr;  // from the scripts' start on
  float realScreenWidth_ = 0, realScreenHeight_ = 0, renderScreenWidth_ = 0, renderScreenHeight_ = 0;

  NextFrameQueue nextFrame_;
  MsgRecorder msgRecorder_;
  int lowPowerInterval_ = 60;        // idle seconds before power saving
  int systemHintSoundInterval_ = 0;  // seconds; 0: not yet known
  // Seconds of the clock that never goes back. The player counts as active when the program starts.
  double lastActiveTime_ = Clock::Main().Seconds();
  double systemHintSoundTime_ = -std::numeric_limits<double>::infinity();
  // The frame rate is measured once a second.
  int frameCount_ = 0;  // frames since the last sample
  double lastSampleTime_ = lastActiveTime_;
  int lastFps_ = 0;
  bool isLowFps_ = false;
  double lowFpsSince_ = lastActiveTime_;
  bool hasAlertedLowFps_ = false;  // `OnLowFPSAlert` has answered true
  bool wasEverLowFps_ = false;     // it was low once: the hub hears of no further samples
  // Packaged files are being unpacked. The display creeps on between two reports.
  bool isUnpacking_ = false;
  float shownProgress_ = 0, nextProgress_ = 0;  // what is shown, and about where it waits for the next report; 0 to 1
  static constexpr float progressStep_ = 0.00001f;  // its creeping, per frame
};

/// Marks the object that shows the main render texture.
class MainRT : public host::Component {
 public:
  static inline Ref<MainRT> Instance;
  Ref<host::RawImage> _rawImg;
  void Created() override;
};

/// What the start-up loading screen shows: the hints in turn, and the two texts. The other fields are for the scripts.
class LoadingCfg : public Tracked {
 public:
  enum class LoadingType { normal = 0, special = 1 };
  void Reset() { *this = LoadingCfg(); }

  int firstHintIdx = -1;
  std::vector<std::string> hints;
  std::string content, download;
  Ref<host::Object> tex;
  int loadingSN = -1;
  std::vector<Value> loadingParams;
  LoadingType loadingType = LoadingType::normal;
};

}  // namespace velmora
