/*
 * Checks that a Ref follows the life of a Tracked object and not its memory. It reads as none
 * after EndLife, even while the object still stands there, and after destruction.
 */
#include "base/tracked.h"

#include <gtest/gtest.h>

namespace velmora {
namespace {

struct Lamp : Tracked {
  void Break() { EndLife(); }
  int light = 1;
};

TEST(RefTest, ReadsAsNoneOnceTheLifeHasEnded) {
  Lamp lamp;
  const Ref<Lamp> before(&lamp);
  const uint64_t id = lamp.Id();
  EXPECT_EQ(before->light, 1);
  lamp.Break();
  EXPECT_FALSE(before);
  EXPECT_FALSE(Ref<Lamp>(&lamp)) << "a reference taken afterwards";
  EXPECT_EQ(before, nullptr);
  EXPECT_THROW((void)before->light, Missing);
  EXPECT_EQ(lamp.Id(), id);
}

TEST(RefTest, OfADeadObjectBecomesOneToItsVirtualBase) {
  struct Interface {
    virtual ~Interface() = default;
  };
  struct Object : Tracked, virtual Interface {};
  auto object = std::make_unique<Object>();
  const Ref<Object> seen(object.get());
  EXPECT_TRUE(Ref<Interface>(seen));
  object.reset();
  // Finding a virtual base reads the object itself, so the conversion must first ask whether it
  // still lives.
  EXPECT_FALSE(Ref<Interface>(seen));
}

TEST(RefTest, ACopyIsALifeOfItsOwn) {
  Lamp lamp;
  const Ref<Lamp> seen(&lamp);
  Lamp copy = lamp;
  EXPECT_NE(copy.Id(), lamp.Id());
  lamp.Break();
  // Assignment brings no new life: references to lamp stay none.
  lamp = copy;
  EXPECT_FALSE(seen);
  EXPECT_TRUE(Ref<Lamp>(&copy));
}

}  // namespace
}  // namespace velmora
