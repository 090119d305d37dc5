#pragma once

#include <string_view>

namespace velmora {

/// Marks for a profiler, which this program runs without: they cost nothing.
struct Profiling {
  static inline bool EnableProfilerSample = false;  // for the scripts
  template <class... A>
  static void BeginSample(std::string_view, const A&...) {}
  static void EndSample() {}
  static void Sample(std::string_view) {}
};

/// Scripts know it by name. It has nothing to do.
struct PacketRecorder {};

}  // namespace velmora
