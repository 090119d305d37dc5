#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/draw/texture.h"
#include "host/tree/node.h"

namespace velmora {

class LoadingCfg;
class LoadingData;

/// The start-up loading screen: there before any layout, table or script is loaded. It keeps what it shows.
class LoadingUILogic : public Tracked {
 public:
  /// Takes its root object, and provides `Game::Functions::Loading`.
  void Init(Ref<host::Node> root);
  Ref<host::Node> RootObj() const { return root_; }
  /// Takes back what it provides.
  void ClearDelegate();
  void Dispose() { ClearDelegate(); }
  void Update() {}

  void Show(const LoadingCfg& cfg);
  void Show(float value, const std::string& text);
  /// Shows the network error; its button asks the entry service once more.
  void ShowNetError(std::string text) { netError = std::move(text); }
  /// From now on there is a picture behind the screen.
  void StartLoadBG() { IsLoadingBGLoaded = true; }
  void SetBG(Ref<host::Texture> texture) { background = std::move(texture); }

  float progress = 0;  // 0 to 1
  std::string content;
  std::vector<std::string> hints;
  int alert = 0;  // of the resource service; 0: none
  bool IsLoadingBGLoaded = false;
  std::string netError;  // empty: not shown
  Ref<host::Texture> background;

 private:
  void SetProgress(float pb) { progress = pb; }
  void SetProgressAndContent(float pb, std::string text) { Show(pb, text); }
  void SetDownProgress(float pb, int64_t, int64_t) { progress = pb; }
  void ShowCDNAlert(int code) { alert = code; }
  void Provide(bool on);

  Ref<host::Node> root_;
};

}  // namespace velmora
