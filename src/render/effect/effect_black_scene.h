#pragma once

#include <vector>

#include "base/delegate.h"
#include "host/draw/material.h"
#include "host/tree/node.h"

namespace velmora {

/// Lifts chosen objects out of a darkened scene for a while.
class EffectBlackScene : public host::Component {
 public:
  /// When it goes on already, the objects are added to the others, and the later of both ends counts.
  void SceneBlack(float time, const std::vector<Ref<host::Node>>& ObjArray);
  /// The objects stay lit; the rest of the time begins with `Resume`.
  void Pause();
  void Resume();
  // Its two ends: the objects are lifted out, and forgotten again.
  void Dark();
  void Light();

  float mDarkScale = 0.4f;
  /// It has come to its end.
  Delegate<void()> OnBlackScreenFinished;

  void SwitchedOff() override;
  static void Describe();

 private:
  void Begin(float time);
  Routine DarkFor(float time);

  std::vector<Ref<host::Node>> objects_;  // empty: it isn't going on
  std::vector<Ref<host::Material>> materials_;
  float expectedEndTime_ = 0, pauseRemainingTime_ = 0;
  RoutineId running_ = 0;
};

}  // namespace velmora
