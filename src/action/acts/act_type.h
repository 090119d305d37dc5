#pragma once

#include <cstdint>
#include <string_view>
#include <typeindex>

#include "base/tracked.h"

namespace velmora::Engine {

/// The kinds of act components. Whoever plays an act may leave out a set of them.
enum class ActType : uint64_t {
  None = 0,
  SceneEffect = 1 << 0,
  ActorEffect = 1 << 1,
  ActorSound = 1 << 2,
  AnimationQueue = 1 << 3,
  ChangeShader = 1 << 4,
  CameraShake = 1 << 5,
  CameraCurve = 1 << 6,
  Event = 1 << 7,
  AttachVisible = 1 << 8,
  ParaCurve = 1 << 9,
  ActorVisible = 1 << 10,
  EffectToTarget = 1 << 11,
  EffectToPos = 1 << 12,
  EffectRandomToTarget = 1 << 13,
  TurnToTarget = 1 << 14,
  ActivePosSceneEffect = 1 << 15,
  AttachTarget = 1 << 16,
  MoveTargetToPos = 1 << 17,
  ActorShake = 1 << 18,
  DetachBinding = 1 << 19,
  CameraControl = 1 << 20,
  ChangeWeather = 1 << 21,
  TurnDegree = 1 << 22,
  ActorAttachment = 1 << 23,
  LinkEffect = 1 << 24,
  HideScene = 1 << 25,
  SceneDark = 1 << 26,
  CameraAttach = 1 << 27,
  MotionShadow = 1 << 28,
  CameraPath = 1 << 29,
  ActorScale = 1 << 30,
  ActorRelativeEffect = uint64_t{1} << 31,
};

constexpr ActType operator|(ActType a, ActType b) {
  return static_cast<ActType>(static_cast<uint64_t>(a) | static_cast<uint64_t>(b));
}
constexpr ActType operator&(ActType a, ActType b) {
  return static_cast<ActType>(static_cast<uint64_t>(a) & static_cast<uint64_t>(b));
}

/// The kind that a class of act components is filed under, as a note on its description. What counts when an act is
/// played is the component's own `ActType`.
class ActTypeNameAttribute {
 public:
  explicit ActTypeNameAttribute(ActType type) : actType_(type) {}
  ActType ActTypeName() const { return actType_; }

  // `None` for a class without the note.
  static ActType GetTypeFlag(const Tracked& object);
  static ActType getTypeFlagByType(std::type_index type);

 private:
  ActType actType_;
};

}  // namespace velmora::Engine
