/*
 * Keeps head widgets in a fixed set of slots and puts them where their actors appear on the
 * screen. A registered one is first moved under the container's object, a few per frame, and
 * placed from a later `Update` on. The slots hold plain pointers, so a detail has to be
 * unregistered before it goes away. Slot, `count_` and `detail.Container` change together.
 */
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
    : ui_(std::move(own)),
      canvas_(std::move(panelCanvas)),
      panel_(owner),
      raycaster_(ui_->gameObject->Get<host::Raycaster>()) {
  UpdateScaleFactor();
  CheckRaycaster();
}

void HeadUIContainer::RegisterHeadUI(HeadUIInfoDetail& detail) {
  // A free slot is a null one. Both checks come before the first write, so a throw leaves
  // container and detail as they were.
  const auto slot = std::find(managed_.begin(), managed_.end(), nullptr);
  if (slot == managed_.end()) throw std::out_of_range("Container is full");
  if (detail.Container) throw std::invalid_argument("Specified HeadUI is already managed in another container");
  *slot = &detail;
  ++count_;
  detail.Container = this;
  // Even a widget that was ready elsewhere must first be moved under this container's object.
  detail.IsReady = false;
  CheckRaycaster();
}

void HeadUIContainer::UnRegisterHeadUI(HeadUIInfoDetail& detail) {
  const auto slot = std::find(managed_.begin(), managed_.end(), &detail);
  if (slot == managed_.end()) throw std::out_of_range("Specified HeadUI isn't managed by current container");
  *slot = nullptr;
  --count_;
  detail.Container = nullptr;
  CheckRaycaster();
}

void HeadUIContainer::Clear() {
  for (HeadUIInfoDetail* detail : managed_) {
    // This empties the slot without shifting the others, so the loop can go on.
    if (detail) UnRegisterHeadUI(*detail);
  }
}

void HeadUIContainer::CheckRaycaster() {
  const auto takesPointers = [](const HeadUIInfoDetail* detail) {
    return detail && detail->UIComponent->NeedRayCaster;
  };
  // Looked at only when a head comes or goes, so that `NeedRayCaster` has no effect if it is
  // changed in between.
  if (raycaster_) raycaster_->Enabled(std::any_of(managed_.begin(), managed_.end(), takesPointers));
}

// `Place` works with these stored values, so this has to be called again when the canvas or the
// panel changes size.
void HeadUIContainer::UpdateScaleFactor() {
  if (!canvas_) return D::error("HeadUIContainer: canvas is null!");
  scaleFactor_ = canvas_->ScaleFactor();
  panelSize_ = panel_.Transform()->Size();
}

bool HeadUIContainer::IsPositionInScreen(Vec2 pos) const {
  return pos.x >= 0 && pos.x < panelSize_.x && pos.y >= 0 && pos.y < panelSize_.y;
}

void HeadUIContainer::Update() {
  const Ref<host::Camera> camera = ActorCamera();
  if (!camera) return;
  for (HeadUIInfoDetail* detail : managed_) {
    if (!detail || !detail->UIComponent->Visible() || !detail->UIComponent->Widget()) continue;
    if (detail->IsReady) {
      Place(*detail, *camera);
    } else if (panel_.Instantiated < MaximalInstancePerFrame) {
      // The count belongs to the panel, so its containers share one allowance. A head that finds
      // it used up tries again in the next `Update`.
      MoveIn(*detail);
      ++panel_.Instantiated;
    }
  }
}

void HeadUIContainer::MoveIn(HeadUIInfoDetail& detail) const {
  const Ref<host::UIRect> rect = detail.UIComponent->Widget();
  rect->Self().Parent(ui_->gameObject);
  rect->Self().Scale(Vec3(1));
  rect->At(Parked);
  detail.IsReady = true;
}

void HeadUIContainer::Place(const HeadUIInfoDetail& detail, const host::Camera& camera) const {
  if (!detail.CachedTransform) return;
  Game::UI::HeadUIComponent& head = *detail.UIComponent;
  const Vec3 point = head.NeedFollow ? detail.CachedTransform->Position() + head.BasePosition() : detail.ShowPosition;
  const Vec3 seen = camera.ToScreen(point);
  // From pixels to units of the layout: x = 960 at a scale of 1.5 and a ratio of 0.8 becomes 960 /
  // 1.2 = 800.
  const Vec2 target = Vec2(seen) / (scaleFactor_ * Main::CurrentRTRatio());

  host::UIRect& rect = *head.Widget();
  const Vec2 way = target + head.Offset() - rect.At();
  // A move by (1, 1) has the square 2 and is left out, which spares the canvas small changes; one
  // by (2, 0) has 4 and counts.
  if (glm::dot(way, way) <= smallestMove && !head.ForceRefresh) return;
  head.ForceRefresh = false;
  // A point behind the camera can also project into the screen's area, so the position alone is
  // not enough.
  const bool isInFront = seen.z > 0;
  // Tested without the offset: the head goes when its actor's point leaves the screen, even if the
  // widget itself would still be on it.
  if (isInFront && IsPositionInScreen(target)) {
    rect.At3(Vec3(target + head.Offset(), 0));
  } else {
    rect.At(Parked);
  }
}

}  // namespace velmora
