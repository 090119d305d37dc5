/*
 * Counts the exceptions that the log announces once Begin has subscribed to it.
 */
#include "host/device/crash_reports.h"

#include <utility>

#include "host/app/log.h"

namespace velmora::host {

void CrashReports::Begin(std::string appId) {
  appId_ = std::move(appId);
  const auto handler = Bind<&CrashReports::OnLine>(this);
  // Taken off first, so that a second Begin doesn't count each exception twice.
  Log().Written -= handler;
  Log().Written += handler;
}

void CrashReports::OnLine(const std::string&, const std::string&, LogKind kind) {
  if (kind == LogKind::Exception) ++count_;
}

CrashReports& Crashes() {
  static CrashReports reports;
  return reports;
}

}  // namespace velmora::host
