#include "app/types.h"

#include "app/base_module.h"
#include "app/script/adapters/interface_adapters.h"
#include "base/describe.h"
#include "core/debug_tools.h"
#include "engine/cache/res_config.h"
#include "net/gm_toggles.h"
#include "scene/types.h"
#include "ui/game_ui_container.h"
#include "ui/ui_logic_base.h"

namespace velmora {

using namespace Game;
using namespace Game::UI;

void DescribeAll() {
  // Native classes that scripts derive from.
  Describe<BaseModule>("Game.BaseModule");
  Describe<UILogicBase>("Game.UI.UILogicBase");
  Describe<GameUIComponent>("Game.UI.GameUIComponent");
  Describe<GameUIContainer>("Game.UI.GameUIContainer").Base<GameUIComponent>();
  Describe<GameTile>("Game.UI.GameTile").Base<GameUIContainer>();
  Describe<GameTileLoop>("Game.UI.GameTileLoop").Base<GameTile>();
  Describe<ICloneable>("Game.ICloneable");
  DescribeGmToggles();

  ResConfig::Describe();
  DescribeScene();

  DescribeDebugTools();
}

}  // namespace velmora
