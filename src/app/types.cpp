#include "app/types.h"

#include "action/camera/types.h"
#include "action/types.h"
#include "app/base_module.h"
#include "app/script/adapters/interface_adapters.h"
#include "base/describe.h"
#include "core/debug_tools.h"
#include "engine/cache/res_config.h"
#include "net/gm_toggles.h"
#include "platform/types.h"
#include "render/types.h"
#include "scene/types.h"
#include "ui/frames/lazy_load_image.h"
#include "ui/frames/lazy_load_reference.h"
#include "ui/frames/lazy_load_text.h"
#include "ui/frames/lazy_res_loader.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_tile_item.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/lists/layout_content_size_fitter.h"
#include "ui/tween/ui_tweener.h"
#include "ui/types.h"
#include "ui/widgets/drag_event_trigger_listener.h"
#include "ui/widgets/game_button.h"
#include "ui/widgets/game_progress_bar.h"

namespace velmora {

using namespace Game;
using namespace Game::UI;

void DescribeAll() {
  // Native classes that scripts derive from.
  Describe<BaseModule>("Game.BaseModule");
  UITweener::Describe();
  DescribeLayoutComponents();
  EventTriggerListener::Describe();
  DragEventTriggerListener::Describe();
  LazyLoadImage::Describe();
  LazyLoadText::Describe();
  LazyResLoader::Describe();
  LazyLoadReference::Describe();
  LayoutContentSizeFitter::Describe();
  Describe<UILogicBase>("Game.UI.UILogicBase");
  Describe<GameUIComponent>("Game.UI.GameUIComponent");
  Describe<GameButton>("Game.UI.GameButton").Base<GameUIComponent>();
  Describe<GameCheckBox>("Game.UI.GameCheckBox").Base<GameUIComponent>();
  Describe<GameLabel>("Game.UI.GameLabel").Base<GameUIComponent>();
  Describe<GameTexture>("Game.UI.GameTexture").Base<GameUIComponent>();
  Describe<GameImage>("Game.UI.GameImage").Base<GameUIComponent>();
  Describe<GameProgressBar>("Game.UI.GameProgressBar").Base<GameUIComponent>();
  Describe<GameUIContainer>("Game.UI.GameUIContainer").Base<GameUIComponent>();
  Describe<GameTile>("Game.UI.GameTile").Base<GameUIContainer>();
  Describe<GameTileLoop>("Game.UI.GameTileLoop").Base<GameTile>();
  Describe<GameTileItem>("Game.UI.GameTileItem").Base<GameUIComponent>();
  Describe<ICloneable>("Game.ICloneable");
  DescribeGmToggles();

  ResConfig::Describe();
  DescribeScene();
  DescribeRender();
  DescribeActs();
  DescribeCamera();
  DescribePlatform();

  DescribeDebugTools();
}

}  // namespace velmora
