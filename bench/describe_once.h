#pragma once

#include <benchmark/benchmark.h>

#include "app/types.h"

namespace velmora {

/// For all benchmarks of an executable that need the client's types.
inline void DescribeOnce() {
  static const bool done = (DescribeAll(), true);
  benchmark::DoNotOptimize(done);
}

}  // namespace velmora
