#include <gmock/gmock.h>

#include <utility>

#include "base/clock.h"
#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "support/host_test.h"

// What happens when: the order of a frame, the life of nodes and components, and what is left for later.
namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> happened;

void Trace(std::string line) {
  happened.push_back(std::move(line));
}
std::vector<std::string> TakeTrace() {
  return std::exchange(happened, {});
}

/// Writes down its hooks after its node's name, and does in each what `on` says.
class Tracer : public Component {
 public:
  void Created() override { Tell("Created"); }
  void SwitchedOn() override { Tell("SwitchedOn"); }
  void SwitchedOff() override { Tell("SwitchedOff"); }
  void Start() override { Tell("Start"); }
  void Removed() override { Tell("Removed"); }
  void ParentChanged(bool before) override {
    if (before && on.contains(Name() + " moves")) Tell("moves");
  }
  void AppPaused(bool paused) override { Tell(paused ? "Paused" : "Resumed"); }
  void AppFocused(bool focused) override { Tell(focused ? "Focused" : "Unfocused"); }
  void AppQuit() override { Tell("Quit"); }

  static inline std::map<std::string, std::function<void(Tracer&)>> on;

 protected:
  void Tell(const std::string& hook) {
    Trace(Name() + " " + hook);
    const auto action = on.find(Name() + " " + hook);
    if (action != on.end()) action->second(*this);
  }
};

class Updater : public Tracer {
 public:
  void Update() override { Tell("Update"); }
  void LateUpdate() override { Tell("LateUpdate"); }
};

class FrameTest : public HostTest {
 protected:
  FrameTest() {
    happened.clear();
    Tracer::on.clear();
  }
  ~FrameTest() override { Tracer::on.clear(); }
};

Routine TraceWaits() {
  co_await NextFrame{};
  Trace("routine");
  co_await EndOfFrame{};
  Trace("end of frame");
}

TEST_F(FrameTest, RunsItsPhasesInOrder) {
  AddLevel("cave", [] { Node::Create("bat")->Add<Updater>(); });
  Scenes().Loaded = [](const Ref<Level>& level, LoadMode) { Trace(level->Name() + " loaded"); };
  const Ref<Node> node = Node::Create("a");
  const Ref<Updater> a = node->Add<Updater>();
  a->After(0, [] { Trace("call"); });
  a->Run(TraceWaits());
  OnMain([] { Trace("arrival"); });
  Scenes().Load("cave", LoadMode::Additive);
  Tracer::on["a LateUpdate"] = [](Tracer& self) { Destroy(&self.Self()); };
  EXPECT_THAT(TakeTrace(), ElementsAre("a Created", "a SwitchedOn"));

  Tracer::on["bat LateUpdate"] = [](Tracer& self) { self.Run(TraceWaits()); };
  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("arrival", "bat Created", "bat SwitchedOn", "cave loaded", "a Start",
                                       "bat Start", "a Update", "bat Update", "call", "routine", "a LateUpdate",
                                       "bat LateUpdate", "a SwitchedOff", "a Removed"));
  Tracer::on.clear();
  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("bat Update", "routine", "bat LateUpdate", "end of frame"));
}

TEST_F(FrameTest, HooksFollowWhatANodeGoesThrough) {
  const Ref<Node> parent = Node::Create("parent");
  const Ref<Node> node = Node::Create("a", parent);
  parent->Active(false);
  const Ref<Tracer> a = node->Add<Tracer>();
  struct Case {
    std::function<void()> change;
    std::vector<std::string> hooks;
  };
  const std::vector<Case> life = {
      {[&] { Step(); }, {}},
      {[&] { a->Enabled(false), parent->Active(true); }, {"a Created"}},
      {[&] { a->Enabled(true); }, {"a SwitchedOn"}},
      {[&] { a->Enabled(true), node->Active(true); }, {}},
      {[&] { node->Active(false); }, {"a SwitchedOff"}},
      {[&] { Step(); }, {}},  // `Start` waits for a frame that finds it on
      {[&] { parent->Active(false), node->Active(true), parent->Active(true); }, {"a SwitchedOn"}},
      {[&] { Step(2); }, {"a Start"}},
      {[&] { a->Enabled(false), a->Enabled(true), Step(); }, {"a SwitchedOff", "a SwitchedOn"}},
      {[&] { node->Parent(Node::Template("template")); }, {"a SwitchedOff"}},
      {[&] { node->Parent(parent); }, {"a SwitchedOn"}},
      {[&] { Destroy(parent); }, {}},
      {[&] { Step(2); }, {"a SwitchedOff", "a Removed"}},
  };
  for (size_t i = 0; i < life.size(); ++i) {
    life[i].change();
    EXPECT_EQ(TakeTrace(), life[i].hooks) << "change " << i;
  }

  const Ref<Node> never = Node::Create("never");
  never->Active(false);
  never->Add<Tracer>();
  DestroyNow(never);
  EXPECT_THAT(TakeTrace(), IsEmpty());  // nothing for what was never created
}

TEST_F(FrameTest, HooksMaySwitchDestroyAndMakeWhateverTheyLike) {
  Tracer::on["shy Created"] = [](Tracer& self) { self.Enabled(false); };
  Tracer::on["blinking Created"] = [](Tracer& self) { self.Enabled(false), self.Enabled(true); };
  Tracer::on["brief SwitchedOn"] = [](Tracer& self) { DestroyNow(&self.Self()); };
  for (const char* name : {"shy", "blinking", "brief"}) Node::Create(name)->Add<Tracer>();
  EXPECT_THAT(TakeTrace(), ElementsAre("shy Created", "blinking Created", "blinking SwitchedOn", "brief Created",
                                       "brief SwitchedOn", "brief SwitchedOff", "brief Removed"));
  DestroyNow(FindNode("blinking"));
  TakeTrace();

  // A component made by a `Start` starts in the same frame, one made by an `Update` in the next.
  Tracer::on["mother Start"] = [](Tracer&) { Node::Create("daughter")->Add<Updater>(); };
  Tracer::on["daughter Update"] = [](Tracer& self) { Node::Create("son")->Add<Updater>(), DestroyNow(&self); };
  Tracer::on["son Removed"] = [](Tracer&) { Destroy(FindNode("mother")); };
  Node::Create("mother")->Add<Tracer>();
  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("mother Created", "mother SwitchedOn", "mother Start", "daughter Created",
                                       "daughter SwitchedOn", "daughter Start", "daughter Update", "son Created",
                                       "son SwitchedOn", "daughter SwitchedOff", "daughter Removed"));
  Tracer::on["son Update"] = [](Tracer& self) { Destroy(&self.Self()); };
  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("son Start", "son Update", "son SwitchedOff", "son Removed",
                                       "mother SwitchedOff", "mother Removed"));
}

TEST_F(FrameTest, WhoHearsOfAMoveMayPreventIt) {
  const Ref<Node> goal = Node::Create("goal"), dying = Node::Create("dying"), loop = Node::Create("loop");
  dying->Add<Tracer>();
  loop->Add<Tracer>();
  Tracer::on["dying moves"] = [](Tracer& self) { DestroyNow(&self.Self()); };
  Tracer::on["loop moves"] = [&](Tracer& self) { goal->Parent(&self.Self()); };
  Node& gone = *dying;
  dying->Parent(goal);
  loop->Parent(goal);
  EXPECT_FALSE(dying);
  EXPECT_THAT(goal->Children(), IsEmpty());
  EXPECT_EQ(goal->Parent(), loop);
  EXPECT_FALSE(loop->Parent());
  gone.Last();  // its memory is there until the end of the frame
  Step();
  EXPECT_EQ(ActiveRoots(), std::vector{loop});
}

TEST_F(FrameTest, UpdatesGoByOrderOfStart) {
  const Ref<Node> late = Node::Create("late");
  late->Active(false);
  late->Add<Updater>();
  const Ref<Node> first = Node::Create("first");
  first->Add<Updater>();
  Step();
  late->Active(true);
  Step();
  first->Active(false);
  Step();
  first->Active(true);
  TakeTrace();
  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("first Update", "late Update", "first LateUpdate", "late LateUpdate"));
}

TEST_F(FrameTest, DestroyedThingsReadAsNoneAtOnceAndLeaveWithTheFrame) {
  const Ref<Node> parent = Node::Create("parent");
  const Ref<Node> a = Node::Create("a", parent), b = Node::Create("b", parent);
  const Ref<Updater> component = a->Add<Updater>();
  Step();
  TakeTrace();
  bool called = false;
  component->After(0, [&] { called = true; });

  Destroy(a);
  EXPECT_FALSE(a || component);
  EXPECT_EQ(component, nullptr);
  EXPECT_THROW(component->Enabled(false), Missing);
  EXPECT_EQ(parent->ChildCount(), 2u);  // whoever destroys by index skips nobody
  EXPECT_EQ(parent->Child(0), nullptr);
  EXPECT_EQ(parent->Child(1), b);
  EXPECT_THAT(parent->Children(), ElementsAre(b));
  EXPECT_FALSE(parent->Find("a") || parent->GetBelow<Updater>() || FindOne<Updater>() || FindNode("a"));
  Destroy(a);

  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("a SwitchedOff", "a Removed"));
  EXPECT_EQ(parent->ChildCount(), 1u);
  EXPECT_FALSE(called);
  DestroyNow(b);
  EXPECT_EQ(parent->ChildCount(), 0u);
}

TEST_F(FrameTest, WhatHooksThrowGoesToTheLogAndNoFurther) {
  for (const char* hook : {"Created", "SwitchedOn", "Start", "Update", "LateUpdate", "SwitchedOff", "Removed"}) {
    Tracer::on[std::string("a ") + hook] = [hook](Tracer&) { throw std::runtime_error(hook); };
  }
  Node::Create("a")->Add<Updater>();
  FindNode("a")->Get<Updater>()->After(0, [] { throw 1; });
  Step();
  DestroyNow(FindNode("a"));
  EXPECT_THAT(TakeLog(LogKind::Exception),
              ElementsAre("runtime_error: Created", "runtime_error: SwitchedOn", "runtime_error: Start",
                          "runtime_error: Update", "Something that is no exception was thrown",
                          "runtime_error: LateUpdate", "runtime_error: SwitchedOff", "runtime_error: Removed"));
}

TEST_F(FrameTest, TellsRunningComponentsOfPauseFocusAndQuitBetweenFrames) {
  const Ref<Tracer> a = Node::Create("a")->Add<Tracer>();
  Node::Create("off")->Add<Tracer>()->Enabled(false);
  Step();
  TakeTrace();
  app.Pause(true);
  app.Pause(true);
  app.Pause(false);
  app.Focus(false);
  a->After(0, [&] { app.Quit(), app.Quit(), Trace("inside"); });
  Step();
  EXPECT_THAT(TakeTrace(), ElementsAre("a Paused", "a Resumed", "a Unfocused", "inside", "a Quit"));
}

TEST_F(FrameTest, GameTimeRunsAtItsScale) {
  Step(3, 0.25f);
  EXPECT_EQ(Time().Frame(), 3u);
  EXPECT_EQ(Time().Now(), 0.75f);
  EXPECT_EQ(Time().SmoothDelta(), 0.25f);
  Time().Scale(0);
  Step(1, 0.5f);
  EXPECT_EQ(Time().Delta(), 0);
  EXPECT_EQ(Time().RealDelta(), 0.5f);
  Time().Scale(2);
  Step(1, 0.5f);
  EXPECT_EQ(Time().Now(), 1.75f);
  Clock::Main().Advance(1);  // real time goes on within a frame
  EXPECT_EQ(Time().Real(), 2.75f);
}

TEST_F(FrameTest, DelayedCallsWaitForGameTime) {
  const Ref<Tracer> a = Node::Create("a")->Add<Tracer>();
  const Delegate<void()> tick = [] { Trace("tick"); };
  a->Enabled(false);
  TakeTrace();
  a->After(0.25f, [] { Trace("once"); });
  a->Every(0.5f, 0.25f, tick);
  a->Every(0, 0.001f, [] { Trace("fast"); });
  std::vector<std::string> expected;
  for (int quarter = 0; quarter < 4; ++quarter) {
    Step(1, 0.25f);
    if (quarter == 0) expected.push_back("once");
    if (quarter > 0) expected.push_back("tick");
    expected.push_back("fast");
  }
  EXPECT_EQ(TakeTrace(), expected);

  a->Cancel(tick);
  Step(1, 5);
  EXPECT_THAT(TakeTrace(), ElementsAre("fast"));
}

}  // namespace
}  // namespace velmora::host
