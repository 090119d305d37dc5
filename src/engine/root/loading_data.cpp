#include "engine/root/loading_data.h"

#include <algorithm>

#include "base/text/format.h"
#include "host/app/time.h"

namespace velmora {

void LoadingData::Begin(int level, int id, bool needLoading, int64_t localSize, int64_t totalSize) {
  *this = LoadingData();
  LocalSize = localSize;
  TotalSize = totalSize;
  InLoading = true;
  LoadingLevel = level;
  DownLoadId = id;
  NeedLoading = needLoading;
  BegingTime = host::Time().Real();
}

void LoadingData::SetDownSize(int64_t v, int64_t totalSize) {
  if (v > DownSize) {
    TotalSize = totalSize;
    DownSize = std::min(v, TotalSize);
    UpdateSpeed();
    idleReports_ = 0;
  } else if (++idleReports_ == 5) {
    SpeedStr = "0KB/S";
  }
}

void LoadingData::End() {
  InLoading = false;
  DownSize = TotalSize;
}

void LoadingData::UpdateSpeed() {
  const float elapsed = host::Time().Real() - BegingTime;
  if (elapsed <= 0) return;
  Speed = static_cast<float>(DownSize) / elapsed / 1024;
  SpeedStr = Speed / 1024 >= 1 ? Format("{0:F2}MB/S", Speed / 1024) : Format("{0}KB/S", static_cast<int>(Speed));
}

}  // namespace velmora
