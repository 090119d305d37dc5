/*
 * Runs coroutines on a component and checks when each part of them is executed. The routines write
 * into one shared list, the tests move time on with Step, and Take hands over what was written
 * since the last look. Objects with a destructor that writes too make visible when a routine's
 * locals are dropped, whether it ends by itself, by an exception or from outside.
 */
#include "host/routine.h"

#include <gmock/gmock.h>

#include <utility>

#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> steps;

/// Tells when a routine drops it.
struct Local {
  explicit Local(std::string n) : name(std::move(n)) {}
  Local(const Local&) = delete;
  ~Local() { steps.push_back("~" + name); }
  std::string name;
};

// Copies share the flag through the pointer, so setting it in the test also reaches the copy that
// the routine waits on.
struct Request {
  bool Done() const { return *done; }
  std::shared_ptr<bool> done = std::make_shared<bool>(false);
  std::string answer = "a text that is too long to be kept in place";
};

class Worker : public Component {
 public:
  Routine Steps(int count) {
    for (int i = 1; i <= count; ++i) {
      steps.push_back(std::to_string(i));
      co_await NextFrame{};
    }
    steps.push_back("end");
  }
  Routine Fail() {
    const Local local("inner");
    co_await NextFrame{};
    throw std::runtime_error("failed");
  }
  Routine Catch() {
    const Local local("outer");
    try {
      // Fail's locals are gone before its exception arrives here, hence "~inner" comes before
      // "failed".
      co_await Fail();
    } catch (const std::runtime_error& error) {
      steps.push_back(error.what());
    }
    co_await Steps(2);
    co_await Fail();
  }
  Routine Forever(std::string name) {
    const Local first(name + " 1"), second(name + " 2");
    co_await Nested(name + " 3");
  }
  Routine Nested(std::string name) {
    const Local third(name);
    for (;;) co_await NextFrame{};
  }
  Routine Ask(Request request) {
    const Request answer = co_await request;
    steps.push_back(answer.answer);
    const Request fresh = co_await Done();
    steps.push_back("later");
  }
  // The flag is set before anyone waits. Awaiting the result still costs a frame, which is why
  // "later" shows up one Step after the answer.
  static Request Done() {
    Request request;
    *request.done = true;
    return request;
  }
  Routine Wait(float seconds) {
    co_await Seconds{seconds};
    steps.push_back("waited");
  }
  Routine SwitchOff() {
    const Local local("own");
    // This ends the routine from within, but the body can't be left in the middle: it runs on to
    // the next co_await, and only there is "own" dropped.
    Self().Active(false);
    steps.push_back("goes on until it waits");
    co_await NextFrame{};
    steps.push_back("never");
  }
};

class RoutineTest : public HostTest {
 protected:
  RoutineTest() { steps.clear(); }
  static std::vector<std::string> Take() { return std::exchange(steps, {}); }

  Ref<Node> node = Node::Create("node");
  Ref<Worker> worker = node->Add<Worker>();
};

TEST_F(RoutineTest, WorksUpToTheFirstWaitAtOnceAndThenFrameByFrame) {
  worker->Run(worker->Steps(2));
  worker->Enabled(false);  // switches off updates only
  EXPECT_THAT(Take(), ElementsAre("1"));
  Step();
  EXPECT_THAT(Take(), ElementsAre("2"));
  Step();
  EXPECT_THAT(Take(), ElementsAre("end"));
  Step();
  EXPECT_THAT(Take(), IsEmpty());
}

TEST_F(RoutineTest, OneInsideAnotherThrowsThereWhatItThrew) {
  worker->Run(worker->Catch());
  Step(1);
  EXPECT_THAT(Take(), ElementsAre("~inner", "failed", "1"));
  // The first frame writes "2". The second writes "end" and goes straight on into the second Fail,
  // which waits for the third frame and then throws through Catch.
  Step(2);
  EXPECT_THAT(Take(), ElementsAre("2", "end"));
  Step(1);
  EXPECT_THAT(Take(), ElementsAre("~inner", "~outer"));
  EXPECT_THAT(TakeLog(LogKind::Exception), ElementsAre("runtime_error: failed"));
}

TEST_F(RoutineTest, WaitsForTimeAndRequestsAtLeastUntilTheNextFrame) {
  Request request;
  worker->Run(worker->Ask(request));
  worker->Run(worker->Wait(0.25f));
  worker->Run(worker->Wait(0));
  // Three frames make 0.1875 seconds, too few for 0.25, so the one "waited" comes from the wait of
  // 0 seconds. The fourth frame reaches exactly 0.25.
  Step(3, 1 / 16.f);
  EXPECT_THAT(Take(), ElementsAre("waited"));
  *request.done = true;
  Step(1, 1 / 16.f);
  EXPECT_THAT(Take(), ElementsAre(request.answer, "waited"));
  Step();
  EXPECT_THAT(Take(), ElementsAre("later"));
}

TEST_F(RoutineTest, EndsWithItsNodeOrComponentOrByItsId) {
  struct Case {
    const char* name;
    std::function<void(RoutineId)> end;
  };
  const Case cases[] = {
      {"stopped", [&](RoutineId id) { worker->Stop(id); }},
      {"all", [&](RoutineId) { worker->StopAll(); }},
      {"off", [&](RoutineId) { node->Active(false), node->Active(true); }},
      {"gone", [&](RoutineId) { Destroy(worker), Step(); }},
  };
  for (const Case& way : cases) {
    const std::string name = way.name;
    const RoutineId id = worker->Run(worker->Forever(name));
    Step();
    way.end(id);
    // The innermost routine goes first, then the locals of the outer one in reverse order of their
    // declaration.
    EXPECT_THAT(Take(), ElementsAre("~" + name + " 3", "~" + name + " 2", "~" + name + " 1"));
  }
}

TEST_F(RoutineTest, MayEndItselfWhileItRuns) {
  worker->Run(worker->SwitchOff());
  EXPECT_THAT(Take(), ElementsAre("goes on until it waits", "~own"));
  Step();
  // An id of 0 stands for a routine that wasn't started.
  EXPECT_EQ(worker->Run(worker->Steps(1)), 0u);  // not on a node that is switched off
  EXPECT_THAT(Take(), IsEmpty());
  EXPECT_THAT(TakeLog(LogKind::Error), ElementsAre("A routine cannot start on the inactive node node"));
}

}  // namespace
}  // namespace velmora::host
