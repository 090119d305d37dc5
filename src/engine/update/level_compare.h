#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/bundle_map.h"
#include "engine/assets/i_project_resource.h"

namespace velmora {

class ResourceMgr;

/// Compares what the device has with what the server's bundle map asks for, by download level, and fetches what is
/// missing: one batch at a time. A comparison that finds something takes the place of a running batch. Files of older
/// versions stay on the device.
class LevelCompare {
 public:
  explicit LevelCompare(ResourceMgr& manager);

  // Each takes the place of an earlier map, and throws BadBundleMap for a damaged one, which changes nothing.
  void ReadPackaged(const std::string& map) { packaged_.Read(map, false); }
  /// After the packaged map; until then nothing can be compared. Counts the sizes. A map that has broken off is
  /// damaged, and so is one with a file to download that has no digest or is no bundle: the client's own files have
  /// other names.
  void Adopt(const std::string& serverMap);
  bool Adopted() const { return hasAdoptedMap_; }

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
  /// The same in steps that the caller makes by `UpdateTask`: all at once when it is `fast`. Always true.
  bool CompareTask(int level, int id, bool total = true, bool needLoading = true, bool fast = true);
  void UpdateTask();
  /// Ends the comparison or the download that runs; nobody hears how.
  void Abort();

  /// Once per frame, after the components.
  void Update();

  /// The name under which the running batch fetches a bundle, or an extra file; none when it doesn't.
  const std::string* GetFileNameByBundleName(const std::string& bundleName) const;

  const BundleRename& Packaged() const { return packaged_; }
  /// Kilobytes to download in each level.
  const std::vector<int>& GlobalLevelLocalSize() const { return globalLevelLocalSize_; }
  int64_t GlobalLocalSize() const { return globalLocalSize_; }  // bytes
  int64_t GlobalTotalSize() const { return globalTotalSize_; }  // bytes

  int limitDownLoadNum = 2;
  float limitSpeed = 300;   // KB/s
  int SmoothTaskNum = 200;  // entries per frame
  int UpdateIvl = 0;        // frames between two looks at the end of a background batch

 private:
  struct File {
    std::string Name;  // on the device
    std::string BundleName;
    int Size;
    std::string MD5;
    bool extra = false;  // beside the bundles; the client runs without it
    std::string URL;     // of an extra file
  };
  /// The files of a batch, each once.
  struct Files {
    void Add(File file);
    OrderedMap<std::string, File> byName;
    OrderedMap<std::string, std::string> byBundle;
    int64_t size = 0;  // bytes
  };
  /// What the caller wants, see `CompareWithLevel`.
  struct Task {
    int level, id;
    bool total, needLoading;
    bool playerWaits;  // not in the background: he is told when files are missing in the end
  };
  struct Batch {
    Task task;
    Files files;
    size_t left;          // files still on their way; 0: it is over, and the next update tells it
    bool failed = false;  // without some of its bundles
  };
  /// A comparison that goes through the map in steps.
  struct Scan {
    Task task;
    std::vector<const BundleMapItem*> items;
    bool byHand = false, fast = false;  // as `CompareTask` has it
    size_t next = 0;
    Files found;
  };

  /// The package holds the same file.
  bool IsPackaged(const BundleMapItem& item) const;
  /// Of the bundle's file, in bytes.
  int ExpectedSize(const BundleMapItem& item) const;
  /// It has to be downloaded: the device lacks it, or has it in another size.
  bool IsNeeded(const BundleMapItem& item) const;
  static bool InLevel(const BundleMapItem& item, int level, bool total);
  /// Adds the bundle's file when it is needed, and deletes what stands in its place.
  void Collect(const BundleMapItem& item, Files& files) const;
  static void AddExtraFiles(Files& files);
  void CountSizes();

  void StartScan(const Task& task);
  /// Compares so many more entries; behind the last one it starts the download.
  void FillMap(int entries);
  void StartBatch(const Task& task, Files files);
  void OnGotWeb(const std::string& name, bool downloadSucced, int downloadBytes);
  void OnGivenUp(const std::string& name);
  /// One file less is on its way.
  void FileDone();
  void EndBatch();

  ResourceMgr& manager_;
  BundleRename packaged_;  // the packaged map; the server's is the manager's own
  bool hasAdoptedMap_ = false;

  std::optional<Batch> batch_;  // what is being downloaded
  std::optional<Scan> scan_;    // the comparison in steps that runs
  bool isSmooth_ = false;       // the player doesn't wait: the end of a batch is looked at every `UpdateIvl` frames
  int framesSinceLook_ = 0;

  // What isn't packaged: kilobytes by level; bytes on the device, and in all.
  std::vector<int> globalLevelLocalSize_;
  int64_t globalLocalSize_ = 0, globalTotalSize_ = 0;
};

}  // namespace velmora
