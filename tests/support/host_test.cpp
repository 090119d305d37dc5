#include "support/host_test.h"

#include <chrono>
#include <filesystem>
#include <utility>

#include "base/clock.h"
#include "host/draw/drawing.h"
#include "host/input/input.h"
#include "host/motion/animation.h"

namespace velmora {

namespace {

host::Setup SetUpIn(const TempFolder& folder) {
  Clock::Main().Hold(DateTime::Of(2024, 5, 1, 4), 8 * 60);
  host::Setup setup;
  for (auto [name, path] : {std::pair("persistent", &setup.persistent), std::pair("packaged", &setup.packaged),
                            std::pair("data", &setup.data), std::pair("temporary", &setup.temporary)}) {
    *path = folder / name;
    std::filesystem::create_directory(*path);
  }
  setup.seed = 1;
  return setup;
}

}  // namespace

HostTest::HostTest() : app(SetUpIn(folder)) {
  host::Animation::recording = true;
  host::Drawing().recording = true;
}

HostTest::~HostTest() = default;

void HostTest::Step(int frames, float seconds) {
  for (int i = 0; i < frames; ++i) app.Step(seconds);
}

bool HostTest::StepUntil(const std::function<bool()>& done, float seconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (!done()) {
    if (std::chrono::steady_clock::now() > end) return false;
    app.Wait(5);
    app.Step(seconds);
  }
  return true;
}

std::vector<std::string> HostTest::TakeLog(host::LogKind kind) {
  return lines_.Take(kind);
}

void HostTest::Tap(Vec2 pixel) {
  Drag(pixel, pixel, 0);
}

void HostTest::Drag(Vec2 from, Vec2 to, int frames) {
  host::Input().Press(from);
  Step();
  for (int i = 1; i <= frames; ++i) {
    host::Input().Move(from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
    Step();
  }
  host::Input().Release();
  Step();
}

HostTest::Lines::Lines() {
  host::Log().Written += Delegate<void(const std::string&, const std::string&, host::LogKind)>::Bind<&Lines::Add>(this);
}

HostTest::Lines::~Lines() {
  for (const std::string& text : Take(host::LogKind::Exception)) ADD_FAILURE() << "Left in the log: " << text;
}

void HostTest::Lines::Add(const std::string& text, const std::string&, host::LogKind kind) {
  all_.emplace_back(kind, text);
}

std::vector<std::string> HostTest::Lines::Take(host::LogKind kind) {
  std::vector<std::string> taken;
  for (const auto& [lineKind, text] : all_) {
    if (lineKind == kind) taken.push_back(text);
  }
  std::erase_if(all_, [kind](const auto& line) { return line.first == kind; });
  return taken;
}

}  // namespace velmora
