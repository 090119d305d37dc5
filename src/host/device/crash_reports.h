#pragma once

#include <string>

#include "base/tracked.h"

namespace velmora::host {

enum class LogKind;

/// The client of a crash-report service: once begun, it reports every exception that reaches the log. Nobody is there
/// to take the reports, so it only counts them. Main thread only.
class CrashReports : public Tracked {
 public:
  /// `appId`: of the product at the service.
  void Begin(std::string appId);
  const std::string& AppId() const { return appId_; }
  int Count() const { return count_; }

 private:
  void OnLine(const std::string& text, const std::string& stack, LogKind kind);

  std::string appId_;
  int count_ = 0;
};
CrashReports& Crashes();

}  // namespace velmora::host
