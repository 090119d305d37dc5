#pragma once

#include <vector>

#include "host/curve.h"
#include "host/tree/node.h"

namespace velmora {

/// How evenly a camera moves from one point to the next.
enum class CPC_ECurveType { EaseInAndOut = 0, Linear = 1, Custom = 2 };
/// What a closed path does at its end.
enum class CPC_EAfterLoop { Continue = 0, Stop = 1 };

/// One point of a path, with the way to the next.
struct CPC_Point {
  CPC_Point() = default;
  CPC_Point(Vec3 pos, Quat rot) : position(pos), rotation(rot) {}

  Vec3 position;  // in the world
  Quat rotation;
  Vec3 handleprev{0, 0, -1}, handlenext{0, 0, 1};  // of the bend, seen from the position
  CPC_ECurveType curveTypeRotation = CPC_ECurveType::EaseInAndOut;
  Curve rotationCurve = Curve::Ease({0, 0}, {1, 1});
  CPC_ECurveType curveTypePosition = CPC_ECurveType::Linear;
  Curve positionCurve = Curve::Line({0, 0}, {1, 1});
  bool chained = true;  // for those who make paths: both handles move together

  static void Describe();
};

/// The colours in which a path is drawn where paths are made.
struct CPC_Visual {
  Rgba pathColor{0, 1, 0, 1}, inactivePathColor{0.5f, 0.5f, 0.5f, 1}, frustrumColor{1, 1, 1, 1},
      handleColor{1, 0.92f, 0.016f, 1};

  static void Describe();
};

/// Flies a camera along a chain of points, each stretch in the same time.
class CameraPath : public host::Component {
 public:
  // The path's data.
  bool useMainCamera = true;
  Ref<host::Camera> selectedCamera;  // else this one
  bool lookAtTarget = false;         // instead of turning as the points say
  Ref<host::Node> target;
  bool playOnAwake = false;
  float playOnAwakeTime = 10;  // seconds for all
  std::vector<CPC_Point> points;
  bool looped = false;  // leads back to the first point
  CPC_EAfterLoop afterLoop = CPC_EAfterLoop::Continue;
  // For those who make paths.
  CPC_Visual visual;
  bool alwaysShow = true;

  /// From the first point on, in so many seconds for all.
  void PlayPath(float time);
  void StopPath();
  void PausePath();
  void ResumePath();
  bool IsPaused() const { return paused_; }
  bool IsPlaying() const { return playing_; }
  /// The point where the present stretch begins, and the part of the stretch that is done.
  int GetCurrentWayPoint() const { return waypoint_; }
  void SetCurrentWayPoint(int value) { waypoint_ = value; }
  float GetCurrentTimeInWaypoint() const { return timeInWaypoint_; }
  void SetCurrentTimeInWaypoint(float value) { timeInWaypoint_ = value; }
  void UpdateTimeInSeconds(float seconds);
  /// Puts the camera where it belongs now.
  void RefreshTransform();

  // On the stretch that begins at the point.
  Vec3 GetBezierPosition(int pointIndex, float time) const;
  Quat GetLerpRotation(int pointIndex, float time) const;
  int GetNextIndex(int index) const;

  void Start() override;
  static void Describe();

 private:
  Routine FollowPath(float time);
  /// Enters the next stretch when the present one is done. False: there is none.
  bool StayOnPath();

  int waypoint_ = 0;
  float timeInWaypoint_ = 0;
  float timePerSegment_ = 0;
  bool paused_ = false, playing_ = false;
  RoutineId flight_ = 0;
};

}  // namespace velmora
