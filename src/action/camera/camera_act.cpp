#include "action/camera/camera_act.h"

#include "scene/level/game_scene.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

bool CameraAct::IsHeros() const {
  const GameScene* scene = Root::SceneImp();
  return scene && Entity() && Entity() == scene->Hero.Get();
}

CameraAct::View CameraAct::View::Of(const ICamera& camera) {
  return {camera.GetCameraControl(), camera.Radius(), camera.Y(), camera.Angle(), camera.Fov(), camera.Offset()};
}

void CameraAct::View::PutBack(ICamera& camera) const {
  if (!IsOf(camera)) return;
  // A transition on its way would go on to its own goal.
  const bool moves = control && control->CurCameraBehaviourType() == ECameraBehaviourType::ESmooth;
  if (moves) camera.StopCameraControlMove();
  camera.SetShift(radius, y, angle);
  camera.Fov(fov);
  camera.Offset(offset);
}

}  // namespace velmora::Engine::Implement
