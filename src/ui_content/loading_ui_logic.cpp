#include "ui_content/loading_ui_logic.h"

#include "app/main.h"
#include "core/hub.h"

namespace velmora {

void LoadingUILogic::Init(Ref<host::Node> root) {
  root_ = root;
  Provide(true);
}

void LoadingUILogic::ClearDelegate() {
  Provide(false);
}

void LoadingUILogic::Provide(bool on) {
  using Loading = Game::Functions::Loading;
  const auto provide = [on](auto& slot, const auto& handler) { on ? slot += handler : slot -= handler; };
  provide(Loading::SetProgress, Delegate<void(float)>::Bind<&LoadingUILogic::SetProgress>(this));
  provide(Loading::SetFakeProgress, Delegate<void(float)>::Bind<&LoadingUILogic::SetProgress>(this));
  const auto withText = Delegate<void(float, std::string)>::Bind<&LoadingUILogic::SetProgressAndContent>(this);
  provide(Loading::SetProgressAndContent, withText);
  provide(Loading::SetDownProgressAndContent, withText);
  provide(Loading::SetDownProgress,
          Delegate<void(float, int64_t, int64_t)>::Bind<&LoadingUILogic::SetDownProgress>(this));
  provide(Loading::ShowCDNAlert, Delegate<void(int)>::Bind<&LoadingUILogic::ShowCDNAlert>(this));
}

void LoadingUILogic::Show(const LoadingCfg& cfg) {
  hints = cfg.hints;
  content = cfg.content;
}

void LoadingUILogic::Show(float value, const std::string& text) {
  progress = value;
  content = text;
}

}  // namespace velmora
