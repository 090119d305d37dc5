#pragma once

#include <string>

#include "base/clock.h"
#include "base/delegate.h"
#include "engine/service/i_project_resource.h"

namespace velmora {

namespace host {
class Camera;
}

/// A tick of a countdown: the time left, and whether it has finished.
using CountdownAction = Delegate<void(TimeSpan span, bool finished)>;

/// Small services that UI code shares. The slots are filled by other parts of the client, so that UI code reaches them
/// without depending on them.
struct UITools {
  static inline Delegate<void(std::string name, AssetCallback callback, LoadPriority priority, Delegate<void()> error)>
      GetAssetAction;
  static inline Delegate<void(std::string name, Ref<host::Object> object)> ReleaseAssetAction;
  static inline Ref<host::Camera> UICamera;
  static inline Delegate<void(CountdownAction callback, float length, float interval)> GetCountDownAction;
  static inline Delegate<bool(CountdownAction callback, bool force)> GetCountDownActionCallBack;
  static inline Delegate<void(Delegate<void()> action, float delay, bool loop, bool canPause)> SetTimeout;
  static inline Delegate<void(Delegate<void()> action)> RemoveTimeaction;
  static inline Delegate<void(Delegate<void()> action)> GetTimeAction;
  static inline Delegate<std::string(std::string key)> GetRawResByKey;
};

}  // namespace velmora
