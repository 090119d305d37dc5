#pragma once

#include <cmath>
#include <cstdint>

#include "host/app/time.h"

namespace velmora {

/// Real time as the engine layer sees it, in seconds: the same during a whole frame.
class IRealtime {
 public:
  virtual ~IRealtime() = default;
  virtual float DeltaTime() const = 0;
  virtual float RealTime() const = 0;
  virtual int64_t RealTimeMill() const = 0;
};

class Realtime : public IRealtime {
 public:
  float DeltaTime() const override { return deltaTime_; }
  float RealTime() const override { return realTime_; }
  int64_t RealTimeMill() const override { return std::llrint(realTime_ * 1000); }

  /// Once per frame.
  void Update() {
    deltaTime_ = host::Time().Real() - realTime_;
    realTime_ = host::Time().Real();
  }

 private:
  float realTime_ = 0, deltaTime_ = 0;
};

}  // namespace velmora
