#include "core/hub.h"

#include "ui/frames/frame_mgr.h"

namespace velmora::Game::Functions {

std::shared_ptr<Game::UI::UILogicBase> UI::ShowUI(std::string name, Value param, bool withbg, Value openByParam) {
  return Game::UI::FrameMgr::Instance()->ShowFrame(name, param, withbg, openByParam);
}

void UI::HideUI(std::string name, Value returnVal, bool needDestroy, bool clearOpenBy, float destroyDelay) {
  Game::UI::FrameMgr::Instance()->HideFrame(name, returnVal, needDestroy, clearOpenBy, destroyDelay);
  ActionHideUI.SafeInvoke(name);
}

}  // namespace velmora::Game::Functions
