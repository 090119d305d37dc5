#include "net/gm_toggles.h"

#include "base/describe.h"
#include "protocol/msg/item.h"
#include "protocol/msg/soul_weapon.h"

namespace velmora::Game {

namespace {

template <class T>
void Toggle(const char* fullName, const char* field, bool T::*member, const char* displayName) {
  const UI::ClientGmDisplayNameAttribute name{displayName};
  Describe<T>(fullName).template Base<UI::ClientGmObject>().Field(field, member, name).Note(name);
}

}  // namespace

void DescribeGmCommands() {
  Describe<UI::ClientGmObject>("Game.UI.ClientGmObject");
  Toggle("Game.SetShowMSGLog", "ShouldShow", &SetShowMSGLog::ShouldShow, "是否显示消息包日志");
  Toggle("Game.SetEnableLog", "Enable", &SetEnableLog::Enable, "是否输出日志");
  Toggle("Game.SetEnableLogToFile", "Enable", &SetEnableLogToFile::Enable, "是否输出日志到文件");
  Toggle("Game.PlayerNumSetByServer", "Enable", &PlayerNumSetByServer::Enable, "同场景人数是否由服务器决定");
  Toggle("Game.SetShowHeadUIParam", "ShouldShow", &SetShowHeadUIParam::ShouldShow, "显示名字板参数");
  Toggle("Game.SetShowNPCSN", "ShouldShow", &SetShowNPCSN::ShouldShow, "是否显示NPC SN");

  using namespace msg;
  Describe<CSGmAddItem>("msg.CSGmAddItem").Field("sn", &CSGmAddItem::sn).Field("num", &CSGmAddItem::num);
  Describe<CSGmAddExp>("msg.CSGmAddExp").Field("exp", &CSGmAddExp::exp);
  Describe<CSGmAddBuff>("msg.CSGmAddBuff").Field("buffSn", &CSGmAddBuff::buffSn);
  Describe<CSGmFreeday>("msg.CSGmFreeday")
      .Field("sign", &CSGmFreeday::sign)
      .Field("start", &CSGmFreeday::start)
      .Field("end", &CSGmFreeday::end);
  Describe<CSGmFinishQuest>("msg.CSGmFinishQuest").Field("questId", &CSGmFinishQuest::questId);
  Describe<CSGmCmd>("msg.CSGmCmd").Field("command", &CSGmCmd::command);
  Describe<CSGmAddDrop>("msg.CSGmAddDrop")
      .Field("producesn", &CSGmAddDrop::producesn)
      .Field("radio", &CSGmAddDrop::radio);
  Describe<CSGmChangeScence>("msg.CSGmChangeScence").Field("scenceId", &CSGmChangeScence::scenceId);
  Describe<CSGmSetMonsterInfo>("msg.CSGmSetMonsterInfo").Field("param", &CSGmSetMonsterInfo::param);
}

}  // namespace velmora::Game
