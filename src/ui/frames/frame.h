#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/root/object_res.h"
#include "ui/frames/alarm.h"
#include "ui/frames/show_tweens.h"
#include "ui/frames/window.h"

namespace velmora {

namespace host {
class Canvas;
}

namespace Game::UI {

class LazyLoadImage;
class LazyLoadReference;
class LazyResLoader;
class UILogicBase;

/// One screen: a layout that is loaded, shown and hidden with its tweens, and driven by its logic. While the images
/// that it calls essential are on their way it runs, but out of sight. Made and destroyed by the frame manager.
class Frame : public Window, public std::enable_shared_from_this<Frame> {
 public:
  Frame() { ++msDebugCount; }
  ~Frame() override { --msDebugCount; }

  /// Asks for the layout, once.
  void Load();
  /// For a frame that has loaded. One that is visible hears of it, and stays as it is.
  void Show(const Value& param);
  /// The first time, right after loading.
  void LoadShow(const Value& param);
  /// Answers the seconds until its tweens have closed it; 0: it is closed.
  float Hide(const Value& returnValue);
  void OnDestroy() override;

  Delegate<void()> OnLoaded;        // the object is there
  Delegate<void(Frame&)> OnClosed;  // the next time that it has closed
  /// It is on its way out, or was hidden before it had loaded.
  bool IsClosing = false;
  bool HasBlackBg = false;  // wants the black backdrop
  Value HideReturnValue;
  std::shared_ptr<UILogicBase> LogicHandler;  // none when no class drives the layout
  velmora::ResStatus ResStatus = velmora::ResStatus::NONE;
  bool IsResOK() const { return ResStatus == velmora::ResStatus::OK; }
  Alarm waitForDestory;  // the frame manager's

  // What is shown when it closes; the frame manager keeps it by the frame's name.
  std::optional<std::string> OpenByFrame() const;
  void OpenByFrame(std::optional<std::string> name);
  std::shared_ptr<ValueList> OpenByParams() const;
  void OpenByParams(std::shared_ptr<ValueList> params);

  /// The canvas on its object.
  Ref<host::Canvas> UIPanel();
  /// Off: far away, where no camera looks.
  void EnableUIPanel(bool value);
  /// Hangs its object below another one, at its origin.
  void setParentDoNothing(Ref<host::Node> ts);
  /// The same for a frame that stands in a scene: turned and made smaller.
  void setParent(Ref<host::Node> ts);
  void EnableAudioListener(bool bEnable);
  /// Switches off all components of the control "Camera".
  void DisableUICamera();

  static inline int msDebugCount = 0;  // living frames

 private:
  friend class FrameMgr;

  void Request();
  void OnLoad(Ref<host::Node> obj);
  void OnLoadRes();
  virtual void OnLoadFrame() { OnLoaded(); }
  /// Shown, and not on its way out.
  bool IsOpen() const { return LocalVisible() && !IsClosing; }
  void CancelClose();
  /// Its tweens have hidden it: it has closed.
  void setClose();

  // The gate: the frame stands aside until the images that it calls essential are there.
  void checkMainRes();
  /// Whether one of them is still missing.
  bool findMainRes();
  void loop_CheckMainRes();
  void PlayOpening();

  Ref<host::Canvas> canvas_;
  ShowTweens uiTweens_;
  std::optional<Vec2> oldPos_;  // where it stood before it was put aside
  Ref<LazyLoadReference> lazyReference_;
  std::vector<Ref<LazyLoadImage>> lazyImages_;
  std::vector<Ref<LazyResLoader>> lazyLoaders_;
  bool knowsLazyParts_ = false;
  Alarm closing_;    // rings when the tweens that hide it are over
  Alarm shown_;      // rings when the tweens that show it are over
  Alarm polling_;    // looks again and again, as long as it waits at the gate
  Value showParam_;  // for the first show
};

}  // namespace Game::UI
}  // namespace velmora
