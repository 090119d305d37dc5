#include "ui/tween/tween_places.h"

#include <algorithm>

#include "host/app/dice.h"
#include "ui/tween/describe_ends.h"
#include "ui/tween/simple_bezier.h"

namespace velmora {

template <class T>
Vec3 PlaceTweener<T>::value() const {
  const host::Node& node = this->Self();
  if (worldSpace) return node.Position();
  const auto& area = rect_.On(node);
  return area ? area->At3() : node.LocalPosition();
}
template <class T>
void PlaceTweener<T>::value(Vec3 place) {
  host::Node& node = this->Self();
  if (worldSpace) return node.Position(place);
  const auto& area = rect_.On(node);
  area ? area->At3(place) : node.LocalPosition(place);
}
template class PlaceTweener<TweenPosition>;
template class PlaceTweener<TweenCurve>;
template class PlaceTweener<TweenHp>;

void TweenRotation::OnUpdate(float factor, bool) {
  value(Lerp(from, to, std::clamp(factor, 0.f, 1.f)));
}

Ref<TweenRotation> TweenRotation::Begin(const Ref<host::Node>& go, float duration, Vec3 degrees) {
  const Vec3 turns = glm::round((degrees - go->LocalAngles()) / 360.f);
  return ValueTweener::Begin(go, duration, degrees - 360.f * turns);
}

void TweenTransform::OnUpdate(float factor, bool isFinished) {
  if (!to) return;
  host::Node& node = Self();
  if (!std::exchange(remembered_, true)) {
    place_ = node.Position();
    rotation_ = node.Rotation();
    scale_ = node.Scale();
  }
  node.Position(Mixed(from ? from->Position() : place_, to->Position(), factor));
  node.Scale(Mixed(from ? from->Scale() : scale_, to->Scale(), factor));
  node.Rotation(Slerp(from ? from->Rotation() : rotation_, to->Rotation(), factor));
  if (isFinished && parentWhenFinished) node.Parent(to);
}

Ref<TweenTransform> TweenTransform::Begin(const Ref<host::Node>& go, float duration, Ref<host::Node> from,
                                          Ref<host::Node> to) {
  const Ref<TweenTransform> tweener = UITweener::Begin<TweenTransform>(go, duration);
  tweener->from = std::move(from);
  tweener->to = std::move(to);
  tweener->remembered_ = false;
  tweener->EndWithoutDuration();
  return tweener;
}

void TweenCurve::Started() {
  realMid_ = mid;
  realTo_ = to;
  if (mQuadrant == 2 || mQuadrant == 3) {
    realMid_.x = -realMid_.x;
    realTo_.x = -realTo_.x;
  }
}

void TweenCurve::OnUpdate(float factor, bool) {
  value(SimpleBezier::Calc(factor, from, realMid_, realTo_));
}

void TweenHp::Started() {
  const bool left = mQuadrant == 2 || mQuadrant == 3, down = mQuadrant == 3 || mQuadrant == 4;
  if (!useRandomTo) {
    randomTo_ = to;
  } else if (mQuadrant >= 1 && mQuadrant <= 4) {
    const auto draw = [](float low, float high, float centre, bool mirrored) {
      return mirrored ? host::Random().Between(2 * centre - low, 2 * centre - high) : host::Random().Between(low, high);
    };
    randomTo_.x = draw(randomToMin.x, randomToMax.x, from.x, left);
    randomTo_.y = draw(randomToMin.y, randomToMax.y, from.y, down);
  }
  endPos_ = randomTo_ + Vec3(0, useRandomTo && down ? -deltaY : deltaY, 0);
}

void TweenHp::OnUpdate(float factor, bool) {
  const float leaves = lerpAmount + pauseAmount;
  if (factor <= lerpAmount) {
    const float part = lerpAmount > 0 ? factor / lerpAmount : 1;
    value(from * (1 - part) + randomTo_ * part);
    lastValue_ = value();
  } else if (factor < leaves) {
    value(lastValue_);
  } else {
    const float part = leaves < 1 ? (factor - leaves) / (1 - leaves) : 1;
    value(lastValue_ * (1 - part) + endPos_ * part);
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
  DescribeEnds<TweenPosition>("TweenPosition").Field("worldSpace", &TweenPosition::worldSpace);
}
void TweenPosition3D::Describe() {
  DescribeEnds<TweenPosition3D>("TweenPosition3D");
}
void TweenScale::Describe() {
  DescribeEnds<TweenScale>("TweenScale");
}
void TweenRotation::Describe() {
  DescribeEnds<TweenRotation>("TweenRotation");
}
void TweenTransform::Describe() {
  DescribeEnds<TweenTransform>("TweenTransform").Field("parentWhenFinished", &TweenTransform::parentWhenFinished);
}
void TweenCurve::Describe() {
  DescribeEnds<TweenCurve>("TweenCurve").Field("mid", &TweenCurve::mid).Field("worldSpace", &TweenCurve::worldSpace);
}
void TweenHp::Describe() {
  DescribeEnds<TweenHp>("TweenHp")
      .Field("deltaY", &TweenHp::deltaY)
      .Field("useRandomTo", &TweenHp::useRandomTo)
      .Field("randomToMin", &TweenHp::randomToMin)
      .Field("randomToMax", &TweenHp::randomToMax)
      .Field("lerpAmount", &TweenHp::lerpAmount)
      .Field("pauseAmount", &TweenHp::pauseAmount)
      .Field("worldSpace", &TweenHp::worldSpace);
}

}  // namespace velmora
