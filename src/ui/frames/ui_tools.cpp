#include "ui/frames/ui_tools.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "core/hub.h"
#include "host/device/device.h"
#include "host/ui/rect.h"
#include "ui/tween/ui_tweener.h"
#include "ui/widgets/game_ui_component.h"
#include "ui_content/graphics/notch_screen.h"

namespace velmora {

namespace {

constexpr float farthestTip = 400;

/// How far the source's anchored position lies from the point that its side touches.
Vec2 ScaledOffset(const Ref<host::UIRect>& canvas, const Ref<host::UIRect>& panel, UISide side, Vec2 factors) {
  return factors * UITools::GetBoundsOffset(panel->BoundsIn(canvas->Self()), side);
}

Vec2 PointOn(const Ref<host::UIRect>& canvas, const Ref<host::UIRect>& control, UISide side) {
  const Box bounds = control->BoundsIn(canvas->Self());
  return Vec2(bounds.centre) - UITools::GetBoundsOffset(bounds, side);
}

std::map<int, TweenGroup> Grouped(const std::vector<Ref<UITweener>>& tweeners, const UITools::ProcessTweener& process) {
  std::map<int, TweenGroup> groups;
  for (const Ref<UITweener>& tweener : tweeners) {
    const int group = tweener->tweenGroup;
    process(group, tweener);
    groups[group].Tweens().push_back(tweener);
  }
  return groups;
}

}  // namespace

std::map<int, TweenGroup> UITools::GetTweenGroup(const Ref<host::Node>& go, const ProcessTweener& onProcessTweener) {
  return Grouped(go ? go->GetAll<UITweener>() : std::vector<Ref<UITweener>>(), onProcessTweener);
}

std::map<int, TweenGroup> UITools::GetTweenGroup(const Game::UI::GameUIComponent& comp,
                                                 const ProcessTweener& onProcessTweener) {
  return Grouped(comp.GetComponents<UITweener>(), onProcessTweener);
}

Ref<host::Node> UITools::AddChild(Ref<host::Node> parent, const Ref<host::Node>& templ) {
  const Ref<host::Node> child = templ->Copy(std::move(parent));
  child->LocalPosition(Vec3());
  child->LocalRotation(Quat(1, 0, 0, 0));
  return child;
}

std::string UITools::GetFuncName(const Value& obj, std::string_view method) {
  if (obj.IsNone()) return "<null>";
  std::string name = ToText(obj);
  name.erase(0, name.rfind('/') + 1);
  return method.empty() ? name : name + "/" + std::string(method);
}

Vec2 UITools::GetBoundsOffset(const Box& bounds, UISide side) {
  constexpr Vec2 parts[] = {{0, 1}, {1, 1}, {-1, 1}, {1, 0}, {-1, 0}, {0, -1}, {1, -1}, {-1, -1}, {0, 0}};
  const auto index = static_cast<size_t>(side);
  return index < std::size(parts) ? parts[index] * Vec2(bounds.size) * 0.5f : Vec2();
}

void UITools::AnchorTo(const Ref<host::UIRect>& srcCanvasTrans, const Ref<host::UIRect>& srcUITrans, UISide srcSide,
                       const Ref<host::UIRect>& tarCanvasTrans, const Ref<host::UIRect>& tarUITrans, UISide tarSide,
                       Vec2 srcDetla) {
  if (!tarUITrans || tarUITrans == srcUITrans) return;
  srcUITrans->At(PointOn(tarCanvasTrans, tarUITrans, tarSide) +
                 ScaledOffset(srcCanvasTrans, srcUITrans, srcSide, srcDetla));
}

void UITools::AnchorTo_Pro(const Ref<host::UIRect>& srcCanvasTrans, const Ref<host::UIRect>& srcUITrans, UISide srcSide,
                           const Ref<host::UIRect>& tarCanvasTrans, const Ref<host::UIRect>& tarUITrans, UISide tarSide,
                           Vec2 srcDetla) {
  if (!tarUITrans || tarUITrans == srcUITrans) return;
  const float half = srcUITrans->BoundsIn(srcCanvasTrans->Self()).size.x / 2;
  AnchorTo(srcCanvasTrans, srcUITrans, srcSide, tarCanvasTrans, tarUITrans, tarSide, srcDetla);
  const float notch = NotchScreenOffset::GetCurrentOffset().x;
  const float limit = std::max(0.f, std::abs(srcCanvasTrans->Area().x) - half - notch);
  const Vec2 at = srcUITrans->At();
  srcUITrans->At({std::clamp(at.x, -limit, limit), at.y});
}

bool UITools::SetUIArea(const Ref<host::UIRect>& target, const Rect& area, const Ref<host::UIRect>& canvas) {
  const Box bounds = target->BoundsIn(canvas->Self());
  const Vec3 low = bounds.Min(), high = bounds.Max();
  Vec2 shift;
  if (area.x > low.x) {
    shift.x = area.x - low.x;
    // The left side is where the notch is.
    const bool notchLeft = host::Screen().orientation == host::Turned::LandscapeLeft;
    if (notchLeft) shift.x += static_cast<float>(Game::Functions::Setting::GetNotchScreenOffsetPT.SafeInvoke());
  } else if (area.width < high.x) {
    shift.x = area.width - high.x;
  }
  if (area.y > low.y) {
    shift.y = area.y - low.y;
  } else if (area.height < high.y) {
    shift.y = area.height - high.y;
  }
  target->At(target->At() + shift);
  return shift != Vec2();
}

void UITools::EquipTipsAnchorTo(const Ref<host::UIRect>& srcCanvasTrans, const Ref<host::UIRect>& srcUITrans,
                                UISide srcSide, const Ref<host::UIRect>& tarCanvasTrans,
                                const Ref<host::UIRect>& tarUITrans, UISide tarSide, Vec2 srcDetla, const Rect& area,
                                bool) {
  if (!tarUITrans || tarUITrans == srcUITrans) return;
  const Vec2 offset = glm::abs(ScaledOffset(srcCanvasTrans, srcUITrans, srcSide, srcDetla));
  if (std::max(offset.x, offset.y) > farthestTip) return srcUITrans->At(Vec2());
  AnchorTo(srcCanvasTrans, srcUITrans, srcSide, tarCanvasTrans, tarUITrans, tarSide, srcDetla);
  SetUIArea(srcUITrans, area, srcCanvasTrans);
}

}  // namespace velmora
