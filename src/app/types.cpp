#include "app/types.h"

#include "action/camera/types.h"
#include "action/types.h"
#include "app/common/base_module.h"
#include "app/script/adapters/interface_adapters.h"
#include "app/script/adapters/ui_adapters.h"
#include "base/describe.h"
#include "core/debug_tools.h"
#include "engine/cache/res_config.h"
#include "host/types.h"
#include "net/gm_toggles.h"
#include "platform/types.h"
#include "render/types.h"
#include "scene/types.h"
#include "ui/types.h"
#include "ui_content/types.h"

namespace velmora {

using namespace Game;

void DescribeAll() {
  if (Types::Of(typeid(BaseModule))) return;
  host::DescribeTypes();
  // Native classes that scripts derive from.
  Describe<BaseModule>("Game.BaseModule").Property<bool>("Enable", &BaseModule::Enable, &BaseModule::Enable);
  DescribeUi();
  DescribeUiContent();
  Describe<ICloneable>("Game.ICloneable");
  DescribeGmCommands();
  Describe<ClientGmObjectAdapter::Adaptor>("Game.ClientGmObjectAdapter.Adaptor").Base<UI::ClientGmObject>();

  ResConfig::Describe();
  DescribeScene();
  DescribeRender();
  DescribeActs();
  DescribeCamera();
  DescribePlatform();

  DescribeDebugTools();
}

}  // namespace velmora
