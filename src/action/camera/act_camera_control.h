#pragma once

#include <optional>

#include "action/camera/camera_act.h"
#include "host/app/time.h"

namespace velmora::Engine::Implement {

/// Changes how the camera looks and whom it looks at, may slow the game down for a while, and puts everything back.
class ActCameraControl : public CameraAct {
 public:
  // The act's text. What is 0 stays as it is. Times are seconds of the act.

  bool SelfActive = false;  // only when the player's own hero plays it
  float Radius = 0, Y = 0, HeightOffset = 0;
  float Fov = 0;
  float Angle = 0;  // degrees
  /// Seen from where the entity faces: towards the side that it faces on the screen, or with `OnlyInverse` always back.
  bool AngleIsRelative = false, OnlyInverse = false;
  /// The camera looks at the entity, at its target, or halfway between both.
  bool FocusSelf = false, FocusTarget = false, FocusMiddle = false;
  bool InstantChange = false;
  float MoveTime = 0.5f;

  /// It ends so long after its move; 0: with the act.
  float RevertTime = 0;
  /// In between the game runs at a fifth of its speed. Only with a `RevertTime`.
  float SlowStart = 0, SlowEnd = 0;

  /// At its end everything becomes what it was at the trigger, or when the act began.
  bool RestoreToOriginal = false, StartGetOriValue = false;
  /// How long that takes. An act that is stopped early puts it back at once, unless `StopRestoreToOriginal`.
  float RestoreTime = 0;
  bool StopRestoreToOriginal = false;

  Engine::ActType ActType() const override { return Engine::ActType::CameraControl; }
  void Start() override;
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  /// What the camera looks at.
  struct Focus {
    using Owner = ICamera;
    struct Value {
      Ref<IEntity> who;
      Ref<host::Node> middle;  // between somebody and his target: then this
      float seconds = 0;       // in which it turns there
      bool operator==(const Value& other) const { return who == other.who && middle == other.middle; }
    };
    static Value Get(const ICamera& camera);
    static void Set(ICamera& camera, const Value& value);
  };

  /// False: it can't, since there is no main camera to look through.
  bool ChangeView(CameraControl& control);
  /// In degrees; none without a main camera.
  std::optional<float> WantedAngle() const;
  void Turn(ICamera& camera);

  Before<ECameraBehaviourType, ActCameraControl> mode_;
  ForAWhile<Focus> focus_;
  ForAWhile<Property<host::GameTime, float, &host::GameTime::Scale, &host::GameTime::Scale>> speed_;
  Ref<host::Node> middle_;
};

}  // namespace velmora::Engine::Implement
