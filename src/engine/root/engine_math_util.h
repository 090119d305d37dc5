#pragma once

#include <algorithm>

#include "core/math_util.h"
#include "core/sys_util.h"

namespace velmora::Engine::Implement {

using velmora::SysUtil;

/// The client's MathUtil as the engine layer has it.
struct MathUtil : velmora::MathUtil {
  /// Reports a text that isn't three numbers.
  static Vec3 ToVector3(std::string_view str, char separator = ',') {
    SysUtil::Assert(std::count(str.begin(), str.end(), separator) == 2, "bad format str " + std::string(str));
    return velmora::MathUtil::ToVector3(str, separator);
  }
  static float SqrDistanceTo(Vec3 a, Vec3 to) { return glm::dot(a - to, a - to); }
};

}  // namespace velmora::Engine::Implement
