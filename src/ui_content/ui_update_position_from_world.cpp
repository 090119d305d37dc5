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
  mCachedTrans = Self().Get<host::UIRect>();
  const Ref<host::Node> parent = Self().Parent();
  if (!parent) return;
  rootTransform = parent->Parent() ? parent->Parent() : parent;
  canvas = parent->Get<host::Canvas>();
}

void UIUpdatePositionFromWorld::Update() {
  if (!rootTransform || !canvas || !mCachedTrans) return;
  if (!ManualUpdate) {
    rootTransform->Position(Vec3(0));
    rootTransform->Rotation(Quat(1, 0, 0, 0));
    const Ref<host::Node> followed = rootTransform->Parent();
    if (!followed) return;
    mWorldPosition = followed->Position();
  }
  if (!mUICamera) {
    mUICamera = UITools::UICamera;
    if (!mUICamera) return;
    canvas->Camera(mUICamera);
    GameObjectUtil::SetLayer(rootTransform, LayerDef::UI, true);
  }
  if (const Ref<host::Camera> camera = host::Camera::Main()) {
    const Vec3 seen = camera->ToScreen(mWorldPosition);
    const bool isInFront = seen.z > 0;
    mCachedTrans->At(isInFront ? Vec2(seen) / (canvas->ScaleFactor() * Main::CurrentRTRatio())
                               : HeadUIContainer::Parked);
  }
}

void UIUpdatePositionFromWorld::Describe() {
  velmora::Describe<UIUpdatePositionFromWorld>("UIUpdatePositionFromWorld")
      .Base<Component>()
      .Field("ManualUpdate", &UIUpdatePositionFromWorld::ManualUpdate);
}

}  // namespace velmora
