/*
 * Checks that ComponentObject updates its parts in order, each once per pass, even when parts end,
 * go or join during that pass. The parts write their hooks into one shared trace, and the expected
 * strings spell out the order. The fixture's Update clears the trace first, so its result covers a
 * single pass.
 */
#include "engine/root/component_object.h"

#include <gtest/gtest.h>

#include <functional>

namespace velmora::Engine::Implement {
namespace {

std::string trace;

struct Part : BaseComponent {
  std::string name;
  std::function<void()> act;
  void Update() override {
    // The name is written before act runs, so a part that ends itself in act shows as "a ~a".
    trace += name + " ";
    if (act) act();
  }
  void OnDestroy() override { trace += "~" + name + " "; }
  void OnEnabled() override { trace += name + "+ "; }
  void OnDisabled() override { trace += name + "- "; }
};

class ComponentObjectTest : public testing::Test {
 protected:
  Part& Add(const char* name) {
    Part& part = object.AddComponent<Part>();
    part.name = name;
    return part;
  }
  std::string Update() {
    trace.clear();
    object.Update();
    return trace;
  }
  ComponentObject object;
};

TEST_F(ComponentObjectTest, UpdatesInOrderWhileTheListChanges) {
  Part& a = Add("a");
  Add("b");
  a.act = [&] {
    // The end of a is carried out right after its own update, before b has its turn, and c still
    // joins the running pass.
    a.LifeOver(true);
    Add("c");
  };
  EXPECT_EQ(Update(), "a ~a b c ");
  EXPECT_EQ(Update(), "b c ");
}

// Whoever goes meanwhile, the others have their one update, and the last word of who ends comes in the same pass.
TEST_F(ComponentObjectTest, NobodyMissesAnUpdateWhenOthersGo) {
  Part &a = Add("a"), &b = Add("b"), &c = Add("c");
  Add("d");
  b.act = [&] {
    // Removing a, which lies before b, moves the later parts forward in the list; c must not be
    // skipped for that. DelComponent is silent, so there is no ~a, while LifeOver brings ~b.
    object.DelComponent(a);
    b.LifeOver(true);
  };
  EXPECT_EQ(Update(), "a b ~b c d ");
  c.act = [&] { object.DelComponent(c); };
  EXPECT_EQ(Update(), "c d ");
  EXPECT_EQ(Update(), "d ");
}

TEST_F(ComponentObjectTest, ADisabledPartEndsWithoutAnUpdate) {
  Part& a = Add("a");
  a.Enable(true);
  a.Enable(false);
  a.Enable(false);
  EXPECT_EQ(Update(), "");
  // Being disabled stops the updates but not the end: the next pass calls OnDestroy and drops the
  // part.
  a.LifeOver(true);
  EXPECT_EQ(Update(), "~a ");
  EXPECT_EQ(object.GetComponentCount(), 0);
}

TEST_F(ComponentObjectTest, FindsPartsByTypeAndIndex) {
  EXPECT_EQ(object.GetComponent<Part>(), nullptr);
  // Disabling a part that isn't there adds nothing, whereas enabling it below creates one.
  ComponentObject::EnableComponent<Part>(object, false);
  EXPECT_EQ(object.GetComponentCount(), 0);
  object.EnableComponent<Part>(true);
  Part& second = Add("b");
  EXPECT_EQ(object.GetComponents<BaseComponent>().size(), 2u);
  EXPECT_EQ(object.GetComponentByIndex(1), &second);
  EXPECT_EQ(object.GetComponentByIndex(-1), nullptr);
  trace.clear();
  object.DelComponent(second);
  object.DelComponentByIndex(7);
  EXPECT_EQ(object.GetComponentCount(), 1);
  EXPECT_EQ(trace, "") << "no hook";
}

TEST(BaseComponentTest, KnowsWhenItsOwnerIsGone) {
  const auto kept = std::make_shared<BaseComponent>();
  {
    ComponentObject owner;
    owner.AddComponent(kept);
    EXPECT_EQ(kept->Owner(), &owner);
  }
  // The part outlives its owner here, so the owner has to clear the link when it is destroyed, or
  // this would be a dangling pointer.
  EXPECT_EQ(kept->Owner(), nullptr);
}

}  // namespace
}  // namespace velmora::Engine::Implement
