/*
 * Drives a ModuleMgr through its passes and compares the order of calls with a trace. Each fake
 * module appends its letter and the kind of call to one shared string, so "au bd " means that a
 * was updated and b was then disposed. Modules can carry actions that change the manager in the
 * middle of a pass, which is where the order matters most.
 */
#include "core/module.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace velmora::Utils {
namespace {

std::string told;

// The manager tells modules apart by class, so each letter has to be a type of its own.
template <char Name>
struct Mod : AbstractModule {
  void Start() override { Do('s', onStart); }
  void Update() override { Do('u', onUpdate); }
  void LateUpdate() override { Do('l', {}); }
  void Dispose() override { Do('d', {}); }
  void Do(char what, const std::function<void()>& act) {
    told += {Name, what, ' '};
    // The action is copied before the call because it may clear the very member that holds it, as
    // one test does with onUpdate.
    if (const auto held = act) held();
  }
  std::function<void()> onStart, onUpdate;
};

class ModuleMgrTest : public testing::Test {
 protected:
  template <char Name>
  std::shared_ptr<Mod<Name>> Add(bool update = true, bool late = false) {
    auto mod = std::make_shared<Mod<Name>>();
    mod->Enable(true);
    manager.AddModule(mod, update, late);
    return mod;
  }
  std::string Run(void (ModuleMgr::*pass)()) {
    told.clear();
    (manager.*pass)();
    return told;
  }
  std::string Frame() {
    // The first trace is stored before the second pass, since Run clears the shared string and the
    // operands of + have no fixed order.
    const std::string updates = Run(&ModuleMgr::Update);
    return updates + "| " + Run(&ModuleMgr::LateUpdate);
  }

  ModuleMgr manager;
};

TEST_F(ModuleMgrTest, DrivesEnabledModulesInOrder) {
  Add<'a'>(true, true);
  const auto b = Add<'b'>();
  Add<'c'>(false);
  EXPECT_EQ(Run(&ModuleMgr::Start), "as bs cs ");
  EXPECT_EQ(Frame(), "au bu | al ");
  b->Enable(false);
  EXPECT_EQ(Frame(), "au | al ");
  bool scripts = false;
  manager.Disposed = [&scripts] { scripts = true; };
  EXPECT_EQ(Run(&ModuleMgr::Dispose), "ad bd cd ");
  EXPECT_TRUE(scripts);
  EXPECT_EQ(Frame(), "| ");
}

TEST_F(ModuleMgrTest, OneOfEachClass) {
  const auto first = Add<'a'>();
  Add<'a'>();
  EXPECT_EQ(manager.AllMods().size(), 1u);
  manager.RemoveModule(first);
  EXPECT_FALSE(manager.ExistModule(typeid(Mod<'a'>)));
  const auto second = Add<'a'>();
  // This object was never added, yet removing it frees the class while `second` keeps its place in
  // the update list. Adding `second` again must not list it twice.
  manager.RemoveModule(std::make_shared<Mod<'a'>>());
  manager.AddModule(second, true);
  EXPECT_EQ(manager.UpdateMods().size(), 1u) << "a stranger's removal frees the class, not a second place";
  manager.BypassModule(typeid(Mod<'b'>));
  Add<'b'>();
  EXPECT_EQ(Frame(), "au | ");
}

TEST_F(ModuleMgrTest, ChangesDuringAPassWaitForTheNext) {
  const auto a = Add<'a'>();
  const auto b = Add<'b'>();
  std::shared_ptr<Mod<'x'>> gone;
  a->onUpdate = [&] {
    a->onUpdate = nullptr;
    manager.RemoveModule(b);
    Add<'c'>(true, true);
    manager.RemoveModule(Add<'x'>());
  };
  // Removal disposes b at once, but b is still updated in the running pass. The x module is added
  // and removed within the pass, so it is disposed without ever being updated.
  EXPECT_EQ(Run(&ModuleMgr::Update), "au bd xd bu ") << "the removed one has its last turn";
  // The new c is not even in the late pass of this frame; it joins with the next Update.
  EXPECT_EQ(Run(&ModuleMgr::LateUpdate), "");
  EXPECT_EQ(Frame(), "au cu | cl ");
}

TEST_F(ModuleMgrTest, NoModuleIsRefused) {
  EXPECT_THROW(manager.AddModule(nullptr), std::invalid_argument);
  EXPECT_THROW(manager.RemoveModule(nullptr), std::invalid_argument);
}

TEST_F(ModuleMgrTest, AModuleThatRemovesItselfInItsStartHidesNobody) {
  Add<'a'>();
  const auto s = Add<'s'>();
  Add<'c'>();
  s->onStart = [&] {
    manager.RemoveModule(s);
    Add<'n'>();
  };
  // Unlike Update, Start reaches a module added during the pass: n starts last, and c is not
  // skipped when s leaves the list.
  EXPECT_EQ(Run(&ModuleMgr::Start), "as ss sd cs ns ");
}

}  // namespace
}  // namespace velmora::Utils
