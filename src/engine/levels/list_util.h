#pragma once

#include <algorithm>
#include <list>
#include <vector>

namespace velmora {

/// `compare(a, b)` answers 0 or less when `a` comes first.
struct ListUtil {
  /// For comparisons that callers must not be given another order by: each part is sorted around its middle element,
  /// and its equals go before it. A comparison that contradicts itself gives some order and does no harm.
  template <class T, class Compare>
  static void Sort(std::vector<T>& list, Compare compare) {
    SortPart(list.begin(), list.end(), compare);
  }

 private:
  template <class Place, class Compare>
  static void SortPart(Place begin, Place end, Compare& compare) {
    if (end - begin < 2) return;
    const Place middle = begin + (end - begin) / 2, last = end - 1;
    std::rotate(middle, middle + 1, end);  // the middle one waits at the end
    const Place upper = std::stable_partition(begin, last, [&](const auto& item) { return compare(item, *last) <= 0; });
    std::rotate(upper, last, end);
    SortPart(begin, upper, compare);
    SortPart(upper + 1, end, compare);
  }
};

namespace Engine::Implement {

struct ListUtil : velmora::ListUtil {
  using velmora::ListUtil::Sort;
  /// Equals keep their order.
  template <class T, class Compare>
  static void Sort(std::list<T>& lnk, Compare compare) {
    lnk.sort([&](const T& a, const T& b) { return compare(a, b) < 0; });
  }
};

}  // namespace Engine::Implement
}  // namespace velmora
