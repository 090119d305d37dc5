/*
 * Builds small trees of nodes and checks their geometry, their order, the searches through them
 * and what copying does. A test component with described fields and one that isn't described shows
 * which state a copy or renewal carries over and how references inside the tree are redirected.
 * Most effects can be read at once, while destroyed objects and sent messages are followed by a
 * Step that finishes them.
 */
#include <gmock/gmock.h>

#include "base/describe.h"
#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "support/host_test.h"

// Nodes: where they stand, how they are found, what a copy takes along.
namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Not a component itself, so finding one by this type proves that searches also go by interface.
struct Greeter {
  virtual ~Greeter() = default;
  virtual std::string Greet() const = 0;
};

class Door : public Component, public Greeter {
 public:
  std::string Greet() const override { return greeting; }
  void Hear(const std::string& text) { greeting = text; }
  static void Describe() {
    // The namespace is needed, since the member function of the same name hides the template here.
    velmora::Describe<Door>("Test.Door")
        .Field("width", &Door::width)
        .Field("handle", &Door::handle)
        .Field("neighbour", &Door::neighbour)
        .Method("Hear", &Door::Hear);
  }

  int width = 1;
  std::string greeting = "hello";  // not described
  Ref<Node> handle;
  Ref<Door> neighbour;
};
// Has no description of its own and is found wherever a Door is asked for.
class SlidingDoor : public Door {};

class TreeTest : public HostTest {
 protected:
  static void SetUpTestSuite() { Door::Describe(); }
};

// Compares by distance, because turning by angles leaves small rounding errors.
testing::Matcher<Vec3> IsNear(Vec3 v) {
  return testing::Truly([v](Vec3 other) { return glm::distance(v, other) < 1e-4f; });
}

TEST_F(TreeTest, PlacesFollowTheParents) {
  const Ref<Node> ship = Node::Create("ship"), mast = Node::Create("mast", ship);
  ship->Position({10, 0, 0});
  ship->Angles({0, 90, 0});
  ship->Scale({2, 2, 2});
  mast->LocalPosition({0, 1, 3});
  // The local place (0, 1, 3) doubles to (0, 2, 6), turns to (6, 2, 0) and moves by 10 in x.
  EXPECT_THAT(mast->Position(), IsNear({16, 2, 0}));  // a turn about y takes +z to +x
  EXPECT_THAT(mast->Forward(), IsNear({1, 0, 0}));
  EXPECT_THAT(mast->PointToWorld({0, 0, 1}), IsNear({18, 2, 0}));
  EXPECT_THAT(mast->PointToLocal({18, 2, 0}), IsNear({0, 0, 1}));
  EXPECT_THAT(Vec3(mast->ToWorld() * Vec4(0, 0, 1, 1)), IsNear({18, 2, 0}));
  EXPECT_THAT(Vec3(mast->ToLocal() * Vec4(18, 2, 0, 1)), IsNear({0, 0, 1}));
  EXPECT_THAT(mast->TurnToLocal({1, 0, 0}), IsNear({0, 0, 1}));

  mast->Position({0, 0, 0});
  // The same way back: from (-10, 0, 0) relative to the ship, turned back to (0, 0, -10) and
  // halved.
  EXPECT_THAT(mast->LocalPosition(), IsNear({0, 0, -5}));
  for (const Vec3& nowhere : {Vec3(0, NAN, 0), Vec3(INFINITY, 0, 0)}) mast->Position(nowhere);
  EXPECT_THAT(mast->LocalPosition(), IsNear({0, 0, -5})) << "it stays where it is";
  // Straight up is the awkward direction, as it runs parallel to the usual up vector.
  mast->LookAt({0, 5, 0});
  EXPECT_THAT(mast->Forward(), IsNear({0, 1, 0}));
  mast->Angles({0, 0, 0});
  mast->Turn({0, 45, 0});
  EXPECT_THAT(mast->Angles(), IsNear({0, 45, 0}));

  ship->Scale({0, 1, 1});  // flat: nothing to divide by
  EXPECT_EQ(ship->PointToLocal({1, 2, 3}).x, 0);
}

TEST_F(TreeTest, ANewParentKeepsTheWorldPlaceUnlessToldOtherwise) {
  const Ref<Node> a = Node::Create("a"), b = Node::Create("b"), child = Node::Create("child", a);
  a->Position({1, 2, 3});
  b->Position({5, 5, 5});
  b->Angles({0, 90, 0});
  b->Scale({2, 2, 2});
  child->Parent(b);
  EXPECT_THAT(child->Position(), IsNear({1, 2, 3}));
  EXPECT_THAT(child->Forward(), IsNear({0, 0, 1}));
  // The parent doubles everything, so half the size keeps the child as large as it was.
  EXPECT_THAT(child->Scale(), IsNear({0.5f, 0.5f, 0.5f}));
  child->LocalPosition({1, 0, 0});
  // With false the local values stay and the world place changes instead, here to the local (1, 0,
  // 0).
  child->Parent(nullptr, false);
  EXPECT_EQ(child->Position(), Vec3(1, 0, 0));

  child->Parent(b);
  // Child already hangs below b, so this would close a ring. The request is ignored and b remains
  // a root.
  b->Parent(child);  // a node cannot hang below itself
  b->Parent(b);
  EXPECT_EQ(b->Parent(), nullptr);
  EXPECT_EQ(&child->Root(), b.Get());
}

TEST_F(TreeTest, SiblingsKeepTheOrderThatTheyAreGiven) {
  const Ref<Node> parent = Node::Create("parent");
  const auto names = [&] {
    std::string all;
    for (const Ref<Node>& child : parent->Children()) all += child->Name();
    return all;
  };
  for (const char* name : {"a", "b", "c", "d"}) Node::Create(name, parent);
  parent->Find("a")->Sibling(2);
  // The index counts in the finished order: a ends up at place 2.
  EXPECT_EQ(names(), "bcad");
  parent->Find("d")->Sibling(1);
  EXPECT_EQ(names(), "bdca");
  parent->Find("c")->First();
  parent->Find("d")->Last();
  // An index beyond the end means the last place.
  parent->Find("b")->Sibling(99);
  EXPECT_EQ(names(), "cadb");
  EXPECT_EQ(parent->Find("a")->Sibling(), 1);
}

TEST_F(TreeTest, FindsByPathAndByClass) {
  const Ref<Node> hall = Node::Create("hall");
  const Ref<Node> west = Node::Create("wing", hall), east = Node::Create("wing", hall);
  const Ref<Node> room = Node::Create("room", east);
  const Ref<Door> door = room->Add<SlidingDoor>();
  // Of two children with the same name the first one wins.
  EXPECT_EQ(hall->Find("wing"), west);
  // The first wing has no room, so the search must go on to the second instead of giving up there.
  EXPECT_EQ(hall->Find("wing/room"), room);
  // Each part of a path names a direct child, and empty parts match nothing.
  for (const char* none : {"", "room", "/wing", "wing//room"}) EXPECT_FALSE(hall->Find(none)) << none;

  EXPECT_EQ(hall->GetBelow<Greeter>()->Greet(), "hello");
  EXPECT_EQ(room->Get<Door>(), door);
  EXPECT_FALSE(hall->Get<Door>());
  room->GetAbove<Door>()->width = 3;
  EXPECT_EQ(FindOne<SlidingDoor>()->width, 3);
  EXPECT_EQ(FindNode("hall/wing/room"), room);
  // Unlike Find on a node, this search lets the path begin below a root.
  EXPECT_EQ(FindNode("wing/room"), room);

  east->Active(false);
  // A search from a node by path or class includes inactive nodes unless told otherwise, while the
  // searches through the whole scene leave them out.
  EXPECT_EQ(hall->Find("wing/room"), room);
  EXPECT_EQ(hall->GetBelow<Door>(), door);
  EXPECT_FALSE(hall->GetBelow<Door>(false) || FindOne<Door>() || FindNode("room") || FindNode("wing/room"));
  EXPECT_THAT(FindAll<Door>(), IsEmpty());
}

TEST_F(TreeTest, ACopyIsWholeAndLeadsIntoItself) {
  // Templates take no part in the scene: their components don't run and searches don't find them.
  const Ref<Node> original = Node::Template("door");
  const Ref<Node> knob = Node::Create("knob", original), outside = Node::Create("outside");
  const Ref<Door> door = original->Add<Door>(), other = knob->Add<Door>();
  door->width = 7;
  door->greeting = "changed";
  door->handle = knob;
  door->neighbour = other;
  other->handle = outside;
  other->Enabled(false);
  knob->Tag("small");
  knob->LocalPosition({1, 2, 3});
  EXPECT_FALSE(door->Running() || FindOne<Door>() || FindNode("door"));

  const Ref<Node> copy = original->Copy(Vec3(5, 0, 0), AngleAxis(90, {0, 1, 0}));
  EXPECT_EQ(copy->Name(), "door copy");
  EXPECT_EQ(copy->Position(), Vec3(5, 0, 0));
  const Ref<Door> copied = copy->Get<Door>();
  EXPECT_TRUE(copied->Running());
  EXPECT_EQ(copied->width, 7);
  // Only described fields are copied; this one keeps what a new Door starts with.
  EXPECT_EQ(copied->greeting, "hello");
  const Ref<Node> copiedKnob = copy->Find("knob");
  // References to something inside the original lead to its counterpart in the copy, and those to
  // outside nodes stay as they are.
  EXPECT_EQ(copied->handle, copiedKnob);
  EXPECT_EQ(copied->neighbour, copiedKnob->Get<Door>());
  EXPECT_EQ(copied->neighbour->handle, outside);
  EXPECT_FALSE(copied->neighbour->Enabled());
  EXPECT_EQ(copiedKnob->Tag(), "small");
  EXPECT_EQ(copiedKnob->LocalPosition(), Vec3(1, 2, 3));

  original->Active(false);
  // No frame passes before the copy is made, yet the destroyed knob must neither be copied nor be
  // referred to.
  Destroy(knob);
  const Ref<Node> hidden = original->Copy(outside);
  EXPECT_FALSE(hidden->Active() || hidden->Get<Door>()->handle);
  EXPECT_EQ(hidden->ChildCount(), 0u);
  EXPECT_EQ(hidden->Parent(), outside);
}

TEST_F(TreeTest, ARenewedNodeIsLikeACopyInItsPlace) {
  const Ref<Node> original = Node::Template("door"), knob = Node::Create("knob", original);
  original->Add<Door>()->handle = knob;
  const Ref<Node> house = Node::Create("house"), used = original->Copy(house);
  const Ref<Door> before = used->Get<Door>();
  const Ref<Node> shed = Node::Create("shed", used);
  used->Find("knob")->Scale({2, 2, 2});
  used->Add<Door>();
  used->Layer(5);
  Destroy(before);
  // Everything done to the copy since it was made is undone: the additional child and door go, the
  // destroyed door is replaced, and scale and layer return to the original's. Only its place in
  // the tree stays.
  used->Renew(*original);
  Step();
  EXPECT_EQ(used->Parent(), house);
  EXPECT_EQ(used->Layer(), 0);
  EXPECT_FALSE(before || shed);
  ASSERT_EQ(used->GetAll<Door>().size(), 1u);
  ASSERT_EQ(used->ChildCount(), 1u);
  EXPECT_TRUE(used->Get<Door>()->Running());
  EXPECT_EQ(used->Get<Door>()->handle, used->Child(0));
  EXPECT_EQ(used->Child(0)->Scale(), Vec3(1, 1, 1));
}

TEST_F(TreeTest, ComponentsAreAddedByDescription) {
  const Ref<Node> node = Node::Create("node");
  const Ref<Component> door = node->Add(*Types::Named("Test.Door"));
  EXPECT_EQ(node->Get<Door>(), door);
  EXPECT_EQ(node->Copy()->GetAll<Door>().size(), 1u);
}

TEST_F(TreeTest, AssetsMayBeDestroyedWhoeverOwnsThem) {
  struct Asset : Object {};
  const Ref<Asset> held = Held(std::make_shared<Asset>());
  auto owned = std::make_shared<Asset>();
  const Ref<Asset> seen = owned.get();
  Destroy(held);
  Destroy(seen);
  // The last owner lets go between Destroy and the frame that follows, so Step must cope with an
  // object that no longer exists.
  owned.reset();
  EXPECT_FALSE(held || seen);
  Step();
}

TEST_F(TreeTest, SendCallsTheDescribedMethodInTheNextFrame) {
  const Ref<Door> a = Node::Create("bridge")->Add<Door>(), b = a->Self().Add<Door>();
  // Both doors sit on the node called bridge and both hear it. An unknown method or node is passed
  // over without an exception.
  Send("bridge", "Hear", "news");
  Send("bridge", "Shout", "news");
  Send("nobody", "Hear", "news");
  EXPECT_EQ(a->greeting, "hello");
  Step();
  EXPECT_EQ(a->greeting + b->greeting, "newsnews");
}

}  // namespace
}  // namespace velmora::host
