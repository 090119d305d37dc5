#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "host/app/app.h"
#include "host/math.h"
#include "support/temp_folder.h"

namespace velmora {

/// A test inside a running App whose clock it holds: 2024-05-01 12:00 at +08:00, on an Android phone of 1920 x 1080
/// with empty folders. Exceptions that the log still holds at the end fail the test.
class HostTest : public testing::Test {
 protected:
  HostTest();
  ~HostTest() override;

  /// The default is a binary fraction: sums stay exact.
  void Step(int frames = 1, float seconds = 1 / 32.f);
  /// For work of real threads: steps until it is done; false after 10 s of real time.
  bool StepUntil(const std::function<bool()>& done, float seconds = 1 / 32.f);

  /// The lines of that kind since the last call.
  std::vector<std::string> TakeLog(host::LogKind kind);

  /// Each takes the frames that a finger needs.
  void Tap(Vec2 pixel);
  void Drag(Vec2 from, Vec2 to, int frames = 4);

 private:
  // Outlives the App, so that it hears of its end.
  class Lines : public Tracked {
   public:
    Lines();
    ~Lines() override;
    void Add(const std::string& text, const std::string& stack, host::LogKind kind);
    std::vector<std::string> Take(host::LogKind kind);

   private:
    std::vector<std::pair<host::LogKind, std::string>> all_;
  };

  Lines lines_;

 protected:
  TempFolder folder;
  host::App app;
};

}  // namespace velmora
