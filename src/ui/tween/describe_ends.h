#pragma once

#include "base/describe.h"
#include "ui/tween/ui_tweener.h"

namespace velmora {

/// Begins the description of a tweener with what layouts set on all of them.
template <class T>
Describe<T> DescribeEnds(std::string_view name) {
  return Describe<T>(name).template Base<UITweener>().Field("from", &T::from).Field("to", &T::to);
}

}  // namespace velmora
