#pragma once

#include <exception>
#include <string>

#include "base/delegate.h"

namespace velmora {

/// The engine layer's named logs.
class ILog {
 public:
  virtual ~ILog() = default;
  virtual void LogError(const std::string& text) = 0;
  virtual void LogException(const std::exception& error) = 0;
  virtual void LogMsg(const std::string& text) = 0;
  virtual void LogWarning(const std::string& text) = 0;
  virtual void Name(std::string value) = 0;
};

/// Gives every entry its time, level and name and hands it to `OnLogMsg`; in the editor also to the engine's log.
class Log : public ILog, public Tracked {
 public:
  Log() = default;
  explicit Log(std::string name) : name_(std::move(name)) {}

  void LogError(const std::string& text) override;
  void LogException(const std::exception& error) override;
  void LogMsg(const std::string& text) override;
  void LogWarning(const std::string& text) override;
  void Name(std::string value) override { name_ = std::move(value); }

  static inline Delegate<void(const std::string& line)> OnLogMsg;

 private:
  void Write(const char* level, const std::string& text) const;

  std::string name_;
};

/// The names of the standard logs.
enum class LogFile { Gui = 0, Res = 1, Global = 2 };

/// Hands out the logs, one for each name. Main thread only.
class Logger {
 public:
  /// With a log file only on Windows; elsewhere the flag has no effect.
  static void Start(bool logToFile);
  static Log& GetFile(const std::string& name);
  static Log& GetFile(LogFile file);
  /// Writes the text unchanged into the log file when there is one.
  static void LogMsg(const std::string& text);
  static void Shutdown();
};

}  // namespace velmora
