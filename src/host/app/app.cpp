/*
 * Runs the program as a series of frames on the main thread. The constructor sets up folders,
 * preferences, screen and world; Step then goes through the phases in order and afterwards handles
 * what was put off until the frame's end. Pause, Focus and Quit are put off in this way when
 * called within a frame, and otherwise act at once. Time, Random and TheWorld reach their state
 * through App::Current, so they need a living App.
 */
#include "host/app/app.h"

#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <thread>
#include <utility>

#include "base/clock.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/draw/drawing.h"
#include "host/input/input.h"
#include "host/threads.h"
#include "host/tree/world.h"
#include "host/types.h"
#include "host/ui/stage.h"

namespace velmora::host {

namespace {

App* current = nullptr;

void Arrive() {
  for (const std::function<void()>& call : TakeArrivals()) Safely(call);
}

// One frame, in order. A room of the host that has a share in it has a line here.
void (*const phases[])() = {
    [] { App::Current().FrameBegins(); },
    [] { Drawing().records.clear(); },
    Arrive,
    [] { Input().Advance(); },
    TouchCanvases,
    [] { TheWorld().levels.GoLive(); },
    [] { TheWorld().Start(); },
    [] { TheWorld().Update(); },
    [] { TheWorld().calls.Run(); },
    [] { TheWorld().routines.Run(); },
    [] { TheWorld().Animate(); },
    [] { TheWorld().LateUpdate(); },
    UpdateCanvases,
    DrawCameras,
    [] { TheWorld().routines.RunEndOfFrame(); },
    [] { TheWorld().Remove(); },
};

uint64_t Seed(uint64_t wanted) {
  return wanted != 0 ? wanted : static_cast<uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count());
}

}  // namespace

App::App(const Setup& setup) : dice_(Seed(setup.seed)), world_(std::make_unique<World>()) {
  if (std::exchange(current, this)) throw std::logic_error("An App is running already");
  DescribeTypes();
  const auto whole = [](const std::string& folder) { return std::filesystem::absolute(folder).string(); };
  Places({whole(setup.persistent), whole(setup.packaged), whole(setup.data), whole(setup.temporary)});
  Prefs().Open(setup.persistent + "/preferences.json");
  Screen().Resolution(setup.width, setup.height, true);
}

// The order matters: components hear of the end while the world still stands, the workers stop
// before the waiting log lines are raised so that their last ones are included, and current is
// cleared last because destructors in the world may still ask for the App.
App::~App() {
  Quit();
  world_->RemoveAll();
  std::exchange(givenUp_, {});
  for (Workers* workers : {&Workers::Shared(), &Workers::Background(), &Workers::Downloads()}) workers->Stop();
  RaiseWaitingLines();
  TakeArrivals();
  world_.reset();
  current = nullptr;
}

App& App::Current() {
  if (!current) throw std::logic_error("No App is running");
  return *current;
}

void App::Step(float seconds) {
  if (Clock::Main().Held()) Clock::Main().Advance(seconds);
  time_.Begin(seconds);
  inFrame_ = true;
  for (void (*phase)() : phases) Safely(phase);
  // Swapped out before it is freed: a destructor that gives up something else then adds to a fresh
  // list, not to the one being destroyed.
  std::exchange(givenUp_, {});
  inFrame_ = false;
  // As inFrame_ is false by now, a call that asks for another one gets it run at once instead of
  // adding to the list.
  for (const std::function<void()>& call : std::exchange(betweenFrames_, {})) call();
}

void App::Run() {
  using Steady = std::chrono::steady_clock;
  Steady::time_point last = Steady::now();
  while (!quit_) {
    // At a rate of 30 this waits until 33333 microseconds after the last frame began. The time of
    // waking becomes the new start, so a late frame shifts the later ones and is not caught up.
    if (rate_ > 0) std::this_thread::sleep_until(last + std::chrono::microseconds(1'000'000 / rate_));
    const Steady::time_point now = Steady::now();
    Step(std::chrono::duration<float>(now - std::exchange(last, now)).count());
  }
}

void App::Wait(int milliseconds) {
  WaitForArrivals(milliseconds);
}

void App::Pause(bool paused) {
  BetweenFrames([this, paused] {
    if (std::exchange(paused_, paused) == paused) return;
    if (paused) Input().ReleaseAll();
    TellAll([paused](Component& component) { component.AppPaused(paused); });
    if (paused) Safely([] { Prefs().Save(); });
  });
}

void App::Focus(bool focused) {
  BetweenFrames([this, focused] {
    if (std::exchange(focused_, focused) == focused) return;
    TellAll([focused](Component& component) { component.AppFocused(focused); });
  });
}

void App::Quit() {
  BetweenFrames([this] {
    if (std::exchange(quit_, true)) return;
    TellAll([](Component& component) { component.AppQuit(); });
    Safely([] { Prefs().Save(); });
  });
}

void App::FreeAfterFrame(std::shared_ptr<const void> thing) {
  if (current) current->givenUp_.push_back(std::move(thing));
}

void App::BetweenFrames(std::function<void()> call) {
  if (inFrame_) {
    betweenFrames_.push_back(std::move(call));
  } else {
    call();
  }
}

void App::TellAll(const std::function<void(Component&)>& tell) {
  for (const Ref<Component>& component : FindAll<Component>()) {
    // The hook of an earlier component may have removed or stopped this one, hence the test right
    // before the call.
    if (component && component->Running()) Safely([&] { tell(*component); });
  }
}

GameTime& Time() {
  return App::Current().time_;
}

Dice& Random() {
  return App::Current().dice_;
}

World& TheWorld() {
  return *App::Current().world_;
}

}  // namespace velmora::host
