#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/ordered.h"
#include "engine/assets/bundle_map.h"
#include "engine/update/file_copy_helper.h"

namespace velmora {

/// Brings bundles that were packaged as plain files into the persistent folder by copying instead of downloading. The
/// resource manager owns it. Main thread only.
class NativeBundles {
 public:
  /// The packaged files that the server's map still uses and the persistent folder lacks.
  static std::vector<std::string> GetCheckNativeList(const OrderedMap<std::string, BundleMapItem>& packaged,
                                                     const OrderedMap<std::string, BundleMapItem>& server);

  /// Enters the packaged file `md5FileName`, to be copied as `finalName` unless that is there already.
  void AddCheckNativeList(const std::string& finalName, const std::string& md5FileName);
  /// Starts the copy; false when there is nothing to copy or the resource service is ready. Once all is copied, the
  /// service is.
  bool DoNativeFileCopy();
  /// Forgets the files that are entered; a running copy goes on.
  void Clear() { nativeFiles_.Clear(); }

 private:
  OrderedMap<std::string, std::string> nativeFiles_;  // packaged file -> its copy
  std::map<std::string, std::string> filesByName_;    // file name -> packaged file
  std::unique_ptr<FileCopyHelper> copy_;
};

}  // namespace velmora
