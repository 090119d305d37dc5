/*
 * Registers the developers' switches with the type registry, each with the name that the GM screen
 * shows.
 */
#include "net/gm_toggles.h"

#include "base/describe.h"
#include "protocol/catalogue.h"

namespace velmora::Game {

namespace {

// One call describes one switch: its base class, its single bool field and the display name, which
// is noted on both the field and the type.
template <class T>
void Toggle(const char* fullName, const char* field, bool T::*member, const char* displayName) {
  const UI::ClientGmDisplayNameAttribute name{displayName};
  Describe<T>(fullName).template Base<UI::ClientGmObject>().Field(field, member, name).Note(name);
}

}  // namespace

void DescribeGmCommands() {
  // The base is described ahead of the switches that name it.
  Describe<UI::ClientGmObject>("Game.UI.ClientGmObject");
  Toggle("Game.SetShowMSGLog", "ShouldShow", &SetShowMSGLog::ShouldShow, "是否显示消息包日志");
  Toggle("Game.SetEnableLog", "Enable", &SetEnableLog::Enable, "是否输出日志");
  Toggle("Game.SetEnableLogToFile", "Enable", &SetEnableLogToFile::Enable, "是否输出日志到文件");
  Toggle("Game.PlayerNumSetByServer", "Enable", &PlayerNumSetByServer::Enable, "同场景人数是否由服务器决定");
  Toggle("Game.SetShowHeadUIParam", "ShouldShow", &SetShowHeadUIParam::ShouldShow, "显示名字板参数");
  Toggle("Game.SetShowNPCSN", "ShouldShow", &SetShowNPCSN::ShouldShow, "是否显示NPC SN");

  msg::DescribeGmRequests();
}

}  // namespace velmora::Game
