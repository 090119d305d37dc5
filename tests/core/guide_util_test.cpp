#include "core/guide_util.h"

#include "support/host_test.h"
#include "ui/frames/frame_mgr.h"

namespace velmora {
namespace {

using GuideUtilTest = HostTest;

TEST_F(GuideUtilTest, FollowsNamesAndNumbers) {
  const Ref<host::Node> root = host::Node::Create("UI Root");
  Game::UI::FrameMgr::ResetUIRootForScreen(root);
  const Ref<host::Node> list = host::Node::Create("List", host::Node::Create("Bag", root));
  for (const char* name : {"Template", "pool_item", "a", "b", "Template"}) {
    host::Node::Create("btn", host::Node::Create(name, list));
  }
  const struct {
    const char* id;
    const char* found;  // the name of the parent; none: nothing is found
  } cases[] = {{"Bag/List/a/btn", "a"},  {"Bag/List/#00/btn", "a"}, {"Bag/List/#01/#00", "b"},
               {"#00/#00/#01/btn", "b"}, {"Bag/List/#02", "List"},  {"Bag/List/#1", "Bag"},
               {"Bag/List/#03", ""},     {"Bag/Nothing/#00", ""},   {"Bag/List/#0x", ""}};
  for (const auto& [id, found] : cases) {
    const Ref<host::Node> node = GuideUtil::GetUITransformByID(id);
    EXPECT_EQ(node ? node->Parent()->Name() : "", found) << id;
  }
}

}  // namespace
}  // namespace velmora
