/*
 * Prints log lines and passes them to the subscribers of Written on the main thread. A line from
 * another thread is printed at once but waits in a locked queue until a call handed to OnMain
 * raises it. The rest serves what is written: a limit for repeated lines, the text of the call
 * stack and the report of a caught exception.
 */
#include "host/app/log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include <typeinfo>

#include "base/clock.h"
#include "host/app/on_main.h"

namespace velmora::host {

namespace {

// Set while globals are initialised, so this code has to be loaded by the main thread.
const std::thread::id mainThread = std::this_thread::get_id();
std::atomic<bool> isOn = true;
bool raising = false;  // main thread only

struct Line {
  LogKind kind;
  std::string text, stack;
};
std::mutex waitingLock;
std::deque<Line> waiting;  // of other threads

std::string Readable(const char* symbol) {
  const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr),
                                                         &std::free);
  return name ? name.get() : symbol;
}

void Print(const std::string& text, const std::string& stack) {
  std::fprintf(stderr, stack.empty() ? "%s\n" : "%s\n%s\n", text.c_str(), stack.c_str());
}

void Raise(const std::string& text, const std::string& stack, LogKind kind) {
  // A subscriber that logs comes back here; without the flag it could call itself without end.
  if (raising) return;
  raising = true;
  try {
    Log().Written(text, stack, kind);
  } catch (const std::exception& error) {
    Print(std::string("A log subscriber failed: ") + error.what(), {});
  } catch (...) {
    Print("A log subscriber failed", {});
  }
  raising = false;
}

/// False when nothing waits.
bool RaiseWaitingLine() {
  std::unique_lock lock(waitingLock);
  if (waiting.empty()) return false;
  const Line line = std::move(waiting.front());
  waiting.pop_front();
  // The lock is let go before the subscribers run, or threads that write meanwhile would have to
  // wait for them.
  lock.unlock();
  Raise(line.text, line.stack, line.kind);
  return true;
}

}  // namespace

LogBook& Log() {
  static LogBook book;
  return book;
}

void LogBook::Write(LogKind kind, std::string text, std::string stack) {
  if (!isOn) return;
  Print(text, stack);
  if (std::this_thread::get_id() == mainThread) return Raise(text, stack, kind);
  {
    std::lock_guard lock(waitingLock);
    waiting.push_back({kind, std::move(text), std::move(stack)});
  }
  OnMain([] { RaiseWaitingLine(); });
}

void RaiseWaitingLines() {
  while (RaiseWaitingLine()) {
  }
}

// A window starts with the first call after the old one ran out: begun at second 5, it lasts until
// 65. The 100th call in it still returns true after announcing the silence, the 101st returns
// false.
bool LogQuota::Take() {
  if (const double now = Clock::Main().Seconds(); now >= renewal_) {
    left_ = 100;
    renewal_ = now + 60;
  }
  if (left_ == 0) return false;
  if (--left_ == 0) LogError("So much fails that the log is silent about more of it for up to a minute");
  return true;
}

void LogBook::On(bool on) {
  isOn = on;
}

std::string StackText() {
  void* calls[64];
  const int count = backtrace(calls, static_cast<int>(std::size(calls)));
  std::string text;
  for (int i = 1; i < count; ++i) {                             // without this function
    // When a call is the last instruction of a function, its return address may already belong to
    // the next one; one byte less falls within the call itself.
    const char* const call = static_cast<char*>(calls[i]) - 1;  // what is noted is where it returns to
    Dl_info info;
    if (!dladdr(call, &info) || !info.dli_fname) continue;
    char place[32];
    std::snprintf(place, sizeof place, "+0x%zx)", static_cast<size_t>(call - static_cast<char*>(info.dli_fbase)));
    if (!text.empty()) text += '\n';
    if (info.dli_sname) text += Readable(info.dli_sname) + ' ';
    text += '(' + std::string(info.dli_fname) + place;
  }
  return text;
}

void LogCaught() noexcept {
  try {
    throw;
  } catch (const std::exception& error) {
    const std::string type = Readable(typeid(error).name());
    // Only the last part of the name is kept: "std::runtime_error" is logged as "runtime_error".
    const size_t scope = type.rfind("::");
    Log().Write(LogKind::Exception, (scope == std::string::npos ? type : type.substr(scope + 2)) + ": " + error.what());
  } catch (...) {
    Log().Write(LogKind::Exception, "Something that is no exception was thrown");
  }
}

}  // namespace velmora::host
