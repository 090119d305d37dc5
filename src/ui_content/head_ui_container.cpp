#include "ui_content/head_ui_container.h"

#include <algorithm>
#include <stdexcept>

#include "action/camera/i_camera.h"
#include "app/main.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/draw/camera.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "scene/root.h"
#include "ui_content/head_ui_component.h"
#include "ui_content/head_ui_container_panel.h"

namespace velmora {

namespace {

constexpr float smallestMove = 3;  // squared, in units of the layout

Ref<host::Camera> ActorCamera() {
  namespace Arena = Game::Functions::FakeArena;
  if (Arena::IsWorking.SafeInvoke()) return Arena::GetArenaCamera.SafeInvoke();
  const Engine::ICamera* scene = Root::Camera();
  return scene ? scene->Camera() : nullptr;
}

}  // namespace

HeadUIContainer::HeadUIContainer(std::shared_ptr<Game::UI::GameUIComponent> own, Ref<host::Canvas> panelCanvas,
                                 HeadUIContainerPanel& owner)
    : ui(std::move(own)),
      canvas(std::move(panelCanvas)),
      panel(owner),
      raycaster(ui->gameObject->Get<host::Raycaster>()) {
  UpdateScaleFactor();
  CheckRaycaster();
}

void HeadUIContainer::RegisterHeadUI(HeadUIInfoDetail& detail) {
  const auto slot = std::find(managedUI.begin(), managedUI.end(), nullptr);
  if (slot == managedUI.end()) throw std::out_of_range("Container is full");
  if (detail.Container) throw std::invalid_argument("Specified HeadUI is already managed in another container");
  *slot = &detail;
  ++count;
  detail.Container = this;
  detail.IsReady = false;
  CheckRaycaster();
}

void HeadUIContainer::UnRegisterHeadUI(HeadUIInfoDetail& detail) {
  const auto slot = std::find(managedUI.begin(), managedUI.end(), &detail);
  if (slot == managedUI.end()) throw std::out_of_range("Specified HeadUI isn't managed by current container");
  *slot = nullptr;
  --count;
  detail.Container = nullptr;
  CheckRaycaster();
}

void HeadUIContainer::Clear() {
  for (HeadUIInfoDetail* detail : managedUI) {
    if (detail) UnRegisterHeadUI(*detail);
  }
}

void HeadUIContainer::CheckRaycaster() {
  const auto takesPointers = [](const HeadUIInfoDetail* detail) {
    return detail && detail->UIComponent->NeedRayCaster;
  };
  if (raycaster) raycaster->Enabled(std::any_of(managedUI.begin(), managedUI.end(), takesPointers));
}

void HeadUIContainer::UpdateScaleFactor() {
  if (!canvas) return D::error("HeadUIContainer: canvas is null!");
  scaleFactor = canvas->ScaleFactor();
  panelSize = panel.Transform()->Size();
}

bool HeadUIContainer::IsPositionInScreen(Vec2 pos) const {
  return pos.x >= 0 && pos.x < panelSize.x && pos.y >= 0 && pos.y < panelSize.y;
}

void HeadUIContainer::Update() {
  const Ref<host::Camera> camera = ActorCamera();
  if (!camera) return;
  for (HeadUIInfoDetail* detail : managedUI) {
    if (!detail || !detail->UIComponent->Visible() || !detail->UIComponent->Widget()) continue;
    if (detail->IsReady) {
      Place(*detail, *camera);
    } else if (panel.Instantiated < MaximalInstancePerFrame) {
      MoveIn(*detail);
      ++panel.Instantiated;
    }
  }
}

void HeadUIContainer::MoveIn(HeadUIInfoDetail& detail) const {
  const Ref<host::UIRect> rect = detail.UIComponent->Widget();
  rect->Self().Parent(ui->gameObject);
  rect->Self().Scale(Vec3(1));
  rect->At(Parked);
  detail.IsReady = true;
}

void HeadUIContainer::Place(const HeadUIInfoDetail& detail, const host::Camera& camera) const {
  if (!detail.CachedTransform) return;
  Game::UI::HeadUIComponent& head = *detail.UIComponent;
  const Vec3 point = head.NeedFollow ? detail.CachedTransform->Position() + head.BasePosition() : detail.ShowPosition;
  const Vec3 seen = camera.ToScreen(point);
  const Vec2 target = Vec2(seen) / (scaleFactor * Main::CurrentRTRatio());

  host::UIRect& rect = *head.Widget();
  const Vec2 way = target + head.Offset() - rect.At();
  if (glm::dot(way, way) <= smallestMove && !head.ForceRefresh) return;
  head.ForceRefresh = false;
  const bool isInFront = seen.z > 0;
  if (isInFront && IsPositionInScreen(target)) {
    rect.At3(Vec3(target + head.Offset(), 0));
  } else {
    rect.At(Parked);
  }
}

}  // namespace velmora
