#include "net/gm_toggles.h"

#include "base/describe.h"

namespace velmora::Game {

namespace {

template <class T>
void Toggle(const char* fullName, const char* field, bool T::*member) {
  Describe<T>(fullName).template Base<UI::ClientGmObject>().Field(field, member);
}

}  // namespace

void DescribeGmToggles() {
  Describe<UI::ClientGmObject>("Game.UI.ClientGmObject");
  Toggle("Game.SetShowMSGLog", "ShouldShow", &SetShowMSGLog::ShouldShow);
  Toggle("Game.SetEnableLog", "Enable", &SetEnableLog::Enable);
  Toggle("Game.SetEnableLogToFile", "Enable", &SetEnableLogToFile::Enable);
  Toggle("Game.PlayerNumSetByServer", "Enable", &PlayerNumSetByServer::Enable);
  Toggle("Game.SetShowHeadUIParam", "ShouldShow", &SetShowHeadUIParam::ShouldShow);
  Toggle("Game.SetShowNPCSN", "ShouldShow", &SetShowNPCSN::ShouldShow);
}

}  // namespace velmora::Game
