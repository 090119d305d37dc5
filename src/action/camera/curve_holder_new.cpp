#include "action/camera/curve_holder_new.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/describe.h"
#include "base/text/format.h"

namespace velmora {

namespace {

using Holder = CurveHolderNew;

constexpr std::array timed = {&Holder::posx,   &Holder::posy,   &Holder::posz,
                              &Holder::anglex, &Holder::angley, &Holder::anglez};
constexpr std::array rotations = {&Holder::rotx, &Holder::roty, &Holder::rotz, &Holder::rotw};

constexpr float never = 9.223372e18f;

/// Of all curves, first `timed`, then `rotations`.
std::array<float, 10> Values(Vec3 position, Vec3 angles) {
  const Quat q = Euler(angles);
  return {position.x, position.y, position.z, angles.x, angles.y, angles.z, q.x, q.y, q.z, q.w};
}

/// Calls `use(curve, index)` for all curves in that order.
template <class F>
void EachCurve(Holder& holder, F use) {
  size_t index = 0;
  for (Curve Holder::*curve : timed) use(holder.*curve, index++);
  for (Curve Holder::*curve : rotations) use(holder.*curve, index++);
}

}  // namespace

// --- The flight

float CurveHolderNew::MaxTime() const {
  float longest = 0;
  for (Curve Holder::*curve : timed) longest = std::max(longest, CurveUtility::GetEndTime(this->*curve));
  return longest;
}

float CurveHolderNew::EndTime() const {
  if (mType == MotionType::loop || mType == MotionType::pingpong) return never;
  return mType == MotionType::oncepingpong ? 2 * MaxTime() : MaxTime();
}

Vec3 CurveHolderNew::GetPositionByType(float time) const {
  const float length = MaxTime();
  if (length <= 0) return GetPosOfCurve(time);
  const float turns = std::trunc(time / length), rest = std::fmod(time, length);
  const bool isBackwards = std::fmod(turns, 2.f) != 0;
  switch (mType) {
    case MotionType::once:
      return GetPosOfCurve(std::min(time, length));
    case MotionType::loop:
      return GetPosOfCurve(rest);
    case MotionType::pingpong:
      return GetPosOfCurve(isBackwards ? length - rest : rest);
    case MotionType::oncepingpong:
      return GetPosOfCurve(turns == 1 ? length - rest : time);
  }
  return GetPosOfCurve(time);
}

Quat CurveHolderNew::GetRotationByType(float time) const {
  const float length = MaxTime();
  if (time > length && length > 0) time = std::fmod(time, length);
  if (rType != RotationType::tangent) return GetRotationOfCurve(time);
  const Vec3 here = GetPositionByType(time);
  return FromTo(here, GetPositionByType(time + 0.1f) - here);
}

// --- Its keys

int CurveHolderNew::AddKey(float time, Vec3 position, Vec3 euler_angles) {
  const auto values = Values(position, euler_angles);
  int lowest = std::numeric_limits<int>::max();
  EachCurve(*this, [&](Curve& curve, size_t i) { lowest = std::min(lowest, curve.Add({time, values[i]})); });
  return lowest;
}

void CurveHolderNew::ModifyKey(float time, Vec3 position, Vec3 euler_angles) {
  const auto values = Values(position, euler_angles);
  EachCurve(*this, [&](Curve& curve, size_t i) { CurveUtility::ModifyCurveKey(curve, time, values[i]); });
}

void CurveHolderNew::RemoveKey(float time) {
  EachCurve(*this, [time](Curve& curve, size_t) { CurveUtility::RemoveKey(curve, time); });
}

void CurveHolderNew::Clear() {
  EachCurve(*this, [](Curve& curve, size_t) { CurveUtility::ClearCurve(curve); });
}

std::vector<float> CurveHolderNew::GetFixedFrameTimes() const {
  std::vector<float> times;
  for (const Curve::Key& key : posx.Keys()) {
    const bool everywhere = std::all_of(timed.begin(), timed.end(), [&](Curve Holder::*curve) {
      return CurveUtility::IsKeyFrame(this->*curve, key.time);
    });
    if (everywhere) times.push_back(static_cast<float>(RoundEven(key.time, 2)));
  }
  return times;
}

void CurveHolderNew::CoverEulerAnglesToRotation() {
  for (const Curve::Key& key : anglex.Keys()) {
    const Quat q = Euler(GetAnglesOfCurve(key.time));
    const std::array<float, 4> values = {q.x, q.y, q.z, q.w};
    for (size_t i = 0; i < values.size(); ++i) (this->*rotations[i]).Add({key.time, values[i]});
  }
}

std::vector<std::string> CurveHolderNew::CoverAnimationDictToList(const OrderedMap<float, std::string>& dict) {
  std::vector<std::string> list;
  for (const auto& [time, name] : dict) {
    list.push_back(ToText(time));
    list.push_back(name);
  }
  return list;
}

OrderedMap<float, std::string> CurveHolderNew::CoverListToAnimationDict(const std::vector<std::string>& list) {
  OrderedMap<float, std::string> dict;
  for (size_t i = 0; i + 1 < list.size(); i += 2) dict[ParseFloat(list[i]).value_or(0)] = list[i + 1];
  return dict;
}

// --- Single curves

namespace {

/// The index of the key of exactly that time, or -1.
int KeyAt(const Curve& curve, float time) {
  const auto& keys = curve.Keys();
  const auto found = std::find_if(keys.begin(), keys.end(), [time](const Curve::Key& key) { return key.time == time; });
  return found == keys.end() ? -1 : static_cast<int>(found - keys.begin());
}

}  // namespace

float CurveUtility::GetEndTime(const Curve& curve) {
  return curve.Keys().empty() ? 0 : curve.Keys().back().time;
}

void CurveUtility::ModifyCurveKey(Curve& curve, float time, float value) {
  const int index = KeyAt(curve, time);
  if (index < 0) return;
  Curve::Key key = curve.Keys()[static_cast<size_t>(index)];
  key.value = value;
  curve.Replace(index, key);
}

void CurveUtility::RemoveKey(Curve& curve, float time) {
  curve.Remove(KeyAt(curve, time));
}

void CurveUtility::ClearCurve(Curve& curve) {
  while (!curve.Keys().empty()) curve.Remove(static_cast<int>(curve.Keys().size()) - 1);
}

bool CurveUtility::IsKeyFrame(const Curve& curve, float time) {
  const auto& keys = curve.Keys();
  return std::any_of(keys.begin(), keys.end(),
                     [time](const Curve::Key& key) { return std::abs(key.time - time) < 0.01f; });
}

void CurveUtility::CopyCurve(Curve& lp, const Curve& rp) {
  if (&lp == &rp) return;
  ClearCurve(lp);
  for (const Curve::Key& key : rp.Keys()) lp.Add(key);
}

void CurveUtility::CurveMoveShift(Curve& acx, float shift_x) {
  for (int i = 0; i < static_cast<int>(acx.Keys().size()); ++i) {
    Curve::Key key = acx.Keys()[static_cast<size_t>(i)];
    key.value += shift_x;
    acx.Replace(i, key);
  }
}

void CurveHolderNew::Describe() {
  velmora::Describe<CurveHolderNew>("CurveHolderNew")
      .Field("anglex", &CurveHolderNew::anglex)
      .Field("angley", &CurveHolderNew::angley)
      .Field("anglez", &CurveHolderNew::anglez)
      .Field("posx", &CurveHolderNew::posx)
      .Field("posy", &CurveHolderNew::posy)
      .Field("posz", &CurveHolderNew::posz)
      .Field("mType", &CurveHolderNew::mType)
      .Field("rType", &CurveHolderNew::rType)
      .Field("isLocal", &CurveHolderNew::isLocal)
      .Field("rotx", &CurveHolderNew::rotx)
      .Field("roty", &CurveHolderNew::roty)
      .Field("rotz", &CurveHolderNew::rotz)
      .Field("rotw", &CurveHolderNew::rotw)
      .Field("animationStateData", &CurveHolderNew::animationStateData);
}

}  // namespace velmora
