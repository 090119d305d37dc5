#pragma once

#include <algorithm>

#include "base/delegate.h"
#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

/// Moves its entity in a straight line for a fixed time, and ends.
class EntityMoveToDirect : public EntityComponent {
 public:
  void KeepFace(bool value) { keepFace_ = value; }
  void StartPos(Vec3 value) { startPos_ = value; }
  void EndPos(Vec3 value) { endPos_ = value; }
  /// Without any time it is there in the first frame.
  void MaxTime(float seconds) { duration_ = std::max(0.f, seconds); }
  /// Called once at the end, also when it is stopped on its way; not when start and end are the same.
  void ReachTargetAction(Delegate<void()> value) { onReached_ = std::move(value); }

  void Pause() { Enable(false); }
  /// With the actor's move animation.
  void Restart();
  void StopMove() { LifeOver(true); }

  void Update() override;
  /// The entity stands upright again.
  void OnDestroy() override;

 private:
  float duration_ = 0, elapsedTime_ = 0;
  Vec3 startPos_, endPos_;
  Delegate<void()> onReached_;
  bool keepFace_ = false;
};

}  // namespace velmora
