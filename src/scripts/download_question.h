#pragma once

#include <memory>

#include "base/value.h"
#include "host/script/instance.h"

namespace velmora {

class CDNUpdateResAlert;

namespace Game::UI {

/// Asks whether the files of a place may be downloaded, as the loading screen does at the start. Who refuses ends the
/// game: the server has him there already.
class DownloadQuestion : public host::Instance {
 public:
  void OnInit();
  /// `question`: how many files, how many bytes, whom to tell that he agrees, and with what.
  void OnShow(Value question);
  void OnShowRefresh(Value question) { Ask(question); }  // for another place, while it still fades out
  static void Describe();

 private:
  void Ask(const Value& question);

  std::shared_ptr<CDNUpdateResAlert> alert_;
};

}  // namespace Game::UI
}  // namespace velmora
