#pragma once

#include <string>
#include <vector>

#include "base/type.h"
#include "host/tree/component.h"
#include "host/web/web.h"

namespace velmora::Game {

/// Asks the entry service where resources and servers are and which features to switch, once per start: chooses
/// between the normal and the review host set, tries a few times, falls back to the last answer that worked, applies
/// it, and starts the engine.
class EntryUrlClass : public host::Component {
 public:
  static inline Ref<EntryUrlClass> Instance;
  static constexpr const char* ENTRY_URL_KEY = "ENTRY_URL_KEY";
  static constexpr int MAX_ENTRY_REQ_CNT = 5;

  void Start() override { Instance = this; }

  /// Chooses the host set and begins to ask.
  void VettoCheckExamine();
  /// Whether the review host set is to be used while the build is not marked as examined.
  bool VettoCheckExamineDelay();
  /// One request; a failed one is followed by the next, or by the fallback.
  Routine VettotryConnectEntryURL();
  /// The player's wish after a network error: one more request.
  void VettoRetryConnectEntryURL() { Run(VettotryConnectEntryURL()); }

  void VettoRecordEntryUrl(const std::string& text);
  /// Applies the last answer that worked; without one, the loading screen shows `error` and waits for the player.
  void VettoTryUseLastEntryUrl(const std::string& error);

  void VettoOnGetEntryInfoSuccess(const Json& entry);
  void VettoInitUserProtocolState(const Json& switches);
  void VettoinitByEntryInfo();
  void VettoinitEngineAndSDK(const Json& entry);
  /// Shows the picture of that name behind the loading screen: the device's copy, the packaged or the server's one.
  Routine VettoLoadLoadingBg(std::string fileName);

  std::vector<std::string> connectFlow;  // how the host set was chosen, and what was asked
  bool connectTmpURL = false;            // the review host set is in use
  std::string EntryGAME_RES_LEVEL;
  int urlRequestTime = 0;  // requests since the last choice of hosts
  host::WebRequest wwwLoading;

 private:
  /// False: the hosts are being chosen again, and nothing else of the answer counts.
  bool ApplySwitches(const Json& switches);
  bool ApplyExamineFinish(bool finished);
  void ApplyExtraResources(const Json& files);
};

}  // namespace velmora::Game
