#include "ui/frames/lazy_load_reference.h"

#include "base/describe.h"

namespace velmora::Game::UI {

void LazyLoadReference::Describe() {
  velmora::Describe<LazyLoadReference>("Game.UI.LazyLoadReference")
      .Base<host::Component>()
      .Field("EffectLoadOver", &LazyLoadReference::EffectLoadOver)
      .Field("Refs", &LazyLoadReference::Refs);
}

}  // namespace velmora::Game::UI
