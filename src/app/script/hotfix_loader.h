#pragma once

#include <string>

#include "base/bytes.h"
#include "host/tree/component.h"

namespace velmora::Game {

/// Fetches the script assembly through the resource service, which serves it only from a bundle that passed its check,
/// and loads it into the domain of this run. Once for a process, in the middle of the start-up.
class InitHotfixCLass : public host::Component {
 public:
  static inline Ref<InitHotfixCLass> Instance;
  void Start() override { Instance = this; }

  void VettoInitDynamicDLL();
  void VettoInitHotfix() { VettoInitDynamicDLL(); }
  void VettoOnGetDLL(const std::string& name, Ref<host::Object> asset);
  /// Throws BadValue for a damaged assembly; the start-up ends there.
  void VettoFinishLoadDynamicDLL();

  Bytes dll;  // between its arrival and the load
};

}  // namespace velmora::Game
