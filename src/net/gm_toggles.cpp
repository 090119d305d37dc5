#include "net/gm_toggles.h"

#include "base/describe.h"

namespace velmora::Game {

void DescribeGmToggles() {
  Describe<UI::ClientGmObject>("Game.UI.ClientGmObject");
  Describe<SetShowMSGLog>("Game.SetShowMSGLog")
      .Base<UI::ClientGmObject>()
      .Field("ShouldShow", &SetShowMSGLog::ShouldShow);
  Describe<SetEnableLog>("Game.SetEnableLog").Base<UI::ClientGmObject>().Field("Enable", &SetEnableLog::Enable);
  Describe<SetEnableLogToFile>("Game.SetEnableLogToFile")
      .Base<UI::ClientGmObject>()
      .Field("Enable", &SetEnableLogToFile::Enable);
  Describe<PlayerNumSetByServer>("Game.PlayerNumSetByServer")
      .Base<UI::ClientGmObject>()
      .Field("Enable", &PlayerNumSetByServer::Enable);
  Describe<SetShowHeadUIParam>("Game.SetShowHeadUIParam")
      .Base<UI::ClientGmObject>()
      .Field("ShouldShow", &SetShowHeadUIParam::ShouldShow);
  Describe<SetShowNPCSN>("Game.SetShowNPCSN").Base<UI::ClientGmObject>().Field("ShouldShow", &SetShowNPCSN::ShouldShow);
}

}  // namespace velmora::Game
