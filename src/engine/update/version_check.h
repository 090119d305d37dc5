#pragma once

#include <string>

#include "engine/index/bundle_map_loader.h"

namespace velmora {

class ResourceMgr;

/// The start-up of the resource service: unpacks what was packaged compressed, asks the server for its version, fetches
/// the bundle maps, and hands over to the comparison of the start-up level. Gives up after some attempts, and tells the
/// game by `EngineDelegateCore::ShowCDNAlert`.
class VersionCheck {
 public:
  explicit VersionCheck(ResourceMgr& manager) : manager(manager) {}
  ~VersionCheck();

  void initialize();
  /// Reads the packaged bundle map; without downloads that is all there is to do.
  void LoadBundleMap(Delegate<void()> callback);
  /// Once per frame.
  void Update();

 private:
  void CheckDepress();
  void BeginDepress();
  void DepressDone();
  void synchronizeRes();
  void onLoadVersionFileFromServer(const std::string& name, const std::string& map);
  void FinishGetServerVersionCode();
  void synchronizeBundleMap(bool fromServer);
  void onLoadBundleFromStream(const std::string& name, const std::string& map);
  void onLoadBundleFromServer(const std::string& name, const std::string& map);
  void OnLoadBundleMap(const std::string& name, const std::string& data);
  void AdoptWhenComplete();
  void SaveMapAndVersion();
  /// Counts a failure; true while it may be tried again, else it is reported.
  bool MayRetry(int& errors, int attempts, const std::string& failure, int alert);
  TextCallback Then(void (VersionCheck::*step)(const std::string& name, const std::string& text));

  ResourceMgr& manager;
  BundleMapLoaderMgr bmlm;
  std::string mVersionCode, _localMapText, _serverMapText;
  bool mSaveBundleMapToFile = false;
  int localErrorNum = 0, serverErrorNum = 0, mVersionErrorNum = 0;
  Delegate<void()> onBundleMapEnd;
};

}  // namespace velmora
