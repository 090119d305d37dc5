#include "core/hub.h"

#include "host/app/log.h"
#include "ui/frames/frame_mgr.h"

namespace velmora {

#define HUB_CLASS(space, name) namespace Game::space::name {
#define HUB_SLOT(name, ...) constinit __VA_ARGS__ name;
#define HUB_OPERATION(...)
#define HUB_END }
#include "core/hub_slots.inc"

namespace Game::Functions {

std::shared_ptr<Game::UI::UILogicBase> UI::ShowUI(std::string name, Value param, bool withbg, Value openByParam) {
  return Game::UI::FrameMgr::Instance()->ShowFrame(name, param, withbg, openByParam);
}

void UI::HideUI(std::string name, Value returnVal, bool needDestroy, bool clearOpenBy, float destroyDelay) {
  Game::UI::FrameMgr::Instance()->HideFrame(name, returnVal, needDestroy, clearOpenBy, destroyDelay);
  host::Safely(ActionHideUI, name);  // who hides a screen has more to do
}

}  // namespace Game::Functions

}  // namespace velmora
