#pragma once

#include <vector>

#include "base/delegate.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

/// The course of the day: every half hour by the device's clock the lighting gets new values from the tables. A table
/// counts when it has an entry for each half hour. On the start-up component's object, which outlives the levels.
class NatureWorld : public host::Component {
 public:
  /// Starts the day. Whatever the scale, the half hours are real ones.
  void Init(float scale);
  /// Drops all tables.
  void ClearParam();
  /// The local time of day in seconds.
  static double getTime();

  static constexpr int TimeInterval = 1800, TimeCnt = 48;  // seconds of a slot; slots of a day

  double mCurTime = 56400;  // the time of day in seconds

  /// A new slot has begun.
  Delegate<void(int slot)> OnTimeReached;
  int LastTimeIdx = 0, CurTimeIdx = 0, NextTimeIdx = 0;
  float Ratio = 0;  // of the slot that has passed

  std::vector<Rgba> mTime2NightColor, mTime2FogColor;
  std::vector<float> mTime2Light, mTime2LightScale, mTime2RoleLight, mTime2FogIntensity;

  // Kept for those who ask.
  float mTimeScale = 300;
  bool NeedModifyNightColor = false, NeedModifyFogColor = false;

  void Start() override;

 private:
  void Update() override;

  bool isInitialized_ = false;
};

}  // namespace velmora
