#include "host/app/log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <memory>
#include <thread>
#include <typeinfo>

#include "host/app/on_main.h"

namespace velmora::host {

namespace {

const std::thread::id mainThread = std::this_thread::get_id();
std::atomic<bool> isOn = true;
bool raising = false;  // main thread only

std::string Readable(const char* symbol) {
  const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr),
                                                         &std::free);
  return name ? name.get() : symbol;
}

void Print(const std::string& text, const std::string& stack) {
  std::fprintf(stderr, stack.empty() ? "%s\n" : "%s\n%s\n", text.c_str(), stack.c_str());
}

void Raise(const std::string& text, const std::string& stack, LogKind kind) {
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

}  // namespace

LogBook& Log() {
  static LogBook book;
  return book;
}

void LogBook::Write(LogKind kind, std::string text, std::string stack) {
  if (!isOn) return;
  Print(text, stack);
  if (std::this_thread::get_id() == mainThread) return Raise(text, stack, kind);
  OnMain([kind, text = std::move(text), stack = std::move(stack)] { Raise(text, stack, kind); });
}

bool LogBook::On() const {
  return isOn;
}

void LogBook::On(bool on) {
  isOn = on;
}

std::string StackText() {
  void* calls[64];
  const int count = backtrace(calls, static_cast<int>(std::size(calls)));
  std::string text;
  for (int i = 1; i < count; ++i) {  // without this function
    Dl_info info;
    if (!dladdr(calls[i], &info) || !info.dli_sname) continue;
    if (!text.empty()) text += '\n';
    text += Readable(info.dli_sname);
  }
  return text;
}

void LogCaught() noexcept {
  try {
    throw;
  } catch (const std::exception& error) {
    const std::string type = Readable(typeid(error).name());
    const size_t scope = type.rfind("::");
    Log().Write(LogKind::Exception, (scope == std::string::npos ? type : type.substr(scope + 2)) + ": " + error.what());
  } catch (...) {
    Log().Write(LogKind::Exception, "Something that is no exception was thrown");
  }
}

}  // namespace velmora::host
