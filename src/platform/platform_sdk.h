#pragma once

#include <string>

#include "base/tracked.h"

namespace velmora {

/// The one place through which the client talks to the publisher's SDK.
class PlatformSDK : public Tracked {
 public:
  static PlatformSDK& Instance() {
    static PlatformSDK sdk;
    return sdk;
  }

  void Init() {}
  /// Tells the publisher of a step.
  void TWReportEvent(const std::string& /*event*/) {}
  void GetDeviceInfo() {}
  /// Dims the screen while nobody plays.
  void SetSystemBrightness(bool low) { dimmed_ = low; }
  bool Dimmed() const { return dimmed_; }

  /// The account id at the publisher; empty before the login.
  const std::string& Uid() const { return uid_; }
  void Uid(std::string id) { uid_ = std::move(id); }

 private:
  bool dimmed_ = false;
  std::string uid_;
};

}  // namespace velmora
