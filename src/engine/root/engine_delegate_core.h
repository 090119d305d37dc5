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
  /// A level download begins: the files that it fetches.
  static inline Delegate<void(const std::vector<std::string>& names)> OnUpdateResource;
  static inline Delegate<void(int64_t total, int64_t done)> OnUpdateDepress;
  static inline Delegate<void(bool started)> StartOrEndDownload;
  static inline Delegate<void(const std::string& failure)> CDNError;
  /// -1: the packaged bundle map cannot be read; -2: the server's map or version cannot; others: files are missing.
  static inline Delegate<void(int code)> ShowCDNAlert;
  static inline Delegate<void(LoadingData& data)> FinishLoadingData;
  static inline Delegate<void(int count, int size, Delegate<void(const Value& data)> confirmed, const Value& data)>
      ShowCDNConfirm;
  static inline Delegate<void()> OnNativeCopyFileStart;
  static inline Delegate<Vec3()> GetHeroPos;
  static inline Delegate<void(int level)> SetMaxBundleLevelFromServer;
  static inline Delegate<void(int level)> SetLocalBundleLevelFormResourceMgr;

  static inline bool DynamicResource = false;  // downloaded resources are in use
  static inline bool NeedCompress = false;     // packaged files wait to be unpacked
  static inline bool NeedDownloadConfirm = false;
  static inline uint8_t iOSDecryptKey = 0;  // 0: packaged files are plain
  static inline std::string ExtraResPath = "ExtraRes";
  static inline float DefaultMoveSpeed = 8;
  static inline float MaxSoundVolume = 0.8f;
  static inline float MaxBGMVolume = 0.8f;
  static inline float VolumeDuration = 1;  // seconds of an audio fade
  static inline std::vector<URL_INFO> ExtraUpdateResList;
  static inline bool WifiFlag = true;
  static inline float Default3DAudioMinDistance = 2;
  static inline float Default3DAudioMaxDistance = 20;
  static inline float DefaultEffectSpatialBlend = 0;
  static inline float DefaultReverbZoneMix = 1;
  static inline Ref<host::MixerGroup> DefaultBGMMixerGroup;
  static inline Ref<host::MixerGroup> DefaultEffectMixerGroup;
  static inline bool ReleaseBundleOnLoadLevel = false;
  static inline bool NeedCameraTransitionArea = false;
  static inline bool NeedDynamicLinkedArea = false;
  static inline bool HandleParticlePause = false;
  static inline bool UseDynamicAnimation = false;
  static inline bool UseSceneCulling = true;
  static inline float CullingDelay = 0.5f;  // seconds
  static inline bool CanUseTotalCompare = true;
  static inline bool IsHandleAssetBundleLoadError = true;
  static inline int MaxBundleDownError = 5;
  static inline bool UseWebRequestForDownLoad = false;
  static inline int LimitDownLoadNum_WebRequest = 1;
  static inline int LimitDownLoadNum_Http = 2;
  // Desktop folder layouts for trying out a phone's resources.
  static inline bool TestMobile = false;
  static inline bool TestFirstBundle = false;
};

}  // namespace velmora
