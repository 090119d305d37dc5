#include "core/services/guide_util.h"

#include "host/ui/controls.h"
#include "support/host_test.h"
#include "ui/frames/frame_mgr.h"
#include "ui/widgets/game_ui_component.h"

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

TEST_F(GuideUtilTest, LeavesOnlyTheTargetTouchable) {
  const Ref<host::Node> root = host::Node::Create("UI Root");
  Game::UI::FrameMgr::ResetUIRootForScreen(root);
  const auto add = [&root](const char* name) {
    const Ref<host::Node> node = host::Node::Create(name, root);
    node->Add<host::Image>();
    return node;
  };
  const Ref<host::Node> picture = add("picture"), decoration = add("decoration"), target = add("target");
  const Ref<host::Node> buy = add("buy"), soldOut = add("soldOut"), check = add("check");
  decoration->Get<host::Graphic>()->Catches(false);
  for (const auto& node : {buy, soldOut, target}) node->Add<host::Button>();
  soldOut->Get<host::Button>()->Interactable(false);
  const auto widget = std::make_shared<Game::UI::GameUIComponent>();
  widget->gameObject = host::Node::Create("tick", root);
  widget->gameObject->Add<host::Toggle>()->check = check->Get<host::Graphic>();

  // What takes pointers, and the buttons that work.
  const auto touchable = [&root] {
    std::string names;
    for (const auto& graphic : root->GetAllBelow<host::Graphic>()) {
      if (graphic->Catches()) names += graphic->Self().Name() + " ";
    }
    names += "|";
    for (const auto& button : root->GetAllBelow<host::Button>()) {
      if (button->Interactable()) names += " " + button->Self().Name();
    }
    return names;
  };
  const std::string before = touchable();
  const int first = GuideUtil::InvalidRaycastTarget(target, widget.get());
  EXPECT_EQ(touchable(), "target check | target");
  const int second = GuideUtil::InvalidRaycastTarget();
  EXPECT_EQ(second, first + 1);
  EXPECT_EQ(touchable(), "|");
  GuideUtil::ValidateCollider(second + 1);
  GuideUtil::ValidateCollider(second);
  EXPECT_EQ(touchable(), "target check | target") << "the first call still holds";
  host::Destroy(picture);
  GuideUtil::ValidateCollider(first);
  EXPECT_EQ("picture " + touchable(), before) << "a button that the game has switched off stays off";
}

}  // namespace
}  // namespace velmora
