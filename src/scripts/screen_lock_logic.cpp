#include "scripts/screen_lock_logic.h"

#include "base/describe.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"

namespace velmora::Game::UI {

void ScreenLockLogic::OnInit() {
  auto& self = Base<UILogicBase>();
  self.OnInit();
  self.SetCloseBtnID("Glass");
}

void ScreenLockLogic::Describe() {
  velmora::Describe<ScreenLockLogic>("Game.UI.ScreenLockLogic")
      .Script()
      .Extends<UILogicBase>()
      .Note(UILogicHandler{"UI-ScreenLock.prefab"});
}

}  // namespace velmora::Game::UI
