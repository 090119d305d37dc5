#pragma once

#include <string>

namespace velmora {

/// One transfer of a file from the resource server. The download queue asks it every frame on the main thread.
class IDownLoader {
 public:
  virtual ~IDownLoader() = default;

  /// 0 to 1.
  virtual float Progress() const = 0;
  virtual bool IsDone() const = 0;
  virtual bool error() const = 0;
  virtual std::string errorMsg() const = 0;
  virtual void SetLimitSpeed(double kilobytesPerSecond) = 0;
  virtual void SendWebRequest() = 0;
  /// Ends the transfer, whatever it is doing.
  virtual void Dispose() = 0;
  /// Settles `error` and `errorMsg` once it is done.
  virtual void CheckResult() = 0;
};

}  // namespace velmora
