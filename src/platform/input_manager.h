#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/input/gestures.h"
#include "platform/joystick.h"

namespace velmora {

/// What the player's fingers do, for the scripts: gestures in the world, and joysticks by name.
class InputManager : public Tracked {
 public:
  using TouchEventHandler = Delegate<void(const host::Gesture&)>;

  static InputManager& Inst();

  /// From here on the events below come; they keep their listeners over `Destroy`. The second call does nothing.
  void Initialize();
  /// Ends running gestures and takes all joysticks off the screen.
  void Destroy();

  TouchEventHandler OnSimpleTap, OnDoubleTap, OnLongTap, OnLongTapStart, OnLongTapEnd;
  TouchEventHandler OnDragStart, OnDrag, OnDragEnd, OnSwipeStart, OnSwipe, OnSwipeEnd;
  TouchEventHandler OnTwist, OnPinchIn, OnPinchOut, OnPinchEnd, OnTwistEnd, OnUIElementTouchUp;

  // What gestures find under a finger, from `Initialize` to `Destroy`; without effect at other times.

  /// The layers of the objects that they pick.
  int PickableLayers() const { return gestures_ ? gestures_->pickLayers : 0; }
  void PickableLayers(int layers);
  /// Once is enough.
  void SetPickCamera(Ref<host::Camera> cam);
  void RemovePickCamera(const Ref<host::Camera>& cam);
  void SetupUICameras(std::vector<Ref<host::Camera>> uiCameras, int uiLayers);

  /// None when the name is taken. Throws before `Initialize`, and without a name. Its place counts from the lower left
  /// corner of the screen.
  std::shared_ptr<Joystick> CreateJoystick(const std::string& name, float x = 220, float y = 127);
  const std::map<std::string, std::shared_ptr<Joystick>>& Joysticks() const { return joysticks_; }

  // For the joystick named "Main"; nothing happens while there is none.
  void SetActivated(bool v);
  bool IsJoyStickEnable() const;
  void SetMainJoyStickVisible(bool visible);
  void SetMainJoyStickEnable(bool enabled);

 private:
  std::shared_ptr<Joystick> Main() const;

  std::map<std::string, std::shared_ptr<Joystick>> joysticks_;
  bool isInitialized_ = false;
  Ref<host::Node> gesturesNode_;
  Ref<host::Gestures> gestures_;
};

}  // namespace velmora
