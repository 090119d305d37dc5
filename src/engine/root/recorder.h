#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace velmora {

/// Measures how long things take to load, by a key and a kind: 0 asset, 1 resource, 2 other.
class Recorder {
 public:
  struct Duration {
    std::string key;
    int64_t milliseconds;
  };

  static void Begin();
  /// Stops; the durations stay.
  static void Flush();
  static void Push(const std::string& key, int kind);
  static void Pop(const std::string& key, int kind);

  /// Shortest first; within the groups of the key's part before "_".
  static void SortDic();
  static void SortAndGroupDic();
  static const std::vector<Duration>& Durations() { return _keyTimeDic2; }

 private:
  static inline std::map<std::string, int64_t> _keyTimeDic;  // starts
  static inline std::vector<Duration> _keyTimeDic2;
  static inline bool woring = false;
};

}  // namespace velmora
