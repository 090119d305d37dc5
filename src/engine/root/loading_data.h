#pragma once

#include <cstdint>
#include <string>

#include "base/tracked.h"

namespace velmora {

/// The progress of one level download: sizes in bytes, speed in kilobytes per second.
class LoadingData : public Tracked {
 public:
  int64_t LocalSize = 0;  // already there when the download began
  int64_t TotalSize = 0;
  int64_t DownSize = 0;  // never above TotalSize
  float Speed = 0;
  std::string SpeedStr;  // for the player: "800KB/S"
  bool InLoading = false;
  int LoadingLevel = 0;      // the download level
  int DownLoadId = 0;        // what the caller named it by
  bool NeedLoading = false;  // the caller wants a loading display
  float BegingTime = 0;      // real time, so that a scene change doesn't disturb the speed
  /// The levels below `LoadingLevel` were compared, too.
  bool AllLevels = false;
  /// The download ended without all of its files.
  bool Failed = false;

  /// Makes a new record of it.
  void Begin(int level, int id, bool needLoading, int64_t localSize, int64_t totalSize);
  /// So much has arrived. Five reports in a row without progress show a speed of 0.
  void SetDownSize(int64_t v, int64_t totalSize);
  /// It is over, well or not.
  void End();

 private:
  void UpdateSpeed();

  int idleReports_ = 0;  // reports since the last progress
};

}  // namespace velmora
