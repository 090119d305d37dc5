#include "host/ui/pointers.h"

#include <algorithm>
#include <limits>
#include <map>

#include "host/app/log.h"
#include "host/draw/camera.h"
#include "host/input/input.h"
#include "host/ui/mask.h"
#include "host/ui/stage.h"

namespace velmora::host {

namespace {

constexpr float dragThreshold = 10;  // pixels

struct Hit {
  Ref<Node> node;
  Ref<Camera> camera;
};

/// Finds what lies on top of a pixel: the last one in the tree on the canvas with the highest order.
class Search {
 public:
  explicit Search(Vec2 pixel) : pixel_(pixel) {}

  Hit Run() {
    for (const Ref<Canvas>& canvas : TheStage().canvases) {
      if (canvas && &canvas->Top() == canvas.Get()) Visit(canvas->Self(), {});
    }
    return found_;
  }

 private:
  struct Plane {
    int order = 0;
    bool catches = false;
    bool cut = false;  // a mask above doesn't reach there
    Ref<Camera> camera;
  };

  void Visit(const Node& node, Plane plane) {
    if (const Ref<Canvas> canvas = node.Get<Canvas>(); canvas && canvas->Running()) {
      if (&canvas->Top() == canvas.Get()) plane.camera = CameraOf(*canvas);
      if (canvas->OwnOrder() || &canvas->Top() == canvas.Get()) {
        plane.order = canvas->Order();
        plane.cut = false;
      }
      const Ref<Raycaster> raycaster = node.Get<Raycaster>();
      plane.catches = raycaster && raycaster->Running();
    }
    if (plane.catches && !plane.cut && plane.order >= order_) {
      for (const Ref<Graphic>& graphic : node.GetAll<Graphic>()) {
        if (!Catches(*graphic, plane.camera)) continue;
        found_ = {&graphic->Self(), plane.camera};
        order_ = plane.order;
      }
    }
    if (const Ref<Mask> mask = node.Get<Mask>(); mask && mask->Cuts()) {
      plane.cut = plane.cut || !UIRect::Of(mask->Self()).Contains(pixel_, plane.camera);
    }
    for (const Ref<Node>& child : node.Children()) {
      if (child->Active()) Visit(*child, plane);
    }
  }

  static Ref<Camera> CameraOf(const Canvas& canvas) {
    return canvas.Mode() == CanvasMode::World && !canvas.Camera() ? Camera::Main() : canvas.Camera();
  }

  bool Catches(Graphic& graphic, const Ref<Camera>& camera) const {
    return graphic.Running() && graphic.Catches() && !graphic.Element().culled &&
           graphic.Area().Contains(pixel_, camera) && graphic.Hit(pixel_, camera);
  }

  const Vec2 pixel_;
  Hit found_;
  int order_ = std::numeric_limits<int>::min();
};

/// Calls all receivers of that kind on the node that run.
template <class Receiver>
void Tell(const Ref<Node>& node, void (Receiver::*hook)(PointerEvent&), PointerEvent& event) {
  if (!node) return;
  for (const Ref<Receiver>& receiver : node->GetAll<Receiver>()) {
    const Ref<Component> component = receiver.template As<Component>();
    if (component && component->Running()) Safely([&] { ((*receiver).*hook)(event); });
  }
}

template <class Receiver>
Ref<Node> NearestWith(Ref<Node> node) {
  while (node && !node->Get<Receiver>()) node = node->Parent();
  return node;
}

class Finger {
 public:
  explicit Finger(const Touch& touch) {
    event_->id = touch.id;
    event_->position = event_->pressPosition = touch.position;
    const Hit hit = Search(touch.position).Run();
    event_->pressCamera = hit.camera;
    event_->under = hit.node;
    event_->pressed = NearestWith<PointerReceiver>(hit.node);
    event_->dragged = NearestWith<DragReceiver>(hit.node);
    event_->mayClick = true;
    Enter();
    Tell(event_->pressed, &PointerReceiver::OnPointerDown, *event_);
  }

  void Move(Vec2 position) {
    MoveTo(position);
    if (!event_->dragging && glm::distance(position, event_->pressPosition) > dragThreshold) {
      event_->dragging = true;
      event_->mayClick = false;
      // From now on the finger belongs to that: what it has pressed is let go.
      if (event_->dragged && event_->dragged != event_->pressed) {
        Tell(std::exchange(event_->pressed, nullptr), &PointerReceiver::OnPointerUp, *event_);
      }
      Tell(event_->dragged, &DragReceiver::OnBeginDrag, *event_);
    }
    if (event_->dragging) Tell(event_->dragged, &DragReceiver::OnDrag, *event_);
  }

  void Release(Vec2 position) {
    MoveTo(position);
    Tell(event_->pressed, &PointerReceiver::OnPointerUp, *event_);
    const Ref<Node> released = NearestWith<PointerReceiver>(event_->under);
    if (event_->mayClick && released == event_->pressed) {
      Tell(event_->pressed, &PointerReceiver::OnPointerClick, *event_);
    }
    if (event_->dragging && event_->dragged) EndDrag(*event_->dragged, *event_);
    event_->dragging = false;
    event_->under = nullptr;
    Enter();
  }

 private:
  void MoveTo(Vec2 position) {
    event_->delta = position - event_->position;
    event_->position = position;
    event_->under = Search(position).Run().node;
    Enter();
  }

  /// Tells the nodes that the pointer has left or come to: the one under it, and those above that.
  void Enter() {
    std::vector<Ref<Node>> now;
    for (Ref<Node> node = event_->under; node; node = node->Parent()) now.push_back(node);
    const auto missingIn = [](const std::vector<Ref<Node>>& nodes) {
      return [&nodes](const Ref<Node>& node) { return std::find(nodes.begin(), nodes.end(), node) == nodes.end(); };
    };
    const std::vector<Ref<Node>> before = std::exchange(entered_, now);
    for (const Ref<Node>& node : before) {
      if (missingIn(now)(node)) Tell(node, &PointerReceiver::OnPointerExit, *event_);
    }
    for (const Ref<Node>& node : now) {
      if (missingIn(before)(node)) Tell(node, &PointerReceiver::OnPointerEnter, *event_);
    }
  }

  std::shared_ptr<PointerEvent> event_ = std::make_shared<PointerEvent>();
  std::vector<Ref<Node>> entered_;
};

}  // namespace

void EndPress(Node& node, PointerEvent& event) {
  Tell(Ref<Node>(&node), &PointerReceiver::OnPointerUp, event);
}

void EndDrag(Node& node, PointerEvent& event) {
  Tell(Ref<Node>(&node), &DragReceiver::OnEndDrag, event);
}

Ref<Node> NodeUnder(Vec2 pixel) {
  return Search(pixel).Run().node;
}

void TouchCanvases() {
  static std::map<int, Finger> fingers;
  for (const Touch& touch : std::vector(Input().Touches())) {
    const auto finger = fingers.find(touch.id);
    if (touch.phase == Touch::Began) {
      fingers.insert_or_assign(touch.id, Finger(touch));
    } else if (finger != fingers.end() && touch.phase == Touch::Moved) {
      finger->second.Move(touch.position);
    } else if (finger != fingers.end() && touch.phase == Touch::Ended) {
      finger->second.Release(touch.position);
      fingers.erase(touch.id);
    }
  }
}

}  // namespace velmora::host
