#pragma once

#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>

#include "base/delegate.h"
#include "host/math.h"

namespace velmora {

namespace host {
class Node;
}  // namespace host

/// Small helpers, most of them for the scripts: checks, identifiers, digests, units, tolerances, rays on planes.
struct SysUtil {
  /// Lets `Assert` and the debug drawing speak.
  static inline bool isDebug = true;
  /// Logs a broken expectation; never stops the caller.
  static void Assert(bool val, std::string_view msg);
  /// Pauses the development player; a device has nobody to pause for.
  static void DebugBreak() {}

  /// 32 hexadecimal digits, never the same twice.
  static std::string CreateGUID();
  /// Of the text in ASCII: every other UTF-16 unit counts as "?".
  static std::string GetMD5Str(std::string_view str);
  /// Of what is left in the stream.
  static std::string GetMD5Str(std::istream& stream);
  static std::string GetAddr(std::string_view ip, int port);

  // 0 gives 0.
  static int MilliSecToFps(int64_t time);
  static int64_t FpsToMilliSec(int fps) { return fps == 0 ? 0 : 1000 / fps; }
  // Ticks are of 100 ns.
  static int64_t TickToMilliSec(int64_t tick) { return tick / 10'000; }
  static int64_t MilliSecToTick(int64_t time) { return time * 10'000; }
  static float MilliSecToSec(int64_t ms) { return static_cast<float>(ms) / 1000; }
  static int64_t SecToMilliSec(float s) { return static_cast<int64_t>(s * 1000); }
  // Key numbers are the key codes.
  static int TransKeyToKeyCode(int key) { return key; }
  static int TransKeyCodeToKey(int code) { return code; }

  /// Lower case, trimmed, with "_" for every tab, blank and "-" inside.
  static std::string GetPureStr(std::string_view txt);
  static bool StrPureEqual(std::string_view txt1, std::string_view txt2) {
    return GetPureStr(txt1) == GetPureStr(txt2);
  }
  static bool DetectEnterKeyInStr(std::string_view str) { return str.ends_with('\n'); }
  /// Without the line ends behind it.
  static std::string RmEnterKeyInStr(std::string_view str);

  // Equal within 0.00001 on every axis.
  static bool IsEqual(float f1, float f2);
  static bool IsEqual(Vec3 v1, Vec3 v2) { return IsEqualXZ(v1, v2) && IsEqual(v1.y, v2.y); }
  static bool IsEqualXZ(Vec3 v1, Vec3 v2) { return IsEqual(v1.x, v2.x) && IsEqual(v1.z, v2.z); }

  /// An empty node that outlives its level.
  static Ref<host::Node> CreateEmptyGameObj(std::string name);
  /// Where the ray meets the plane; false, with the origin in `pos`, when it does not.
  static bool RaycastPlane(const Ray& ray, const Plane& plane, Vec3& pos);
  static bool RaycastPlane(Vec3 from, Vec3 dir, const Plane& plane, Vec3& pos);
  /// The level direction towards the target, of length 1.
  static Vec3 MakeOrientation(Vec3 target, Vec3 from);
  /// Between the values, which are spread evenly over 0 to 1.
  static float MultiLerp(std::span<const float> ary, float ratio);

  /// Shows a line in the world; the development player listens here.
  static inline Delegate<void(Vec3 from, Vec3 to, Rgba col)> DebugLine;
  /// The box's 12 edges. `origin` is a MathUtil::BoundOriginType.
  static void DrawDebugBounds(const Box& bound, const Mat4& mtx, Rgba col);
  static void DrawDebugDimension(Vec3 dim, int origin, Vec3 pos, Rgba col);
};

}  // namespace velmora
