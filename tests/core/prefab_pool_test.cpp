/*
 * Follows pooled objects from spawn to recycle and back. A recycled object is deactivated,
 * detached from its parent and counted under its prefab, and the next spawn hands out the same
 * object, active and at its new position.
 */
#include "core/prefab_pool.h"

#include "support/host_test.h"

namespace velmora::Utils {
namespace {

class Arrow : public host::Component {};

class PrefabPoolTest : public HostTest {
 protected:
  Ref<Arrow> prefab = host::Node::Template("Arrow")->Add<Arrow>();
};

TEST_F(PrefabPoolTest, ReusesWhatWasRecycled) {
  const Ref<Arrow> arrow = PrefabPoolHelper::Spawn(prefab, Vec3(1, 2, 3));
  EXPECT_EQ(arrow->Self().Position(), Vec3(1, 2, 3));
  arrow->Self().Parent(host::Node::Create("Quiver"));
  PrefabPoolHelper::Recycle(arrow);
  EXPECT_FALSE(arrow->Self().Active());
  EXPECT_FALSE(arrow->Self().Parent());
  EXPECT_EQ(PrefabPoolHelper::Count(prefab), 1);

  EXPECT_EQ(PrefabPoolHelper::Spawn(prefab, Vec3(4, 5, 6)), arrow);
  EXPECT_TRUE(arrow->Self().Active());
  EXPECT_EQ(arrow->Self().Position(), Vec3(4, 5, 6));
  EXPECT_EQ(PrefabPoolHelper::Count(prefab), 0);
}

TEST_F(PrefabPoolTest, NeverHandsOutWhatIsGone) {
  const Ref<Arrow> arrow = PrefabPoolHelper::Spawn(prefab);
  PrefabPoolHelper::Recycle(arrow);
  // The second recycle destroys the object and takes it out of the pool, so no later spawn can
  // return it.
  PrefabPoolHelper::Recycle(arrow);
  EXPECT_FALSE(arrow) << "recycled twice: destroyed";
  EXPECT_EQ(PrefabPoolHelper::Count(prefab), 0);

  const Ref<Arrow> forgotten = PrefabPoolHelper::Spawn(prefab);
  EXPECT_TRUE(forgotten);
  // After Clear the pool no longer knows the spawned object, so recycling destroys it instead of
  // storing it.
  PrefabPool::Inst().Clear();
  PrefabPoolHelper::Recycle(forgotten);
  EXPECT_FALSE(forgotten);
}

}  // namespace
}  // namespace velmora::Utils
