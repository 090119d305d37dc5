#pragma once

#include <string>

#include "host/draw/texture.h"

namespace velmora {

/// The start-up loading screen: there before any layout, table or script is loaded.
class LoadingUILogic : public Tracked {
 public:
  /// Shows the network error; its button asks the entry service once more.
  void ShowNetError(std::string content) { netError = std::move(content); }
  /// From now on there is a picture behind the screen.
  void StartLoadBG() { IsLoadingBGLoaded = true; }
  void SetBG(Ref<host::Texture> texture) { background = std::move(texture); }

  bool IsLoadingBGLoaded = false;
  std::string netError;  // empty: not shown
  Ref<host::Texture> background;
};

}  // namespace velmora
