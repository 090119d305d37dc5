#include "core/game_client_log.h"

#include <nlohmann/json.hpp>

#include "base/clock.h"
#include "host/device/files.h"

namespace velmora {

namespace {

constexpr const char* kindNames[] = {"Error", "Assert", "Warning", "Log", "Exception"};

float Now() {
  return static_cast<float>(Clock::Main().Seconds());
}

}  // namespace

GameClientLog& GameClientLog::Instance() {
  static GameClientLog instance;
  return instance;
}

GameClientLog::GameClientLog() : logFileName_(host::Places().persistent + "/error.log") {}

void GameClientLog::Init() {
  const auto callback = Bind<&GameClientLog::logCallback>(this);
  host::Log().Written -= callback;
  host::Log().Written += callback;
  Enable = false;
  MaxLog = 50;
  UploadIntervalSec = 3600;
  for (const host::LogKind kind : {host::LogKind::Error, host::LogKind::Exception}) LogTypeMask |= 1 << int(kind);
}

void GameClientLog::Start() {
  if (Enable) return;
  Enable = true;
  lastUploadTime_ = Now();
}

void GameClientLog::logCallback(const std::string& log, const std::string& stackTrace, host::LogKind type) {
  if (!isUploading_) {
    for (const LogInfo& held : std::exchange(waiting_, {})) logToFile(held.type, held.content, held.stackTrace);
  }
  if (Now() - lastUploadTime_ > static_cast<float>(UploadIntervalSec)) lastUploadTime_ = Now();
  if (!(LogTypeMask & 1 << int(type))) return;

  ++logCount_;
  if (isUploading_) {
    waiting_.push_back({kindNames[int(type)], log, stackTrace});
  } else {
    logToFile(kindNames[int(type)], log, stackTrace);
    CheckAndUpload(false);
  }
}

void GameClientLog::logToFile(std::string_view prefix, std::string_view content, std::string_view callstack) {
  std::string line = host::FileSize(logFileName_) > 0 ? "" : "\xEF\xBB\xBF";
  line += Clock::Main().Local().Text("yyyy/M/d H:mm:ss");
  line.append(" [").append(prefix).append("]").append(content).append("\n").append(callstack).append("\n");
  host::AppendFile(logFileName_, line);
}

void GameClientLog::emptyLogFile() {
  host::WriteFile(logFileName_, {});
}

void GameClientLog::onLoginResult(const Json& params) {
  if (json::Whole(params.at("result"), INT32_MIN, INT32_MAX) == 1) CheckAndUpload(false);
}

}  // namespace velmora
