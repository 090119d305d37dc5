#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <string>
#include <vector>

#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "support/host_test.h"

// Nodes, components, levels and routines are used at random, from inside their own hooks too. Every life must keep its
// order, and everything must come to rest as it should.
namespace velmora::host {
namespace {

int Below(int count) {
  static std::mt19937 random;
  return static_cast<int>(random() % static_cast<unsigned>(count));
}

/// Checks the order of its own hooks, and does something in each.
class Meddler : public Component {
 public:
  Meddler() { ++alive; }
  ~Meddler() override { --alive; }

  void Created() override { Go(!created, &created, true); }
  void SwitchedOn() override { Go(created && !on, &on, true); }
  void SwitchedOff() override { Go(on, &on, false); }
  void Start() override { Go(on && !started, &started, true); }
  void Removed() override { Go(created && !on, &removed, true); }
  void ParentChanged(bool) override { Go(on); }

  Routine Work(int waits) {
    const Local local;
    for (int i = 0; i < waits; ++i) {
      co_await NextFrame{};
      EXPECT_TRUE(Self().ActiveInTree() && !removed);
      Act();
      if (Below(4) == 0) co_await Seconds{0.1f};
      if (Below(4) == 0) co_await EndOfFrame{};
    }
  }

  static void Act();
  static inline bool meddles = false;
  static inline int alive = 0, depth = 0;

  bool created = false, on = false, started = false, removed = false;

 private:
  /// Something that a routine holds: it has its say when the routine ends, however that comes.
  struct Local {
    ~Local() { Act(); }
  };
  void Update() override { Go(on && started); }
  void LateUpdate() override { Go(on && started); }
  void Go(bool isDue, bool* state = nullptr, bool now = true) {
    EXPECT_TRUE(isDue && !removed);
    if (state) *state = now;
    Act();
  }
};

template <class T>
Ref<T> One(const std::vector<Ref<T>>& all) {
  return all.empty() ? Ref<T>() : all[static_cast<size_t>(Below(static_cast<int>(all.size())))];
}

std::vector<Ref<Node>> AllNodes() {
  std::vector<Ref<Node>> all;
  const std::function<void(const Ref<Node>&)> add = [&](const Ref<Node>& node) {
    all.push_back(node);
    for (const Ref<Node>& child : node->Children()) add(child);
  };
  for (int i = 0; i < Scenes().Count(); ++i) {
    for (const Ref<Node>& root : Scenes().At(i)->Roots()) add(root);
  }
  return all;
}

void Use() {
  const std::vector<Ref<Node>> nodes = AllNodes();
  const Ref<Node> node = One(nodes), other = One(nodes);
  if (!node || (Below(3) == 0 && nodes.size() < 30)) {
    Node::Create("n" + std::to_string(Below(9)), Below(2) == 0 ? other : nullptr)->Add<Meddler>();
    return;
  }
  if (Meddler::alive > 80) {  // also the kept ones
    const Ref<Meddler> last = One(FindAll<Meddler>());
    return DestroyNow(last ? &last->Self().Root() : node);
  }
  const Ref<Meddler> part = One(node->GetAll<Meddler>());
  switch (Below(24)) {
    case 0:
      return Destroy(node);
    case 1:
      return DestroyNow(node);
    case 2:
    case 3:
      return node->Active(!node->Active());
    case 4:
    case 5:
      return node->Parent(other, Below(2) == 0);
    case 6:
      return node->Parent({});
    case 7:
      return node->Sibling(Below(5));
    case 8:
      if (nodes.size() < 30) node->Copy(other);
      return;
    case 9:
      node->Add<Meddler>();
      return;
    case 10:
      return Destroy(part);
    case 11:
      return DestroyNow(part);
    case 12:
      return Below(5) == 0 ? Keep(node) : void();
    case 13:
      if (Below(5) == 0) Scenes().Load("street", Below(2) == 0 ? LoadMode::Single : LoadMode::Additive);
      return;
    case 14:
      return Below(5) == 0 ? Destroy(Scenes().Active()) : void();
    case 15:
      if (Below(5) == 0) Scenes().UnloadNow("street");
      return;
    default:
      break;
  }
  if (!part) return;
  switch (Below(8)) {
    case 0:
    case 1:
      return part->Enabled(!part->Enabled());
    case 2:
    case 3:
      if (node->ActiveInTree()) part->Run(part->Work(Below(4)));
      return;
    case 4:
      return part->StopAll();
    case 5:
      return part->After(0.05f, Delegate<void()>::To<&Meddler::Act>());
    case 6:
      return part->Every(0, 0.05f, Delegate<void()>::To<&Meddler::Act>());
    default:
      return part->Cancel(Delegate<void()>::To<&Meddler::Act>());
  }
}

void Meddler::Act() {
  if (!meddles || depth > 3 || Below(3) > 0) return;
  ++depth;
  Use();
  --depth;
}

TEST_F(HostTest, LivesKeepTheirOrderWhateverHappensInTheirHooks) {
  AddLevel("street", [] {
    const Ref<Node> house = Node::Create("house");
    house->Add<Meddler>();
    Node::Create("door", house)->Add<Meddler>();
  });
  for (int round = 0; round < 300; ++round) {
    Meddler::meddles = true;
    for (int i = 0; i < 40; ++i) {
      Use();
      Step(Below(3));
    }
    Meddler::meddles = false;
    Step(3);
    for (const Ref<Node>& node : AllNodes()) {
      const Ref<Node> parent = node->Parent();
      ASSERT_EQ(node->ActiveInTree(), node->Active() && (!parent || parent->ActiveInTree())) << round;
      for (const Ref<Meddler>& part : node->GetAll<Meddler>()) {
        ASSERT_EQ(part->Running(), part->on) << round;
        ASSERT_TRUE(!part->on || part->started) << round;
      }
    }
    ASSERT_FALSE(HasFailure()) << round;
  }
  Meddler::meddles = true;  // at the end of the App, too
}

}  // namespace
}  // namespace velmora::host
