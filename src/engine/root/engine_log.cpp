#include "engine/root/engine_log.h"

#include <cxxabi.h>

#include <cstdlib>
#include <fstream>
#include <map>
#include <memory>

#include "base/clock.h"
#include "host/app/log.h"
#include "host/device/device.h"

namespace velmora {

namespace {

std::ofstream writer;

bool InEditor() {
  return host::Device().system == host::System::WindowsEditor;
}

std::string TypeName(const std::exception& error) {
  int status = 0;
  const std::unique_ptr<char, decltype(&std::free)> name(
      abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, &status), &std::free);
  return name ? name.get() : typeid(error).name();
}

}  // namespace

void Log::LogError(const std::string& text) {
  Write("error", text);
}

void Log::LogException(const std::exception& error) {
  Write("exception", "type: " + TypeName(error) + "\nmsg: " + error.what() + "\nstack:\n" + host::StackText());
}

void Log::LogMsg(const std::string& text) {
  Write("normal", text);
}

void Log::LogWarning(const std::string& text) {
  Write("warning", text);
}

void Log::Write(const char* level, const std::string& text) const {
  if (!InEditor() && !OnLogMsg) return;
  const std::string time = Clock::Main().Local().Text("yyyy-M-d H:m:s");
  const std::string line = time + "\n" + level + ":\n" + name_ + ": " + text;
  if (InEditor()) {
    host::LogInfo(line);
    Logger::LogMsg(line);
  }
  OnLogMsg(line);
}

void Logger::Start(bool logToFile) {
  if (!logToFile || host::Device().Phone()) return;
  writer.open(Clock::Main().Local().Text("Vintor-yyyy-M-d-H-m-s.log"), std::ios::trunc);
}

Log& Logger::GetFile(const std::string& name) {
  static std::map<std::string, Log> logs;
  return logs.try_emplace(name, name).first->second;
}

Log& Logger::GetFile(LogFile file) {
  static constexpr const char* names[] = {"Gui", "Res", "Global"};
  return GetFile(names[static_cast<int>(file)]);
}

void Logger::LogMsg(const std::string& text) {
  if (writer.is_open()) writer << text << std::flush;
}

void Logger::Shutdown() {
  if (!writer.is_open()) return;
  writer << "end log ---------------------------\n";
  writer.close();
}

}  // namespace velmora
