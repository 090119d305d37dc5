#include "ui_content/gm_ui_logic.h"

#include <gmock/gmock.h>

#include "app/types.h"
#include "base/text/format.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "host/device/files.h"
#include "host/ui/canvas.h"
#include "host/ui/controls.h"
#include "net/gm_toggles.h"
#include "protocol/msg_base.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_fact.h"

namespace velmora::Game::UI {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// The screen of the sample world, on a canvas without a camera: its units are pixels.
class GmScreenTest : public HostTest {
 protected:
  GmScreenTest() {
    DescribeAll();
    root = host::Build(*host::ReadTextFile(VELMORA_SAMPLE "/bundles/ui/UI-GMTips.prefab"));
    logic->Init(root);
    Step();
    TakeLog(host::LogKind::Error);
    Functions::Net::Send += [this](std::shared_ptr<MsgUtils::msg_base> message) {
      sent = std::to_string(message->_msgid()) + ":";
      for (const uint8_t byte : MsgUtils::Encode(*message)) sent += " " + Format("{0:x2}", static_cast<int>(byte));
    };
  }

  std::vector<std::string> Texts(const char* list) {
    std::vector<std::string> texts;
    for (const Ref<host::Node>& child : root->Find("GMBox")->Find(list)->Children()) {
      if (child->Active()) texts.push_back(child->Get<host::Text>()->text());
    }
    return texts;
  }
  std::vector<std::string> Entries() { return Texts("Center-Box-Left/Scrollview/Panel"); }
  std::vector<std::string> Fields() { return Texts("Center-Box-Right/DaoJuMingZi-Text/fieldGrid"); }

  void Select(const std::string& entry) {
    for (const Ref<host::Text>& text : root->GetAllBelow<host::Text>(false)) {
      if (text->text() == entry) return Tap(text->Self().Position());
    }
    ADD_FAILURE() << entry;
  }
  /// Fills the fields and executes. Answers what has left since.
  std::string Send(const std::vector<std::string>& values) {
    const auto inputs = root->GetAllBelow<host::InputField>(false);
    EXPECT_EQ(inputs.size(), values.size());
    for (size_t i = 0; i < values.size(); ++i) inputs[i]->Content(values[i]);
    Tap(root->Find("GMBox/Bottom-Box/btnZhixing")->Position());
    return std::exchange(sent, {});
  }

  const Screens screens;
  Ref<host::Node> root;
  const std::shared_ptr<GMUILogic> logic = std::make_shared<GMUILogic>();
  std::string sent;
};

TEST_F(GmScreenTest, ListsEveryCommand) {
  EXPECT_THAT(Entries(), ElementsAre("是否显示消息包日志", "是否输出日志", "是否输出日志到文件",
                                     "同场景人数是否由服务器决定", "显示名字板参数", "是否显示NPC SN", "CSGmAddItem",
                                     "CSGmAddExp", "CSGmAddBuff", "CSGmFreeday", "CSGmFinishQuest", "CSGmCmd",
                                     "CSGmAddDrop", "CSGmChangeScence", "CSGmSetMonsterInfo", "Adaptor"));
  EXPECT_THAT(Fields(), ElementsAre("是否显示消息包日志"));
  Select("CSGmFreeday");
  EXPECT_THAT(Fields(), ElementsAre("sign", "start", "end"));
  UILogicFact::VettoInitialize();
  EXPECT_EQ(UILogicFact::GetInfo("UI-GMTips.prefab"), Types::Of(*logic));
}

TEST_F(GmScreenTest, SendsWhatWasTyped) {
  Functions::ClientGM::DealClientGM += [](std::string text) { return text == "fly"; };
  const std::string tip = "请选择命令并添加合适的参数";
  const struct {
    const char* command;
    std::vector<std::string> values;
    const char* sent;  // id and body; none: it was refused
  } cases[] = {{"CSGmAddItem", {"300", "2"}, "1622: 08 ac 02 10 02"},
               {"CSGmAddExp", {"5000000000"}, "9933: 08 80 e4 97 d0 12"},
               {"CSGmAddExp", {"9223372036854775808"}, ""},
               {"CSGmFreeday", {"1", "-1", "0"}, "9935: 08 01 10 ff ff ff ff ff ff ff ff ff 01"},
               {"CSGmFreeday", {"1", "", "0"}, ""},
               {"CSGmAddBuff", {"2147483648"}, ""},
               {"CSGmAddBuff", {"7; drop"}, ""},
               {"CSGmCmd", {"item_add 1 {0}"}, "9937: 0a 0e 69 74 65 6d 5f 61 64 64 20 31 20 7b 30 7d"},
               {"CSGmAddDrop", {"1", "0.5"}, ""}};
  for (const auto& [command, values, expected] : cases) {
    Select(command);
    EXPECT_EQ(Send(values), expected) << command;
    const std::vector<std::string> errors = TakeLog(host::LogKind::Error);
    EXPECT_EQ(errors.size(), *expected ? 0 : 1) << command;
    for (const std::string& error : errors) EXPECT_THAT(error, HasSubstr(tip));
  }
  Select("CSGmCmd");
  EXPECT_EQ(Send({"fly"}), "") << "the scripts have dealt with it";
}

TEST_F(GmScreenTest, RaisesSwitches) {
  std::string raised;
  Events::Common::OnClientGmObject += [&raised](std::shared_ptr<ClientGmObject> object) {
    if (const auto* log = dynamic_cast<SetShowMSGLog*>(object.get())) raised += log->ShouldShow ? "on " : "off ";
    if (dynamic_cast<SetShowNPCSN*>(object.get())) raised += "npc ";
  };
  for (const char* value : {"1", "true", "0"}) EXPECT_EQ(Send({value}), "");
  Select("是否显示NPC SN");
  Send({""});
  Select("Adaptor");
  Send({});
  EXPECT_EQ(raised, "on off off npc ");
}

TEST_F(GmScreenTest, TheGameMayCloseItWhileItLooksAtACommand) {
  FrameMgr& frames = *FrameMgr::Instance();
  host::DestroyNow(root);
  UILogicFact::VettoInitialize();
  Screens::AddLayout("UI-GMTips.prefab", *host::ReadTextFile(VELMORA_SAMPLE "/bundles/ui/UI-GMTips.prefab"));
  frames.ShowFrame("UI-GMTips.prefab");
  Step(2);
  root = frames.GetFrame("UI-GMTips.prefab")->GameObject();
  root->Get<host::Canvas>()->Camera({});
  Step();
  TakeLog(host::LogKind::Error);
  Functions::ClientGM::DealClientGM += [&](const std::string&) {
    frames.HideFrame("UI-GMTips.prefab", {}, true, false, 0);
    return false;
  };
  Select("CSGmCmd");
  EXPECT_EQ(Send({"logout"}), "");
  EXPECT_FALSE(frames.GetFrame("UI-GMTips.prefab"));
}

TEST_F(GmScreenTest, TellsWhatItsLayoutLacks) {
  const Ref<host::Node> other = host::Build(*host::ReadTextFile(VELMORA_SAMPLE "/bundles/ui/UI-GMTips.prefab"));
  other->Find("GMBox/Center-Box-Left/Scrollview/Panel/Template")->Name("Row");
  host::DestroyNow(other->Find("GMBox/Bottom-Box/btnExit"));
  const auto unfinished = std::make_shared<GMUILogic>();
  unfinished->Init(other);
  const std::vector<std::string> told = TakeLog(host::LogKind::Error);
  EXPECT_THAT(told.front(), HasSubstr("UI-GMTips has no control \"GMBox/Bottom-Box/btnExit\""));
  EXPECT_EQ(told.back(), "UI-GMTips, Panel has no template for its children");
}

TEST_F(GmScreenTest, AsksForTheItemOfEverySkill) {
  std::vector<std::string> commands;
  Functions::ClientGM::SendGMCommand += [&commands](std::string text) { commands.push_back(text); };
  GMUILogic::OpenAllSkill();
  ASSERT_EQ(commands.size(), 27);
  EXPECT_EQ(commands.front(), "item_add 30000001 1");
  EXPECT_EQ(commands.back(), "item_add 30000027 1");
}

}  // namespace
}  // namespace velmora::Game::UI
