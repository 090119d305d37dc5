/*
 * Sets and reads fields by their names through ObjectProxy and checks who is told about it. The
 * fixture describes Hero first, because names are resolved through such descriptions; the protocol
 * records are used without one being made here. A write goes to the object itself, and watchers
 * bound to that object and field are called when the value really changes.
 */
#include "core/object_proxy.h"

#include <gtest/gtest.h>

#include "base/describe.h"
#include "host/app/log.h"
#include "protocol/msg/common.h"
#include "protocol/msg/stage.h"

namespace velmora::Game::ObjectUtil {
namespace {

struct Hero : Tracked {
  int level = 1;
  // An optional field, so that a test can set it to no value at all.
  std::optional<std::string> title = "none yet";
};

class ObjectProxyTest : public testing::Test {
 protected:
  ObjectProxyTest() { Describe<Hero>("Test.Hero").Field("level", &Hero::level).Field("title", &Hero::title); }
  Hero hero;
  int calls = 0;
};

TEST_F(ObjectProxyTest, WatchersHearOfChangesOnly) {
  const ObjectProxy::Watcher count = [this] { ++calls; };
  Value changed, before;
  const ObjectProxy::Watcher1 note = [&](Value obj, Value old) {
    changed = obj;
    before = old;
  };
  ObjectProxy::BindProperty(&hero, "level", count);
  // Binding the same watcher twice counts twice: the change to 2 brings two calls. Unbinding
  // removes one of them, so the change to 3 brings the total to 3.
  ObjectProxy::BindProperty(&hero, "level", count);
  ObjectProxy::BindProperty(&hero, "title", note);

  ObjectProxy::SetValue(&hero, "level", 1);
  EXPECT_EQ(calls, 0);
  ObjectProxy::SetValue(&hero, "level", 2);
  EXPECT_EQ(calls, 2);
  ObjectProxy::UnBindProperty(&hero, "level", count);
  ObjectProxy::SetValue(&hero, "level", 3);
  EXPECT_EQ(calls, 3);

  // An empty Value clears the optional. The two-argument watcher receives the object and the value
  // from before the change.
  ObjectProxy::SetValue(&hero, "title", Value());
  EXPECT_EQ(hero.title, std::nullopt);
  EXPECT_EQ(changed.As<Hero>(), &hero);
  EXPECT_EQ(before, Value("none yet"));

  Hero other;
  ObjectProxy::SetValue(&other, "level", 9);
  EXPECT_EQ(calls, 3) << "another object, another watcher";
}

TEST_F(ObjectProxyTest, ItReachesTheRecordsOfTheProtocol) {
  msg::DHuman human;
  ObjectProxy::BindProperty(&human, "level", ObjectProxy::Watcher([this] { ++calls; }));
  ObjectProxy::SetValue(&human, "level", 5);
  EXPECT_EQ(human.level, 5);
  EXPECT_EQ(ObjectProxy::GetValue(&human, "level"), Value(5));
  EXPECT_EQ(calls, 1);

  const std::vector<int32_t> guides = {3, 4};
  // A list is boxed to travel as a Value, and the field takes over its contents.
  ObjectProxy::SetValue(&human, "guideIds", Value::Box(guides));
  EXPECT_EQ(human.guideIds, guides);
  EXPECT_TRUE(ObjectProxy::GetValue(&human, "prop").IsNone());
  human.prop = msg::DProp();
  // The Value read from "prop" refers to the nested record rather than to a copy, so the write
  // shows up in human.prop.
  ObjectProxy::SetValue(ObjectProxy::GetValue(&human, "prop").As<Tracked>(), "hp", 80);
  EXPECT_EQ(human.prop->hp, 80);
  EXPECT_THROW(ObjectProxy::SetValue(&human, "prop", Value(&human)), BadValue) << "only its own fields are set";
  msg::DStageObject monster;
  ObjectProxy::SetValue(&monster, "type", 2);
  EXPECT_EQ(ObjectProxy::GetValue(&monster, "type"), Value(2));
  // A number that the field cannot take throws; it is not cut down to fit.
  EXPECT_THROW(ObjectProxy::SetValue(&monster, "type", 1000), BadValue);
}

TEST_F(ObjectProxyTest, AWatcherMayEndTheObject) {
  auto brief = std::make_unique<Hero>();
  // The first watcher deletes the hero while SetValue is still going through the watchers. The
  // second must still be called, with an empty object in place of a dangling pointer.
  ObjectProxy::BindProperty(brief.get(), "level", ObjectProxy::Watcher([&] { brief.reset(); }));
  bool isGone = false;
  const ObjectProxy::Watcher1 note = [&](const Value& obj, const Value&) { isGone = obj.IsNone(); };
  ObjectProxy::BindProperty(brief.get(), "level", note);
  ObjectProxy::SetValue(brief.get(), "level", 2);
  EXPECT_TRUE(isGone);
}

TEST_F(ObjectProxyTest, NamesThatNobodyHasAreOnlyLogged) {
  std::string log;
  host::Log().Written += [&log](const std::string& text, const std::string&, host::LogKind) { log += text; };
  // An unknown name is logged and otherwise ignored, and a null object does not throw either. A
  // value of the wrong type for a known field does throw, as the last line shows.
  ObjectProxy::SetValue(&hero, "mana", 1);
  EXPECT_EQ(log, "ObjectProxy cannot reach mana of Test.Hero");
  ObjectProxy::SetValue(nullptr, "level", 1);
  EXPECT_TRUE(ObjectProxy::GetValue(&hero, "mana").IsNone());
  EXPECT_TRUE(ObjectProxy::GetValue(nullptr, "level").IsNone());
  EXPECT_EQ(ObjectProxy::GetValue(&hero, "level"), Value(1));
  EXPECT_THROW(ObjectProxy::SetValue(&hero, "level", "high"), BadValue);
}

}  // namespace
}  // namespace velmora::Game::ObjectUtil
