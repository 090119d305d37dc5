#include "ui/frames/show_tweens.h"

namespace velmora::Game::UI {

void ShowTweens::Collect(const Ref<host::Node>&) {}
float ShowTweens::PlayShow(float) {
  return 0;
}
float ShowTweens::PlayHide() {
  return 0;
}
void ShowTweens::Stop() {}
void ShowTweens::FinishPositions() {}

}  // namespace velmora::Game::UI
