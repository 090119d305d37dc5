#include "ui/tween/tween_places.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/dice.h"
#include "ui/tween/simple_bezier.h"

namespace velmora {

namespace {

Vec3 PlaceOf(const host::Node& node, bool worldSpace) {
  if (worldSpace) return node.Position();
  const auto rect = node.Get<host::UIRect>();
  return rect ? rect->At3() : node.LocalPosition();
}

void Put(host::Node& node, bool worldSpace, Vec3 place) {
  if (worldSpace) return node.Position(place);
  if (const auto rect = node.Get<host::UIRect>()) return rect->At3(place);
  node.LocalPosition(place);
}

}  // namespace

Vec3 TweenPosition::value() const {
  return PlaceOf(Self(), worldSpace);
}
void TweenPosition::value(Vec3 place) {
  Put(Self(), worldSpace, place);
}
Vec3 TweenCurve::value() const {
  return PlaceOf(Self(), worldSpace);
}
void TweenCurve::value(Vec3 place) {
  Put(Self(), worldSpace, place);
}
Vec3 TweenHp::value() const {
  return PlaceOf(Self(), worldSpace);
}
void TweenHp::value(Vec3 place) {
  Put(Self(), worldSpace, place);
}

void TweenRotation::OnUpdate(float factor, bool) {
  value(Lerp(from, to, std::clamp(factor, 0.f, 1.f)));
}

void TweenTransform::OnUpdate(float factor, bool isFinished) {
  if (!to) return;
  host::Node& node = Self();
  if (!std::exchange(remembered, true)) {
    place = node.Position();
    rotation = node.Rotation();
    scale = node.Scale();
  }
  const auto mix = [factor](Vec3 a, Vec3 b) { return a * (1 - factor) + b * factor; };
  node.Position(mix(from ? from->Position() : place, to->Position()));
  node.Scale(mix(from ? from->Scale() : scale, to->Scale()));
  node.Rotation(Slerp(from ? from->Rotation() : rotation, to->Rotation(), factor));
  if (isFinished && parentWhenFinished) node.Parent(to);
}

Ref<TweenTransform> TweenTransform::Begin(const Ref<host::Node>& go, float duration, Ref<host::Node> from,
                                          Ref<host::Node> to) {
  const Ref<TweenTransform> tweener = UITweener::Begin<TweenTransform>(go, duration);
  tweener->from = std::move(from);
  tweener->to = std::move(to);
  tweener->remembered = false;
  if (duration <= 0) {
    tweener->Sample(1, true);
    tweener->Enabled(false);
  }
  return tweener;
}

void TweenCurve::Started() {
  realMid = mid;
  realTo = to;
  if (mQuadrant == 2 || mQuadrant == 3) {
    realMid.x = -realMid.x;
    realTo.x = -realTo.x;
  }
}

void TweenCurve::OnUpdate(float factor, bool) {
  value(SimpleBezier::Calc(factor, from, realMid, realTo));
}

void TweenHp::Started() {
  const bool left = mQuadrant == 2 || mQuadrant == 3, down = mQuadrant == 3 || mQuadrant == 4;
  if (!useRandomTo) {
    randomTo = to;
  } else if (mQuadrant >= 1 && mQuadrant <= 4) {
    const auto draw = [](float low, float high, float centre, bool mirrored) {
      return mirrored ? host::Random().Between(2 * centre - low, 2 * centre - high) : host::Random().Between(low, high);
    };
    randomTo.x = draw(randomToMin.x, randomToMax.x, from.x, left);
    randomTo.y = draw(randomToMin.y, randomToMax.y, from.y, down);
  }
  endPos = randomTo + Vec3(0, useRandomTo && down ? -deltaY : deltaY, 0);
}

void TweenHp::OnUpdate(float factor, bool) {
  const float leaves = lerpAmount + pauseAmount;
  if (factor <= lerpAmount) {
    const float part = lerpAmount > 0 ? factor / lerpAmount : 1;
    value(from * (1 - part) + randomTo * part);
    lastValue = value();
  } else if (factor < leaves) {
    value(lastValue);
  } else {
    const float part = leaves < 1 ? (factor - leaves) / (1 - leaves) : 1;
    value(lastValue * (1 - part) + endPos * part);
  }
}

std::vector<Vec3> SimpleBezier::CalcPath(std::span<const Vec3> p, int segmentsPerCurve) {
  std::vector<Vec3> path;
  for (size_t i = 0; i + 3 < p.size(); i += 3) {
    if (i == 0) path.push_back(p[0]);
    for (int s = 1; s <= segmentsPerCurve; ++s) {
      path.push_back(
          Calc(static_cast<float>(s) / static_cast<float>(segmentsPerCurve), p[i], p[i + 1], p[i + 2], p[i + 3]));
    }
  }
  return path;
}

// --- For layouts

void TweenPosition::Describe() {
  velmora::Describe<TweenPosition>("TweenPosition")
      .Base<UITweener>()
      .Field("from", &TweenPosition::from)
      .Field("to", &TweenPosition::to)
      .Field("worldSpace", &TweenPosition::worldSpace);
}
void TweenPosition3D::Describe() {
  velmora::Describe<TweenPosition3D>("TweenPosition3D")
      .Base<UITweener>()
      .Field("from", &TweenPosition3D::from)
      .Field("to", &TweenPosition3D::to);
}
void TweenScale::Describe() {
  velmora::Describe<TweenScale>("TweenScale")
      .Base<UITweener>()
      .Field("from", &TweenScale::from)
      .Field("to", &TweenScale::to);
}
void TweenRotation::Describe() {
  velmora::Describe<TweenRotation>("TweenRotation")
      .Base<UITweener>()
      .Field("from", &TweenRotation::from)
      .Field("to", &TweenRotation::to);
}
void TweenTransform::Describe() {
  velmora::Describe<TweenTransform>("TweenTransform")
      .Base<UITweener>()
      .Field("from", &TweenTransform::from)
      .Field("to", &TweenTransform::to)
      .Field("parentWhenFinished", &TweenTransform::parentWhenFinished);
}
void TweenCurve::Describe() {
  velmora::Describe<TweenCurve>("TweenCurve")
      .Base<UITweener>()
      .Field("from", &TweenCurve::from)
      .Field("mid", &TweenCurve::mid)
      .Field("to", &TweenCurve::to)
      .Field("worldSpace", &TweenCurve::worldSpace);
}
void TweenHp::Describe() {
  velmora::Describe<TweenHp>("TweenHp")
      .Base<UITweener>()
      .Field("from", &TweenHp::from)
      .Field("to", &TweenHp::to)
      .Field("deltaY", &TweenHp::deltaY)
      .Field("useRandomTo", &TweenHp::useRandomTo)
      .Field("randomToMin", &TweenHp::randomToMin)
      .Field("randomToMax", &TweenHp::randomToMax)
      .Field("lerpAmount", &TweenHp::lerpAmount)
      .Field("pauseAmount", &TweenHp::pauseAmount)
      .Field("worldSpace", &TweenHp::worldSpace);
}

}  // namespace velmora
