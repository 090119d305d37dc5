#include "ui_content/ui_update_position_from_world.h"

#include "app/main.h"
#include "base/describe.h"
#include "host/draw/camera.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "render/layer_def.h"
#include "scene/entity/game_object_util.h"
#include "ui/frames/ui_tools.h"
#include "ui_content/head_ui_container.h"

namespace velmora {

void UIUpdatePositionFromWorld::Start() {
  rect_ = Self().Get<host::UIRect>();
  const Ref<host::Node> parent = Self().Parent();
  if (!parent) return;
  rootTransform_ = parent->Parent() ? parent->Parent() : parent;
  canvas_ = parent->Get<host::Canvas>();
}

void UIUpdatePositionFromWorld::Update() {
  if (!rootTransform_ || !canvas_ || !rect_) return;
  if (!ManualUpdate) {
    rootTransform_->Position(Vec3(0));
    rootTransform_->Rotation(Quat(1, 0, 0, 0));
    const Ref<host::Node> followed = rootTransform_->Parent();
    if (!followed) return;
    worldPosition_ = followed->Position();
  }
  if (!uiCamera_) {
    uiCamera_ = UITools::UICamera;
    if (!uiCamera_) return;
    canvas_->Camera(uiCamera_);
    GameObjectUtil::SetLayer(rootTransform_, LayerDef::UI, true);
  }
  if (const Ref<host::Camera> camera = host::Camera::Main()) {
    const Vec3 seen = camera->ToScreen(worldPosition_);
    const bool isInFront = seen.z > 0;
    rect_->At(isInFront ? Vec2(seen) / (canvas_->ScaleFactor() * Main::CurrentRTRatio()) : HeadUIContainer::Parked);
  }
}

void UIUpdatePositionFromWorld::Describe() {
  velmora::Describe<UIUpdatePositionFromWorld>("UIUpdatePositionFromWorld")
      .Base<Component>()
      .Field("ManualUpdate", &UIUpdatePositionFromWorld::ManualUpdate);
}

}  // namespace velmora
