#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/index/bundle_map.h"
#include "engine/service/i_project_resource.h"

namespace velmora {

class ResourceMgr;

/// Compares what the device has with what the server's bundle map asks for, by download level, and fetches what is
/// missing: one batch at a time. A comparison that finds something takes the place of a running batch.
class LevelCompare {
 public:
  explicit LevelCompare(ResourceMgr& manager);

  /// Takes over the two bundle maps, once per run; until then nothing can be compared. Counts the sizes.
  void Adopt(const std::string& packagedMap, const std::string& serverMap);
  bool Adopted() const { return adopted; }

  /// Starts to fetch what the level lacks; false when nothing is missing. `total`: lower levels as well. `id` comes
  /// back in the record of the download.
  bool CompareWithLevel(int level, int id, bool total, bool needLoading, bool fast);
  /// Asks the player first, through `EngineDelegateCore::ShowCDNConfirm`, whose answer is `act(data)`; false when
  /// nothing is missing. Without `act` the answer starts the download.
  bool CompareWithLevel_Confirm(int level, int id, bool total, bool needLoading, bool fast,
                                Delegate<void(const Value&)> act = {}, const Value& data = {});
  /// Changes nothing.
  bool OnlyCompareWithLevel(int level, bool total) const;
  /// For a background download: compares some entries per frame and downloads slowly.
  void CompareWithLevelSmooth(int level, int id, bool total);
  /// Ends the comparison or the download that runs; nobody hears of it.
  void Abort();

  /// Once per frame, after the components.
  void Update();

  /// The name under which the running batch fetches a bundle, or an extra file; none when it doesn't.
  const std::string* GetFileNameByBundleName(const std::string& bundleName) const;

  const BundleRename& Packaged() const { return lbr; }
  /// Kilobytes to download in each level.
  const std::vector<int>& GlobalLevelLocalSize() const { return _globalLevelLocalSize; }
  int64_t GlobalLocalSize() const { return _globalLocalSize; }  // bytes
  int64_t GlobalTotalSize() const { return _globalTotalSize; }  // bytes

  int limitDownLoadNum = 2;
  float limitSpeed = 300;   // KB/s
  int SmoothTaskNum = 200;  // entries per frame
  int UpdateIvl = 0;        // frames between two looks at the end of a background batch

 private:
  enum class Need { No, Missing, WrongSize };
  struct File {
    std::string Name;  // on the device
    std::string BundleName;
    int Size;
    std::string URL;  // of an extra file; bundles come from the resource server
    std::string MD5;
  };
  struct Task {
    int level = 0, id = 0;
    bool total = true, needLoading = true, fast = true;
  };
  /// The files of a batch, each once.
  struct Files {
    void Add(File file);
    OrderedMap<std::string, File> byName;
    OrderedMap<std::string, std::string> byBundle;
    int64_t size = 0;  // bytes
  };

  Need NeedOf(const BundleMapItem& item) const;
  bool InLevel(const BundleMapItem& item, int level, bool total) const;
  void Collect(const BundleMapItem& item, Files& files) const;
  static void AddExtraFiles(Files& files);
  void CountSizes();

  void StartBatch(const Task& task, Files files);
  void OnGotWeb(const std::string& name, bool downloadSucced, int downloadBytes);
  void OnGivenUp(const std::string& name);
  void FileDone();
  void FillMap();
  void EndBatch();

  ResourceMgr& manager;
  BundleRename lbr;  // the packaged map; the server's is the manager's own
  bool adopted = false;

  Files batch;
  int loadNum = 0;          // files still on their way
  bool campareEnd = false;  // the batch is over; the next update tells it
  bool failed = false;      // without some of its files
  bool foreground = false;

  bool inSmoothMode = false;
  int currentFrameIdx = 0;
  bool fillingMap = false;
  Task smoothTask;
  Files smoothFiles;
  std::vector<const BundleMapItem*> smoothItems;
  size_t smoothPosition = 0;

  std::vector<int> _globalLevelLocalSize;
  int64_t _globalLocalSize = 0, _globalTotalSize = 0;
};

}  // namespace velmora
