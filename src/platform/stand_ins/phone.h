#pragma once

#include <string>
#include <vector>

#include "base/tracked.h"

namespace velmora {

/// The phone around the client, as the app's own classes show it. Answers the client for as long as it lives.
class Phone : public Tracked {
 public:
  Phone();

  // What it answers.
  std::string battery = "80|100";  // level and scale
  std::string model = "Headless";
  bool hasNotch = false, emulator = false;
  std::string notch = "false_0_0_1920_1080_none_velmora";

  // What the client has made of it.
  std::string clipboard;
  float brightness = -1;           // -1: as the player likes it
  std::vector<std::string> shown;  // pages, pickers and dialogs
};

}  // namespace velmora
