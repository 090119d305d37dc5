#include <gmock/gmock.h>

#include <nlohmann/json.hpp>
#include <sstream>

#include "app/common/base_module.h"
#include "app/main.h"
#include "app/script/adapters/interface_adapters.h"
#include "app/types.h"
#include "base/describe.h"
#include "core/hub.h"
#include "host/script/domain.h"
#include "support/host_test.h"
#include "support/quiet_main.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui_content/head_ui_component.h"

namespace velmora::Game {
namespace {

using testing::ElementsAre;

std::vector<std::string> trace;

class Weather : public host::Instance {
 public:
  void Start() { trace.push_back("start"); }
  void Update() { throw std::runtime_error("no rain"); }
  void setEnable(bool on) { trace.push_back(on ? "on" : "off"); }
  bool EnableInCurrentState() { return wanted; }
  void OnLevel(int level) { trace.push_back("level " + std::to_string(level)); }
  bool wanted = true;
  int degrees = 0;
};
class NamePlate : public host::Instance {
 public:
  void SynBufState(bool strong, bool, std::string sprite, std::string) {
    trace.push_back((strong ? "strong " : "weak ") + sprite);
  }
  bool GetShowHp() { return trace.push_back("asked"), true; }
  void SetShowHpValue(bool on) { trace.push_back(on ? "bar" : "no bar"); }
};
class Fuel : public host::Instance {
 public:
  float Litres() { return shown / 2; }
  void Litres(float value) { shown = value * 2; }
  float shown = 0;
};
class Order : public host::Instance {
 public:
  int CompareTo(Value) { return 0; }
};

class ScriptHostTest : public HostTest {
 protected:
  ScriptHostTest() {
    DescribeAll();
    Describe<IComparable>("Game.IComparable");
    Describe<Weather>("Script.Weather")
        .Script()
        .Extends<BaseModule>()
        .Field("degrees", &Weather::degrees)
        .Method("Start", &Weather::Start)
        .Method("Update", &Weather::Update)
        .Method("setEnable", &Weather::setEnable)
        .Method("EnableInCurrentState", &Weather::EnableInCurrentState)
        .Method("OnLevel", &Weather::OnLevel);
    Describe<NamePlate>("Script.NamePlate")
        .Script()
        .Extends<UI::HeadUIComponent>()
        .Method("SynBufState", &NamePlate::SynBufState)
        .Method("GetShowHp", &NamePlate::GetShowHp)
        .Method("SetShowHpValue", &NamePlate::SetShowHpValue);
    Describe<Fuel>("Script.Fuel")
        .Script()
        .Extends<UI::GameProgressBar>()
        .Method("Value", static_cast<float (Fuel::*)()>(&Fuel::Litres))
        .Method("Value", static_cast<void (Fuel::*)(float)>(&Fuel::Litres));
    Describe<Order>("Script.Order").Script().Extends<IComparable>().Method("CompareTo", &Order::CompareTo);
    std::istringstream assembly("script-assembly 1\nScript.Weather\nScript.NamePlate\nScript.Fuel\nScript.Order");
    domain.Load(assembly);
    Main::VettoInitScriptRuntime(domain);
  }

  host::Domain domain{host::Jit::None};
};

TEST_F(ScriptHostTest, ModulesOfTheScripts) {
  const auto module = std::dynamic_pointer_cast<BaseModule>(domain.Create(*domain.Named("Script.Weather")));
  auto& script = *host::ToScript(module).As<Weather>();
  script.wanted = false;
  module->Enable(true);
  EXPECT_FALSE(module->Enable());
  script.wanted = true;
  module->OnStateChange();
  EXPECT_TRUE(module->Enable()) << "the native flag changes although the script does not call its base";
  module->Enable(false);
  EXPECT_FALSE(module->Enable());
  EXPECT_THAT(trace, ElementsAre("on", "off"));

  module->Update();
  module->Update();
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("no rain", "no rain")) << "it goes on trying";
  module->Dispose();
}

TEST_F(ScriptHostTest, NamePlatesOfTheScriptsKeepTheirNativeState) {
  const auto plate = std::dynamic_pointer_cast<UI::HeadUIComponent>(domain.Create(*domain.Named("Script.NamePlate")));
  plate->SynBufState(true, false, "fire", "");
  EXPECT_FALSE(plate->GetShowHp()) << "whatever the script answers";
  plate->SetShowHpValue(true);
  EXPECT_TRUE(plate->GetShowHp());
  EXPECT_THAT(trace, ElementsAre("strong fire", "asked", "bar", "asked"));
}

TEST_F(ScriptHostTest, ProgressBarsOfTheScriptsHaveTheirOwnValue) {
  const auto bar = std::dynamic_pointer_cast<UI::GameProgressBar>(domain.Create(*domain.Named("Script.Fuel")));
  bar->Value(3);
  EXPECT_EQ(host::ToScript(bar).As<Fuel>()->shown, 6);
  EXPECT_EQ(bar->Value(), 3);
}

TEST_F(ScriptHostTest, ComparableObjectsHaveNoNativeSide) {
  const std::shared_ptr<Tracked> order = domain.Create(*domain.Named("Script.Order"));
  EXPECT_TRUE(std::dynamic_pointer_cast<Order>(order));
}

TEST_F(ScriptHostTest, ScriptsServeTheSlotsOfTheHub) {
  const auto weather = std::make_shared<Weather>();
  using OnLevel = decltype(Functions::Common::SetLevel)::Handler;
  Functions::Common::SetLevel += domain.Callback<OnLevel>(weather, "OnLevel");
  Functions::Common::SetLevel.SafeInvoke(7);
  Functions::Common::SetLevel -= domain.Callback<OnLevel>(weather, "OnLevel");
  Functions::Common::SetLevel.SafeInvoke(8);
  EXPECT_THAT(trace, ElementsAre("level 7"));
  EXPECT_THROW(domain.Callback<Delegate<void(char)>>(weather, "OnLevel"), BadValue);
}

TEST_F(ScriptHostTest, JsonBecomesScriptObjects) {
  const Type* const types[] = {domain.Named("Script.Weather")};
  const char* text = R"({"degrees": 21, "wind": 3})";
  std::istringstream stream(text);
  const std::pair<const char*, Value> sources[] = {{"string", text},
                                                   {"JsonReader", Value::Box(Json::parse(text))},
                                                   {"TextReader", Value::Box<std::istream*>(&stream)}};
  for (const auto& [kind, source] : sources) {
    const Value weather =
        domain.CallNative("Json.ToObject<T>(" + std::string(kind) + ")", types, std::span(&source, 1));
    ASSERT_TRUE(weather.As<Weather>()) << kind;
    EXPECT_EQ(weather.As<Weather>()->degrees, 21);
    EXPECT_TRUE(weather.As<Weather>()->Adaptor());
  }
  const Value damaged[] = {"{"};
  EXPECT_THROW(domain.CallNative("Json.ToObject<T>(string)", types, damaged), std::exception);
}

/// What a script's list item could be.
class Item : public host::Instance {
 public:
  void OnInit() {
    Base<UI::GameUIComponent>().OnInit();
    trace.push_back("init " + Base<UI::GameUIComponent>().gameObject->Name());
  }
};

class RedirectionTest : public ScriptHostTest {
 protected:
  RedirectionTest() {
    Describe<Item>("Script.Item").Script().Extends<UI::GameUIComponent>().Method("OnInit", &Item::OnInit);
    std::istringstream assembly("script-assembly 1\nScript.Item");
    auto scripts = std::make_unique<host::Domain>(host::Jit::None);
    scripts->Load(assembly);
    Main::VettoInitScriptRuntime(*scripts);

    const Ref<host::Node> root = host::Node::Create("UI-Bag");
    const Ref<host::Node> list = host::Node::Create("List", root);
    host::Node::Create("Template", list);
    host::Node::Create("Icon", root);
    const Ref<Main> main = root->Add<QuietMain>();
    main->appdomain = std::move(scripts);
    Step();

    logic->Init(root);
    GameUIComponent::Make(loop, list, logic.get());
  }

  using GameUIComponent = UI::GameUIComponent;
  Value Call(const char* method, Value receiver, ValueList arguments = {}, std::string_view type = "Script.Item") {
    arguments.insert(arguments.begin(), std::move(receiver));
    const Type* const types[] = {Types::Named(type)};
    return Main::Inst->AppDomain()->CallNative(method, types, arguments);
  }
  std::vector<std::string> Children() const {
    std::vector<std::string> names;
    for (int i = 0; i < loop->ChildCount(); ++i) names.push_back(loop->GetChildByIndex(i)->Name());
    return names;
  }

  std::shared_ptr<UI::UILogicBase> logic = std::make_shared<UI::UILogicBase>();
  std::shared_ptr<UI::GameTileLoop> loop = std::make_shared<UI::GameTileLoop>();
};

TEST_F(RedirectionTest, WidgetsOfScriptAndNativeClasses) {
  const Value item = Call("UILogicBase.Make<T>(string)", logic, {"Icon"});
  ASSERT_TRUE(item.As<Item>()) << "the script sees its own side";
  EXPECT_THAT(trace, ElementsAre("init Icon"));
  EXPECT_EQ(logic->getCompByObject(host::FindNode("UI-Bag/Icon")), host::ToNative(item).Shared<GameUIComponent>());

  const Value native = Call("GameUIComponent.Make<T>(string)", item, {"nowhere"}, "Game.UI.GameTile");
  ASSERT_TRUE(native.As<UI::GameTile>());
  EXPECT_FALSE(native.As<UI::GameTile>()->gameObject);
  EXPECT_EQ(host::ToNative(item).As<GameUIComponent>()->Children().size(), 1u)
      << "a script receiver is its native side";

  Call("UILogicBase.LazyMake<T>(string)", logic, {"Icon"});
  Call("GameUIComponent.LazyMake<T>(string)", loop, {"Template"});
  EXPECT_EQ(logic->LazyMakePool().Size(), 2u);
  EXPECT_EQ(trace.size(), 1u);

  EXPECT_TRUE(logic->Make("Icon", "Script.Item")->gameObject);
  EXPECT_TRUE(loop->Make("Template", "Script.Item")->gameObject);
  EXPECT_TRUE(logic->Make("Icon", "Game.UI.GameTile")->gameObject) << "a native class will do";
  EXPECT_THROW(logic->Make("Icon", "Script.Nobody"), BadValue);
}

TEST_F(RedirectionTest, ListsGrowAtTheEndAndShrinkFromTheFront) {
  const auto ensure = [this](int count) { Call("GameUIContainer.EnsureSize<T>(int)", loop, {count}); };
  ensure(5);
  for (int i = 0; i < 5; ++i) loop->GetChildByIndex(i)->Name(std::to_string(i));
  ensure(3);
  EXPECT_THAT(Children(), ElementsAre("2", "3", "4"));
  ensure(4);
  EXPECT_THAT(Children(), ElementsAre("2", "3", "4", "0")) << "the one that went first comes back with its widget";
  EXPECT_EQ(trace.size(), 5u);

  EXPECT_TRUE(Call("GameUIContainer.GetChild<T>(int)", loop, {3}).As<Item>());
  EXPECT_TRUE(Call("GameUIContainer.GetChild<T>(int)", loop, {4}).IsNone());
  EXPECT_TRUE(Call("GameUIContainer.AddChild<T>()", loop).As<Item>());

  loop->m_viewItemCount = 8;
  Call("GameTileLoop.EnsureSize<T>(int)", loop, {100});
  EXPECT_EQ(loop->ChildCount(), 8);
}

TEST_F(RedirectionTest, WrongCallsAreErrorsOfTheScript) {
  const Value icon[] = {logic, "Icon"};
  const Type* const two[] = {Types::Named("Script.Item"), Types::Named("Script.Item")};
  const host::Domain& scripts = *Main::Inst->AppDomain();
  EXPECT_THROW(scripts.CallNative("UILogicBase.Make<T>(string)", {}, icon), BadValue);
  EXPECT_THROW(scripts.CallNative("UILogicBase.Make<T>(string)", two, icon), BadValue);
  EXPECT_THROW(Call("UILogicBase.Make<T>(string)", loop, {"Icon"}), BadValue) << "a foreign receiver";
  EXPECT_THROW(Call("UILogicBase.Make<T>(string)", {}, {"Icon"}), BadValue) << "none";
  EXPECT_THROW(Call("UILogicBase.Make<T>(string)", logic, {"Icon"}, "Script.Weather"), BadValue) << "no widget";
}

TEST_F(RedirectionTest, OnlyErrorsOfScriptsAreLogged) {
  const auto parameters = [](ValueList items) { return std::make_shared<ValueArray>(ValueArray{std::move(items)}); };
  for (const char* method : {"D.log(object, object[])", "D.warn(object, object[])", "D.error(object, object[])"}) {
    Call(method, "{0} of {1}", {parameters({5, "x"})});
  }
  Call("D.error(object, object[])", "{0}", {parameters({})});
  Call("D.except(object, object[])", "x{0}", {parameters({1})});
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("5 of x", "{0}", "x1\n"));
  EXPECT_TRUE(TakeLog(host::LogKind::Info).empty());
  EXPECT_THROW(Call("D.error(object, object[])", "x", {5}), BadValue);
}

}  // namespace
}  // namespace velmora::Game
