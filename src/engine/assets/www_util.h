#pragma once

#include <string>

#include "host/assets/bundle.h"
#include "host/web/web.h"

namespace velmora {

/// What the content of a bundle must be, by its place. Without a digest a downloaded copy is not used, and a packaged
/// one may hold anything.
struct BundleDigests {
  std::string downloaded, packaged;
};

/// Turns the name of a resource into the place where it is, and asks for it there: on the resource server, in the
/// persistent folder (downloaded copies, once `EngineDelegateCore::DynamicResource` is on), or among the files packaged
/// with the program. Main thread only.
struct WWWUtil {
  /// No request goes through a download cache. There is none here: every request is plain.
  static inline bool DisableLoadCache = false;

  /// `isWWW`: as an address for a request, else as a path.
  static std::string GetPath(const std::string& name, bool inStream = false, bool fromWeb = false, bool isWWW = true);

  static host::WebRequest CreateWWW(const std::string& name, bool isRawResource, bool inStream = false,
                                    bool fromWeb = false);
  static host::WebRequest CreateWWWForDynamic(const std::string& name);

  /// Opens a local bundle. Throws for one on the server.
  static host::BundleOpening CreateAssetbundleAsync(const std::string& name, const BundleDigests& digests,
                                                    bool inStream = false, bool fromWeb = false);
  static Ref<host::Bundle> CreateAssetbundle(const std::string& name, const BundleDigests& digests,
                                             bool inStream = false);

  /// Fetches an address; into the file at `savePath` when `isSaveToFile` is set.
  static host::WebRequest CreateURL(const std::string& url, bool isSaveToFile, const std::string& savePath);
  /// The same for a name on the resource server.
  static host::WebRequest CreateWeb(const std::string& name, bool isSaveToFile, const std::string& savePath);
};

}  // namespace velmora
