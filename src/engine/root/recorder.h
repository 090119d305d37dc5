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

  /// Forgets everything and starts to measure.
  static void Begin();
  /// Stops; the durations stay.
  static void Flush();
  // The beginning and the end of one load. Without a beginning the end says nothing.
  static void Push(const std::string& key, int kind);
  static void Pop(const std::string& key, int kind);

  /// Shortest first.
  static void SortDic();
  /// By the key's part before "_", and then shortest first.
  static void SortAndGroupDic();
  static const std::vector<Duration>& Durations() { return durations_; }

 private:
  static inline std::map<std::string, int64_t> starts_;
  static inline std::vector<Duration> durations_;
  static inline bool isMeasuring_ = false;
};

}  // namespace velmora
