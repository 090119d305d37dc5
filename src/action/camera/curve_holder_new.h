#pragma once

#include <string>
#include <vector>

#include "base/ordered.h"
#include "host/curve.h"
#include "host/tree/object.h"

namespace velmora {

enum class MotionType { once = 0, loop = 1, pingpong = 2, oncepingpong = 3 };
/// All but `tangent` take the rotation from its curves.
enum class RotationType { self = 0, tangent = 1, target = 2, lookcurve = 3 };

/// The flight of a camera: its place and rotation over time, in seconds. It takes as long as the curves of place and
/// angles.
class CurveHolderNew : public host::Object {
 public:
  Curve anglex, angley, anglez;  // degrees
  Curve posx, posy, posz;
  Curve rotx, roty, rotz, rotw;
  MotionType mType = MotionType::loop;
  RotationType rType = RotationType::self;
  bool isLocal = true;                          // seen from where the camera was
  std::vector<std::string> animationStateData;  // for those who make flights: a time, a name, a time ...

  float MaxTime() const;
  /// When the flight is over: for some motions never.
  float EndTime() const;
  bool TimeOut(float time) const { return EndTime() < time; }
  // By the motion: back and forth, again and again.
  Vec3 GetPositionByType(float time) const;
  Quat GetRotationByType(float time) const;

  // By the curves alone.
  Vec3 GetPosOfCurve(float t) const { return {posx.At(t), posy.At(t), posz.At(t)}; }
  Vec3 GetAnglesOfCurve(float t) const { return {anglex.At(t), angley.At(t), anglez.At(t)}; }
  Quat GetRotationOfCurve(float t) const { return {rotw.At(t), rotx.At(t), roty.At(t), rotz.At(t)}; }
  Vec3 GetStartPosition() const { return GetPosOfCurve(0); }
  Vec3 GetEndPosition() const { return GetPosOfCurve(MaxTime()); }
  Quat GetStartRotation() const { return GetRotationOfCurve(0); }
  Quat GetEndRotation() const { return GetRotationOfCurve(MaxTime()); }

  // For those who make flights.

  /// On all curves. The lowest index that it got; -1 when one of them had a key at that time and kept it.
  int AddKey(float time, Vec3 position = {}, Vec3 euler_angles = {});
  int AddKeyOnlyPos(float time, Vec3 position) { return AddKey(time, position); }
  int AddKeyOnlyAngles(float time, Vec3 euler_angles) { return AddKey(time, {}, euler_angles); }
  // Where there is a key of exactly that time.
  void ModifyKey(float time, Vec3 position, Vec3 euler_angles);
  void RemoveKey(float time);
  void Clear();
  /// The times, to the hundredth, at which place and angles have a key.
  std::vector<float> GetFixedFrameTimes() const;
  /// Gives the rotation a key for each angle that has one.
  void CoverEulerAnglesToRotation();
  // The form of `animationStateData`. A time that is no number reads as 0.
  static std::vector<std::string> CoverAnimationDictToList(const OrderedMap<float, std::string>& dict);
  static OrderedMap<float, std::string> CoverListToAnimationDict(const std::vector<std::string>& list);

  static void Describe();
};

/// Small operations on one curve.
struct CurveUtility {
  /// 0 without keys.
  static float GetEndTime(const Curve& curve);
  /// The key of exactly that time keeps its slopes.
  static void ModifyCurveKey(Curve& curve, float time, float value);
  static void RemoveKey(Curve& curve, float time);
  static void ClearCurve(Curve& curve);
  /// Less than a hundredth away.
  static bool IsKeyFrame(const Curve& curve, float time);
  /// The keys alone: `lp` goes on outside them as before.
  static void CopyCurve(Curve& lp, const Curve& rp);
  /// Adds to all values.
  static void CurveMoveShift(Curve& acx, float shift_x);
};

}  // namespace velmora
