#include "ui/widgets/visibility_widgets.h"

namespace velmora::Game::UI {

void GameUIWithBlackBack::OnInit() {
  GameUIComponent::OnInit();
  Make<GameImage>("Backblackimage")->AddClickCallBack(Bind<&GameUIWithBlackBack::onClickBack>(this));
}

void GameUIWithBlackBack::CloseButtonId(const std::string& id) {
  Make<GameButton>(id)->AddClickCallBack(Bind<&GameUIWithBlackBack::onClickClose>(this));
}

}  // namespace velmora::Game::UI
