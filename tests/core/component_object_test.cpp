#include "core/script_component_object.h"

#include <gtest/gtest.h>

#include <string>

namespace velmora::Utils {
namespace {

std::string calls;

struct Lamp : ComponentObject {
  void Update() override { calls += "lamp "; }
  void Dispose() override { calls += "out "; }
};
struct Door : ComponentObject {
  void Update() override { calls += "door "; }
};

TEST(ComponentObjectTest, HandsItsWorkOnInOrder) {
  ComponentObject house;
  house.Update();
  const auto first = house.AddComponent<Lamp>();
  house.AddComponent<Door>();
  house.AddComponent<Lamp>();
  house.Update();
  EXPECT_EQ(calls, "lamp door lamp ");
  EXPECT_EQ(house.GetComponent<Lamp>(), first);
  EXPECT_EQ(house.GetComponents<Lamp>().size(), 2u);

  house.RemoveComponent<Lamp>();
  calls.clear();
  house.Dispose();
  house.Update();
  EXPECT_EQ(calls, "out ");
  EXPECT_EQ(house.GetComponent<Lamp>(), nullptr);
}

}  // namespace
}  // namespace velmora::Utils
