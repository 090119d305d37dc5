/*
 * Joins native classes to script classes and checks that calls cross between them in both
 * directions. DescribeAll registers the types, the fixture loads an assembly that lists script
 * classes by name, and the domain makes objects with the help of one adaptor factory for each
 * native base. A virtual call on the native side lands in the adaptor, whose bridge looks for a
 * script method and otherwise takes the native way. The remaining cases cover static calls,
 * logging of exceptions, delegates and redirected native functions.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/script/bridge.h"
#include "host/script/domain.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;

// Nothing empties this list between cases; the expectations count on a fresh process for each.
std::vector<std::string> heard;

// The native side.
class Engine : public Tracked {
 public:
  virtual void Start() { heard.push_back("native start"); }
  // With 5 this says false while the script's version says true, so the answer tells which side
  // was asked.
  virtual bool MayStop(int reason) { return reason > 10; }
  virtual void Power(float) { heard.push_back("native power"); }
};
struct Cloning {
  virtual ~Cloning() = default;
  virtual Value Clone() = 0;
};
// The native half of a script object. Each override hands its bridge the script instance, a
// fallback for classes that don't override the method, and the arguments.
class EngineAdaptor final : public Engine, public HasInstance {
 public:
  void Start() override {
    // The qualified name matters: a plain Start() would be dispatched virtually and end up in this
    // same override again.
    start_.Call(*instance, [&] { Engine::Start(); });
  }
  bool MayStop(int reason) override {
    return mayStop_.Call(
        *instance, [&] { return Engine::MayStop(reason); }, reason);
  }

 private:
  Bridge start_{"Start"}, mayStop_{"MayStop"};
};
class CloningAdaptor final : public Tracked, public Cloning, public HasInstance {
 public:
  // Cloning has no implementation of its own to fall back on, so the script must supply one.
  Value Clone() override { return clone_.Demand<Value>(*instance); }

 private:
  Bridge clone_{"Clone"};
};

// The script side.
class Steam : public Instance {
 public:
  void Start() {
    heard.push_back("script start");
    // Goes from the script to the native base. Although Start is overridden by the adaptor, the
    // call must end in Engine::Start and not come back here.
    Base<Engine>().Start();
  }
  void OnHeat(int degrees) { heard.push_back("heat " + std::to_string(degrees)); }
  static std::string Greet(std::string who) { return "Hello " + who + "\n" + ScriptStack(); }
};
class Diesel : public Steam {
 public:
  Value MayStop(int reason) {
    if (reason < 0) throw std::runtime_error("no reason");
    // 0 yields a text where the native caller expects a bool, to provoke a failed conversion.
    return reason == 0 ? Value("perhaps") : Value(true);
  }
  std::string ToString() { return "a diesel"; }
  static void Race() {
    Diesel racer;
    const Method& mayStop = *racer.ScriptType().FindMethod("MayStop", 1);
    // Skips the bridge and calls the method by its description. The first exception is caught
    // inside Race and the second leaves it, so one run of Race throws twice.
    const auto ask = [&] { Invoke(racer.ScriptType(), mayStop, &racer, std::vector<Value>{-1}); };
    EXPECT_THROW(ask(), std::runtime_error);
    ask();
  }
};
class Copied : public Instance {
 public:
  Value Clone() {
    // Fails on the first call and then returns the number of calls, so a second call gives 2.
    if (++tries == 1) throw std::runtime_error("not yet");
    return tries;
  }
  int tries = 0;
};

void DescribeAll() {
  Describe<Engine>("Rail.Engine");
  Describe<Cloning>("Rail.Cloning");
  Describe<Steam>("Script.Steam")
      .Script()
      .Extends<Engine>()
      .Method("Start", &Steam::Start)
      .Method("OnHeat", &Steam::OnHeat)
      .Static("Greet", &Steam::Greet);
  Describe<Diesel>("Script.Diesel")
      .Script()
      .Base<Steam>()
      .Method("MayStop", &Diesel::MayStop)
      .Static("Race", &Diesel::Race)
      .Method("ToString", &Diesel::ToString);
  Describe<Copied>("Script.Copied").Script().Extends<Cloning>().Method("Clone", &Copied::Clone);
}

class ScriptTest : public testing::Test {  // each case runs in a process of its own
 protected:
  ScriptTest() {
    DescribeAll();
    // The text is a header with a version, then one class per line. Diesel stands before its base
    // Steam, so the order of the lines need not follow inheritance.
    Load("script-assembly 1\nScript.Diesel\nScript.Steam\nScript.Copied\n");
    domain.Adapter(*Types::Named("Rail.Engine"), [] { return std::make_shared<EngineAdaptor>(); });
    domain.Adapter(*Types::Named("Rail.Cloning"), [] { return std::make_shared<CloningAdaptor>(); });
  }
  void Load(const std::string& text) {
    std::istringstream assembly(text);
    domain.Load(assembly);
  }
  template <class Native>
  std::shared_ptr<Native> Create(std::string_view type) {
    // Steam and its like don't derive from the native classes. The cast therefore succeeds only if
    // the domain returned an adaptor; otherwise the result is null.
    return std::dynamic_pointer_cast<Native>(domain.Create(*Types::Named(type)));
  }

  Domain domain{Jit::None};
};

TEST_F(ScriptTest, AnAssemblyLoadsWholeOrNotAtAll) {
  const Type* steam = Types::Named("Script.Steam");
  const Type* diesel = Types::Named("Script.Diesel");
  for (const char* bad :
       {"", "script-assembly 2\nScript.Steam\n", "script-assembly 1\n", "script-assembly 1\nScript.Steam\nScript.Steam",
        "script-assembly 1\nScript.Steam\nScript.Maglev", "script-assembly 1\nRail.Engine", "MZ\x90\x03"}) {
    EXPECT_THROW(Load(bad), BadValue) << bad;
  }
  // After all those failures the classes of the fixture's first load are still there, in the order
  // of their lines.
  EXPECT_THAT(domain.Loaded(), ElementsAre(diesel, steam, Types::Named("Script.Copied")));
  // A load that succeeds replaces the earlier list instead of adding to it.
  Load("script-assembly 1\nScript.Steam");
  EXPECT_EQ(domain.Named("Script.Steam"), steam);
  EXPECT_EQ(domain.Named("Script.Diesel"), nullptr) << "in the program, but not in this assembly";
}

TEST_F(ScriptTest, AnOverrideReachesWhatItOverrides) {
  const auto engine = Create<Engine>("Script.Diesel");
  engine->Start();
  EXPECT_THAT(heard, ElementsAre("script start", "native start")) << "inherited by the script class";
  EXPECT_TRUE(engine->MayStop(5));
  EXPECT_FALSE(Create<Engine>("Script.Steam")->MayStop(5)) << "not overridden";
}

TEST_F(ScriptTest, AnOverrideThatFailsIsAskedAgain) {
  const auto engine = Create<Engine>("Script.Diesel");
  EXPECT_THROW(engine->MayStop(-1), std::runtime_error);
  // The exception before must not leave the bridge in a state where it takes the fallback, which
  // would answer false for 5.
  EXPECT_TRUE(engine->MayStop(5));
  EXPECT_THROW(Create<Engine>("Script.Diesel")->MayStop(0), BadValue) << "a text where a bool belongs";

  const auto cloning = Create<Cloning>("Script.Copied");
  EXPECT_THROW(cloning->Clone(), std::runtime_error);
  EXPECT_EQ(cloning->Clone(), Value(2));
}

TEST_F(ScriptTest, WhoeverHoldsOneSideHoldsBoth) {
  Value script = ToScript(domain.Create(*Types::Named("Script.Steam")));
  ASSERT_TRUE(script.As<Steam>());
  const Value native = ToNative(script);
  EXPECT_EQ(ToScript(native), script);
  // From here on only the native value holds the pair, and the script object must still be alive
  // behind it.
  script = Value();
  ASSERT_TRUE(native.As<Engine>());
  native.As<Engine>()->Start();
  EXPECT_EQ(ToScript(native).As<Steam>()->Adaptor(), native.As<Tracked>());

  // An engine without a script half comes back from ToScript as it is.
  const Engine plain;
  EXPECT_EQ(ToScript(&plain), Value(&plain));
  EXPECT_THROW(Steam().Base<Engine>(), Missing) << "made past the domain";
}

TEST_F(ScriptTest, TextsShowTheScriptSide) {
  EXPECT_EQ(Format("{0}, {1}", Create<Engine>("Script.Diesel"), Create<Engine>("Script.Steam")),
            "a diesel, Script.Steam");
}

TEST_F(ScriptTest, StaticMethodsAndTheCallStack) {
  const Value who[] = {Value("you")};
  // Greet is declared in Steam, yet the stack names the class through which it was called.
  EXPECT_EQ(domain.Call("Script.Diesel", "Greet", who), Value("Hello you\nat Script.Diesel.Greet"));
  EXPECT_EQ(ScriptStack(), "");
  EXPECT_THROW(domain.Call("Script.Steam", "Greet"), BadValue) << "no such count of arguments";
  EXPECT_THROW(domain.Call("Script.Steam", "Start"), BadValue) << "needs an object";
  EXPECT_THROW(domain.Call("Rail.Engine", "Start"), BadValue);
}

TEST_F(ScriptTest, WhatIsThrownIsLoggedOnceWithItsPlace) {
  std::vector<std::string> log;
  Log().Written += [&log](const std::string& text, const std::string&, LogKind) { log.push_back(text); };
  EXPECT_THROW(domain.Call("Script.Diesel", "Race"), std::runtime_error);
  const std::string line = "no reason\nat Script.Diesel.MayStop\nat Script.Diesel.Race";
  EXPECT_THAT(log, ElementsAre(line, line)) << "one for each, however many callers it passes";
  // Each run throws twice, so with the one above 1002 exceptions are thrown in all, far more than
  // the log may take in.
  for (int i = 0; i < 500; ++i) EXPECT_THROW(domain.Call("Script.Diesel", "Race"), std::runtime_error);
  EXPECT_LE(log.size(), 101u) << "a server that breaks them again and again doesn't fill the disk";
}

TEST_F(ScriptTest, CallbacksNeedAKnownSignatureAndComeOutAgain) {
  using OnHeat = Delegate<void(int)>;
  const auto steam = std::make_shared<Steam>();
  EXPECT_THROW(domain.Callback<OnHeat>(steam, "OnHeat"), BadValue);
  domain.Signature<OnHeat>();
  EXPECT_THROW(domain.Callback<OnHeat>(steam, "OnCold"), BadValue);

  OnHeat slot = domain.Callback<OnHeat>(steam, "OnHeat");
  slot += domain.Callback<OnHeat>(std::make_shared<Steam>(), "OnHeat");
  // The callback is made anew here and still removes the first one, so two are equal when object
  // and method are. The one for the other Steam stays.
  slot -= domain.Callback<OnHeat>(steam, "OnHeat");
  EXPECT_EQ(slot.Count(), 1u);
  slot(90);
  EXPECT_THAT(heard, ElementsAre("heat 90")) << "the callback alone keeps its object";
}

TEST_F(ScriptTest, RedirectedCalls) {
  domain.Redirect("Rail.Log.Join(a, b)", [](CallFrame& call) {
    // Arguments come off the stack in reverse: first "b", then "a". The handler pushes its result,
    // to which it adds the short name of the type argument.
    const Value last = call.Pop();
    call.stack.push_back(call.Pop().To<std::string>() + last.To<std::string>() +
                         std::string(call.types[0]->ShortName()));
  });
  const Type* const types[] = {Types::Named("Script.Steam")};
  const Value two[] = {Value("a"), Value("b")};
  EXPECT_EQ(domain.CallNative("Rail.Log.Join(a, b)", types, two), Value("abSteam"));
  EXPECT_THROW(domain.CallNative("Rail.Log.Join(a, b)", types, {}), BadValue);
  // The key is the whole signature; the name without its parameters isn't found.
  EXPECT_THROW(domain.CallNative("Rail.Log.Join", types, two), BadValue);
}

}  // namespace
}  // namespace velmora::host
