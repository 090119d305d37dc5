#pragma once

#include <memory>

#include "base/value.h"
#include "host/script/instance.h"

namespace velmora {

class CDNUpdateResAlert;

namespace Game::UI {

/// Asks whether the files of a place may be downloaded, as the loading screen does at the start.
class DownloadQuestion : public host::Instance {
 public:
  void OnInit();
  /// `question`: how many files, how many bytes, whom to tell that he agrees, and with what.
  void OnShow(Value question);
  static void Describe();

 private:
  std::shared_ptr<CDNUpdateResAlert> alert_;
};

}  // namespace Game::UI
}  // namespace velmora
