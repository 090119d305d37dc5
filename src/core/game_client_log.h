#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/type.h"
#include "host/app/log.h"

namespace velmora {

/// A plain second log beside the day log of `D`: from `Init` on it appends the chosen kinds of engine messages to
/// "error.log". The client doesn't start it, and its upload does nothing. Main thread only.
class GameClientLog : public Tracked {
 public:
  struct LogInfo {
    std::string type, content, stackTrace;
  };
  static GameClientLog& Instance();

  void Init();
  void Start();
  void logCallback(const std::string& log, const std::string& stackTrace, host::LogKind type);
  void logToFile(std::string_view prefix, std::string_view content, std::string_view callstack);
  void emptyLogFile();

  // The upload: a place for a service that takes the file.
  void CheckAndUpload(bool) {}
  void uploadLogFile() {}
  /// `params` holds the "result" of a login, 1 for a good one.
  void onLoginResult(const Json& params);

  bool Enable = false;
  int MaxLog = 0;
  int UploadIntervalSec = 0;
  int LogTypeMask = 0;  // bit n stands for kind n

 private:
  GameClientLog();

  std::string logFileName_;
  int logCount_ = 0;
  float lastUploadTime_ = 0;
  bool isUploading_ = false;
  std::vector<LogInfo> waiting_;  // held back while an upload reads the file
};

}  // namespace velmora
