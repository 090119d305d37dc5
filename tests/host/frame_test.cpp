#include <gmock/gmock.h>

#include <cstdlib>

#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "support/host_test.h"

// What happens when: the order of a frame, the life of nodes and components, routines and delayed calls.
namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> trace;

std::vector<std::string> TakeTrace() {
  return std::exchange(trace, {});
}

/// Writes down each of its hooks, after its node's name.
class Tracer : public Component {
 public:
  void Created() override { Trace("Created"); }
  void SwitchedOn() override { Trace("SwitchedOn"); }
  void SwitchedOff() override { Trace("SwitchedOff"); }
  void Start() override { Trace("Start"); }
  void Removed() override { Trace("Removed"); }
  void AppPaused(bool paused) override { Trace(paused ? "Paused" : "Resumed"); }
  void AppQuit() override { Trace("Quit"); }

 protected:
  void Trace(const char* hook) { trace.push_back(Name() + " " + hook); }
};

class Updated : public Tracer {
 public:
  void Update() override {
    Trace("Update");
    if (onUpdate) onUpdate();
  }
  void LateUpdate() override { Trace("LateUpdate"); }
  std::function<void()> onUpdate;
};

class FrameTest : public HostTest {
 protected:
  FrameTest() { trace.clear(); }
};

Routine EveryFrame(Tracked* owner) {
  for (const Ref<Tracked> living = owner;;) {
    trace.push_back("routine");
    co_await NextFrame{};
    trace.push_back("routine");
    co_await EndOfFrame{};
    trace.push_back("end of frame");
  }
}

TEST_F(FrameTest, RunsItsPhasesInOrder) {
  AddLevel("cave", [] { Node::Create("bat")->Add<Updated>(); });
  Scenes().Loaded = [](Ref<Level> level, LoadMode) { trace.push_back(level->Name() + " loaded"); };
  const Ref<Node> node = Node::Create("a");
  const Ref<Updated> a = node->Add<Updated>();
  a->onUpdate = [&] { Destroy(node); };
  a->Every(0, 0, [] { trace.push_back("call"); });
  a->Run(EveryFrame(a.Get()));
  OnMain([] { trace.push_back("arrival"); });
  Scenes().Load("cave", LoadMode::Additive);
  EXPECT_THAT(TakeTrace(), ElementsAre("a Created", "a SwitchedOn", "routine"));
  Step();
  EXPECT_THAT(TakeTrace(),
              ElementsAre("arrival", "bat Created", "bat SwitchedOn", "cave loaded", "a Start", "bat Start", "a Update",
                          "bat Update", "bat LateUpdate", "a SwitchedOff", "a Removed"));
}

}  // namespace
}  // namespace velmora::host
