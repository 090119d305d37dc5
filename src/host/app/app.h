#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "host/app/dice.h"
#include "host/app/log.h"
#include "host/app/on_main.h"
#include "host/app/time.h"

namespace velmora::host {

class Component;
class World;

struct Setup {
  int width = 1920, height = 1080;
  std::string persistent = ".", packaged = ".", data = ".", temporary = ".";  // folders
  uint64_t seed = 0;                                                          // of `Random`; 0: another each time
};

/// The running program: time, chance, levels and everything in them. One at a time, on the main thread.
class App {
 public:
  explicit App(const Setup& setup);
  App(const App&) = delete;
  /// Runs the quit hooks if they are still due, removes all nodes and joins all workers.
  ~App();
  static App& Current();

  /// One whole frame; a held clock moves by as much.
  void Step(float seconds);
  /// Frames in real time at `Rate` until `Quit`.
  void Run();
  /// Sleeps until a worker delivers something or the time is up.
  void Wait(int milliseconds);

  /// Raised before everything else in a frame.
  Delegate<void()> FrameBegins;

  int Rate() const { return rate_; }
  /// 0 and below: as fast as it goes.
  void Rate(int framesPerSecond) { rate_ = framesPerSecond; }

  // Each tells every running component, between two frames: at the end of this one when called inside.
  void Pause(bool paused);
  void Focus(bool focused);
  void Quit();

  /// For what is given up while it may be at work, in a call that has led to its end: its memory lasts until the frame
  /// is over.
  static void FreeAfterFrame(std::shared_ptr<const void> thing);

 private:
  friend World& TheWorld();
  friend GameTime& Time();
  friend Dice& Random();
  void BetweenFrames(std::function<void()> call);
  static void TellAll(const std::function<void(Component&)>& tell);

  GameTime time_;
  Dice dice_;
  std::unique_ptr<World> world_;
  std::vector<std::function<void()>> betweenFrames_;
  std::vector<std::shared_ptr<const void>> givenUp_;
  int rate_ = 30;
  bool inFrame_ = false, paused_ = false, focused_ = true, quit_ = false;
};

}  // namespace velmora::host
