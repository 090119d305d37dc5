#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/delegate.h"
#include "base/value.h"
#include "host/math.h"

namespace velmora {

namespace host {
class MixerGroup;
class Node;
}  // namespace host
class LoadingData;

/// One extra file to download.
struct URL_INFO {
  std::string Name;
  int Size = 0;  // bytes
  std::string URL;
};

/// The game's settings of the engine layer, and the hooks through which the engine layer reports to the game. The
/// start-up fills both before it starts the engine root.
struct EngineDelegateCore {
  /// True keeps a loaded template as it is; otherwise every request gets an instance of its own.
  static inline Delegate<bool(Ref<host::Node> asset)> PrefabUnInstantiateRule;
  /// A level download begins: the names of the bundles and extra files that it fetches.
  static inline Delegate<void(const std::vector<std::string>& names)> OnUpdateResource;
  /// How many packaged files have been unpacked. `done` above `total`: that was all.
  static inline Delegate<void(int64_t total, int64_t done)> OnUpdateDepress;
  static inline Delegate<void(bool started)> StartOrEndDownload;
  /// A file, a map or a version could not be had from the server. The log says the same.
  static inline Delegate<void(const std::string& failure)> CDNError;
  /// The start or a download cannot go on: one of the codes of `VersionCheck`.
  static inline Delegate<void(int code)> ShowCDNAlert;
  /// A level download has ended: its record.
  static inline Delegate<void(LoadingData& data)> FinishLoadingData;
  /// Asks the player whether `count` files with `size` bytes may be downloaded. His consent is `confirmed(data)`.
  static inline Delegate<void(int count, int size, Delegate<void(const Value& data)> confirmed, const Value& data)>
      ShowCDNConfirm;
  /// Packaged bundles are being copied to their place.
  static inline Delegate<void()> OnNativeCopyFileStart;
  static inline Delegate<Vec3()> GetHeroPos;
  /// The highest download level of the server's bundle map.
  static inline Delegate<void(int level)> SetMaxBundleLevelFromServer;
  /// The same level, when the device has all its files.
  static inline Delegate<void(int level)> SetLocalBundleLevelFormResourceMgr;

  // Resources and downloads.
  static inline bool DynamicResource = false;              // downloaded resources are in use
  static inline bool NeedCompress = false;                 // packaged files wait to be unpacked
  static inline bool NeedDownloadConfirm = false;          // the player is asked before the download of the start
  static inline uint8_t iOSDecryptKey = 0;                 // 0: packaged files are plain
  static inline std::string ExtraResPath = "ExtraRes";     // the folder of the extra files
  static inline std::vector<URL_INFO> ExtraUpdateResList;  // extra files that the next download fetches, too
  static inline bool WifiFlag = true;                      // off: no network counts as Wi-Fi
  static inline bool CanUseTotalCompare = true;         // off: background downloads always take the lower levels, too
  static inline int MaxBundleDownError = 5;             // failed attempts that a file may have
  static inline bool UseWebRequestForDownLoad = false;  // the engine's own web requests in place of `HttpDownload`
  // How many files a slow download fetches at once, either way.
  static inline int LimitDownLoadNum_WebRequest = 1;
  static inline int LimitDownLoadNum_Http = 2;
  static inline bool IsHandleAssetBundleLoadError = true;  // without effect
  static inline bool ReleaseBundleOnLoadLevel = false;     // off: bundles with loaded assets stay when a level is left
  // Desktop folder layouts for trying out a phone's resources.
  static inline bool TestMobile = false;
  static inline bool TestFirstBundle = false;

  // Sounds. Volumes are from 0 to 1, distances in metres.
  static inline float MaxSoundVolume = 0.8f;
  static inline float MaxBGMVolume = 0.8f;
  static inline float VolumeDuration = 1;  // seconds of an audio fade
  static inline float Default3DAudioMinDistance = 2;
  static inline float Default3DAudioMaxDistance = 20;
  static inline float DefaultEffectSpatialBlend = 0;  // 0: flat, 1: in space
  static inline float DefaultReverbZoneMix = 1;
  static inline Ref<host::MixerGroup> DefaultBGMMixerGroup;
  static inline Ref<host::MixerGroup> DefaultEffectMixerGroup;

  // Scenes.
  static inline float DefaultMoveSpeed = 8;             // of actors, in metres per second
  static inline bool NeedCameraTransitionArea = false;  // areas of the level may change the camera
  static inline bool NeedDynamicLinkedArea = false;     // terrain and linked areas follow the hero
  static inline bool HandleParticlePause = false;       // particles rest while their entity is paused
  static inline bool UseDynamicAnimation = false;       // clips that a model lacks are fetched
  static inline bool UseSceneCulling = true;            // decoration out of sight is switched off
  static inline float CullingDelay = 0.5f;              // seconds
};

}  // namespace velmora
