/*
 * Copies packaged bundle files to the persistent folder under their final names.
 * AddCheckNativeList enters the pairs, DoNativeFileCopy hands them to a FileCopyHelper, and a
 * finished copy makes the resource service ready and empties the list.
 */
#include "engine/update/native_bundles.h"

#include <filesystem>

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/app/log.h"
#include "host/app/on_main.h"
#include "host/device/files.h"

namespace velmora {

std::vector<std::string> NativeBundles::GetCheckNativeList(const OrderedMap<std::string, BundleMapItem>& packaged,
                                                           const OrderedMap<std::string, BundleMapItem>& server) {
  std::vector<std::string> files;
  for (const auto& [name, item] : packaged) {
    const BundleMapItem* wanted = server.Find(name);
    // A packaged file is of use only when the server's map has the same entry under the same final
    // name.
    if (item.FinalName.empty() || !wanted || wanted->FinalName != item.FinalName) continue;
    if (host::FileSize(host::Places().persistent + "/" + item.FinalName) < 0) {
      files.push_back(host::Places().packaged + "/" + item.FinalName);
    }
  }
  return files;
}

void NativeBundles::AddCheckNativeList(const std::string& finalName, const std::string& md5FileName) {
  const std::optional<std::string> copy = host::SafeJoin(host::Places().persistent, finalName);
  if (copy && host::FileSize(*copy) >= 0) return;
  // The package is listed at the first file that is lacking and the index is kept, even by Clear.
  // Of two files with the same name in different folders, the one listed later counts.
  if (filesByName_.empty()) {
    for (const std::string& path : host::ListFiles(host::Places().packaged, "*.bundle", true)) {
      filesByName_[std::filesystem::path(path).filename()] = path;
    }
  }
  const auto source = filesByName_.find(md5FileName);
  if (!copy || source == filesByName_.end()) {
    return host::LogError(copy ? "no key:" + md5FileName : "This is no file name: " + finalName);
  }
  nativeFiles_.Add(source->second, *copy);
}

bool NativeBundles::DoNativeFileCopy() {
  if (ResourceMgr::Instance().HasInitialized || nativeFiles_.Empty()) return false;
  copy_ = FileCopyHelper::Start(
      nativeFiles_, true, EngineDelegateCore::iOSDecryptKey,
      [] { host::Safely(EngineDelegateCore::OnNativeCopyFileStart); },
      [](bool finished, const std::string&) {
        // An unfinished copy leaves the entries in place, so another call can start it again.
        if (!finished) return;
        // The last two steps go to the main thread, the only one that may touch this list.
        host::OnMain([] {
          ResourceMgr::Instance().Ready();
          ResourceMgr::Instance().NativeBundles().Clear();
        });
      });
  return true;
}

}  // namespace velmora
