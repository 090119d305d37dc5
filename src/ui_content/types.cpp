#include "ui_content/types.h"

#include "base/describe.h"
#include "ui_content/cached_components.h"
#include "ui_content/camera_bg_control.h"
#include "ui_content/controller_ext.h"
#include "ui_content/game_actor_avatar.h"
#include "ui_content/gm_ui_logic.h"
#include "ui_content/graphics/game_ui_effect.h"
#include "ui_content/graphics/notch_screen.h"
#include "ui_content/graphics/polygon_ui.h"
#include "ui_content/graphics/text_effects.h"
#include "ui_content/graphics/ui_effect_scale.h"
#include "ui_content/graphics/vertex_graphic.h"
#include "ui_content/guide_hight_light_mask.h"
#include "ui_content/head_ui_component.h"
#include "ui_content/head_ui_container_panel.h"
#include "ui_content/mask3d.h"
#include "ui_content/polygon_click.h"
#include "ui_content/ui_canvas_helper.h"
#include "ui_content/ui_update_position_from_world.h"

namespace velmora {

void DescribeUiContent() {
  CameraBGControl::Describe();
  UICanvasHelper::Describe();
  CachedComponents::Describe();
  ControllerExt::Describe();
  GuideHightLightMask::Describe();
  UIUpdatePositionFromWorld::Describe();
  Describe<Game::UI::HeadUIComponent>("Game.UI.HeadUIComponent").Base<Game::UI::GameUIComponent>();
  HeadUIContainerPanel::Describe();
  PolygonUI::Describe();
  VertexGraphic::Describe();
  PolygonClick::Describe();
  OutlineBold::Describe();
  FastOutline::Describe();
  BoldTextEffect::Describe();
  Mask3D::Describe();
  Mask3DStencilClear::Describe();
  NotchElement::Describe();
  NotchScreenOffset::Describe();
  NotchScreenFit::Describe();
  FullScreenUIOffset::Describe();
  Game::UI::GMUILogic::Describe();

  using namespace Game::UI;
  UIEffectScale::Describe();
  Describe<GameUIEffect>("Game.UI.GameUIEffect").Base<GameUIComponent>();
  Describe<GameActorAvatar>("Game.UI.GameActorAvatar").Base<GameUIComponent>();
  Describe<PlayerActorAvatar>("Game.UI.PlayerActorAvatar").Base<GameActorAvatar>();
}

}  // namespace velmora
