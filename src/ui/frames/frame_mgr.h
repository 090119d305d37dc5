#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "app/common/base_module.h"
#include "base/clock.h"
#include "base/ordered.h"
#include "host/math.h"
#include "host/scene/levels.h"
#include "ui/frames/frame.h"

namespace velmora {

namespace host {
class Camera;
}

namespace Game::UI {

/// Owns every screen of the game. A screen is opened and closed by the name of its layout: it is loaded when it is
/// first asked for, kept when it closes, and opened again from there. Screens stack by the orders of their canvases;
/// two of one order are never open together. Idle ones cost nothing. Main thread only.
class FrameMgr : public BaseModule {
 public:
  static constexpr const char* BLACK_BACKGROUND = "UI-Backblack.prefab";

  static const std::shared_ptr<FrameMgr>& Instance();

  /// Opens the screen, or hands `param` to it when it is open. Answers its logic: none while it loads, or when no class
  /// drives it. `withBack`: a black backdrop behind the screens. `openByParam` says what is opened when this one
  /// closes: the name of a screen, which gets the return value, or a list or array of names, each followed by its
  /// parameter.
  std::shared_ptr<UILogicBase> ShowFrame(const std::string& name, const Value& param = {}, bool withBack = false,
                                         const Value& openByParam = {});
  /// Closes the screen, and opens what `ShowFrame` was told to unless `clearOpenBy`. `destroy`: it goes for good after
  /// `destroyDelay` seconds, if it is not opened before. One that is closing already goes its way.
  void HideFrame(const std::string& name, const Value& returnValue = {}, bool destroy = false, bool clearOpenBy = false,
                 float destroyDelay = 30);
  /// None when there is no such screen, loading or loaded.
  std::shared_ptr<Frame> GetFrame(std::string name);
  /// It was asked to show, and not to hide since; it may still be loading.
  bool IsVisible(const std::string& frameName) const { return visibleFrames_->Has(frameName); }
  /// The live set of those.
  std::shared_ptr<OrderedSet<std::string>> GetVisibleFrames() { return visibleFrames_; }

  // None of these opens what the closed screens were opened by.
  void HideFramesExcept(const std::set<std::string>& except, bool destroy = false);
  void HideAllFrames(bool destroy, const std::set<std::string>& excludes = {});
  /// At once; the loading screen and the main screen stay.
  void DestroyAllHiddenFrames();

  /// Everything of the user interface stands below it.
  static Ref<host::Node> GetRoot() { return root3d_; }
  /// Adopts the root, and takes the first camera below it for the user interface.
  static void ResetUIRootForScreen(Ref<host::Node> root);
  static Ref<host::Camera> GetCamera() { return uiCamera_; }
  static Ref<host::Camera> UICamera() { return uiCamera_; }
  /// Switches all of it on or off.
  static void ShowUI(bool value);

  // The shape of the screen.
  float ScreenAspectRatio() const { return screenAspectRatio_; }
  void ScreenAspectRatio(float value) { screenAspectRatio_ = value; }
  float DefaultAspectRatio() const { return defaultAspectRatio_; }
  void DefaultAspectRatio(float value) { defaultAspectRatio_ = value; }
  /// Below 1 on screens that are narrower than the layouts.
  float UIEffectScaleFactor() const { return uiEffectScaleFactor_; }
  void UIEffectScaleFactor(float value) { uiEffectScaleFactor_ = value; }
  // How far the device has been tilted since the last frame, in degrees.
  float ParallaxShiftX() const { return parallaxShiftX_; }
  float ParallaxShiftY() const { return parallaxShiftY_; }

  // Live collections, for the scripts.

  /// Screens after whose opening the resource cache is cleaned.
  static inline std::set<std::string> UINeedsGC;
  /// Seconds that take the place of the caller's delay when such a screen is destroyed.
  OrderedMap<std::string, int>& UIDestroyLongDelay() { return longDestroyDelays_; }
  // What is opened when a screen closes. They outlive the screen.
  OrderedMap<std::string, std::optional<std::string>>& FrameOpenByParam() { return frameOpenByParam_; }
  OrderedMap<std::string, std::shared_ptr<ValueList>>& FrameOpenByParams() { return frameOpenByParams_; }

  void Start() override;
  void Update() override;
  void LateUpdate() override;
  void Dispose() override;

 private:
  using FramePtr = std::shared_ptr<Frame>;

  void Connect(bool on);
  FramePtr showFrameImp(const std::string& name, const Value& param);
  void OnFrameLoaded(Frame& frame);
  /// Whoever leaves a level drops all requests that are under way: asks for the layouts again.
  void OnLevelLoaded(Ref<host::Level> level, host::LoadMode mode);
  /// False when the screen had not been visible. `byUser`: once it has closed, `setOnClose` follows.
  bool hideFrameImp(const std::string& name, const Value& returnValue, bool destroy, bool byUser, float destroyDelay);
  void DestroyLater(const FramePtr& frame, float destroyDelay);
  void destoryFrame(const FramePtr& window);

  /// Shows the backdrop while one of the visible screens wants it.
  void setBlackBg();
  /// Closes the visible screen that has the same order as this one.
  void setFramesByDepth(Frame& current);
  /// Opens what the closed screen was opened by.
  void setOnClose(Frame& window);
  /// Screens that are on their way out bring back nobody, but for those who stay.
  void ForgetOpeners(const std::set<std::string>& except);
  /// Cleans the resource cache in a second, but not too often.
  void DelayGC();

  void UpdateLogics();
  void UpdateRatio();
  void SendRatioChangeEvent();
  void UpdateUIParallaxEffect();

  static inline Ref<host::Node> root3d_;
  static inline Ref<host::Camera> uiCamera_;
  OrderedMap<std::string, FramePtr> frames_;
  OrderedMap<std::string, std::optional<std::string>> frameOpenByParam_;
  OrderedMap<std::string, std::shared_ptr<ValueList>> frameOpenByParams_;
  OrderedMap<std::string, int> longDestroyDelays_;
  std::shared_ptr<OrderedSet<std::string>> visibleFrames_ = std::make_shared<OrderedSet<std::string>>();
  std::vector<std::weak_ptr<UILogicBase>> updateFrames_, lateUpdateFrames_;

  static constexpr int defaultWidth_ = 1280, defaultHeight_ = 720;
  float screenAspectRatio_ = 0, defaultAspectRatio_ = 0, uiEffectScaleFactor_ = 1;
  static inline int lastScreenWidth_ = 0, lastScreenHeight_ = 0;
  static inline float matchWidthOrHeight_ = 1;
  DateTime lastCleanUpTime_ = Clock::Main().Utc();

  Vec3 lastGravity_;
  Vec2 lastRotation_;  // yaw and pitch in degrees
  float parallaxShiftX_ = 0, parallaxShiftY_ = 0;
};

}  // namespace Game::UI
}  // namespace velmora
