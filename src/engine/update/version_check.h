#pragma once

#include <string>

#include "engine/assets/bundle_map_loader.h"
#include "host/routine.h"

namespace velmora {

class ResourceMgr;

/// The start-up of the resource service: unpacks what was packaged compressed, asks the server for its version, fetches
/// the bundle maps, and has the files of the start-up level compared and downloaded. Gives up after some attempts, and
/// tells the game by `EngineDelegateCore::ShowCDNAlert`. Whatever the server answers and whenever the program is ended:
/// what is saved here never keeps a later start with a sound server from the game.
class VersionCheck {
 public:
  // For `ShowCDNAlert`.
  static constexpr int packagedMapUnreadable = -1, serverUnreadable = -2, filesMissing = -3;

  explicit VersionCheck(ResourceMgr& manager) : manager_(manager) {}

  /// Starts over when it runs already. The engine root carries it.
  void initialize();
  /// Reads the packaged bundle map; without downloads that is all there is to do.
  void LoadBundleMap(Delegate<void()> callback);
  /// Once per frame.
  void Update() { bundleMapLoader_.Update(); }

  /// The saved map may name files that the server no longer has: the next start fetches it anew.
  static void ForgetVersion();
  /// Another ending for every request: no cache answers it.
  static std::string GetAddKey();

 private:
  Routine BringUpToDate();
  Routine CheckDepress();
  Routine synchronizeRes();
  Routine synchronizeBundleMap(bool anew);
  Routine onLoadBundleFromStream(ComingText map);
  Routine onLoadBundleFromServer(ComingText map, bool saved);
  Routine FetchStartLevel();

  bool SavedMapServes() const;
  void SaveMapAndVersion(const std::string& map) const;
  void OnLoadBundleMap(const std::string& map);

  ResourceMgr& manager_;
  BundleMapLoaderMgr bundleMapLoader_;
  RoutineId updating_ = 0;
  std::string versionCode_;
  Delegate<void()> onBundleMapEnd_;
};

}  // namespace velmora
