#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "ui/frames/ui_logic_base.h"

namespace velmora {

namespace host {
class Texture;
}
namespace Game::UI {
class GameImage;
class GameLabel;
class GameProgressBar;
class GameTexture;
}  // namespace Game::UI
class CDNBundleMapAlert;
class CDNUpdateResAlert;
class LoadingCfg;
class LoadingData;
class NetErrorAlert;

/// The start-up loading screen: there before any layout, table or script is loaded, so its texts come from the packaged
/// configuration. Shows progress, hints and changing pictures, and asks when something went wrong. The start-up drives
/// it. It keeps still while a store examines the build.
class LoadingUILogic : public Game::UI::UILogicBase {
 public:
  LoadingUILogic();
  ~LoadingUILogic() override;

  void OnInit() override;
  void Update() override;
  void Dispose() override;
  /// Takes back what it provides to `Game::Functions::Loading`. The end of the login still ends it.
  void ClearDelegate();

  void Show(const LoadingCfg& cfg);
  void Show(float progress, const std::string& content);
  void ShowNetError(const std::string& content);
  /// From now on there is a picture behind the screen.
  void StartLoadBG();
  void SetBG(Ref<host::Texture> texture);
  void StartLoadQRCode();

  // The login is on its way; its last step ends this screen.
  void OnLoginSceneLoaded();
  void OnLoginUIInited();
  void OnLoginBGLoaded();

  bool IsLoadingBGLoaded = false;

  std::shared_ptr<Game::UI::GameProgressBar> bar;
  std::shared_ptr<Game::UI::GameLabel> lbContent, updateContent, lbPercent, lbHint;
  std::shared_ptr<Game::UI::GameTexture> imgBg, imgQRCode;
  std::shared_ptr<Game::UI::GameImage> underBlackBg, XTS;
  std::shared_ptr<Game::UI::GameUIComponent> uiQRCode, uiHintBox;
  std::shared_ptr<NetErrorAlert> netErrorAlert;
  std::shared_ptr<CDNBundleMapAlert> cdnBundleMapAlert;
  std::shared_ptr<CDNUpdateResAlert> cdnUpdateResAlert;

 private:
  void Provide(bool on);
  void FollowLogin(bool on);
  void StartSmoothProgress() { isSmooth_ = true; }
  void SetProgress(float pb);
  /// The progress of a part of the loading, which takes the bar from 15 to 95 percent.
  void SetFakeProgress(float pb) { SetProgress(pb * 0.8f + 0.15f); }
  void SetProgressAndContent(float pb, std::string text);
  void SetDownProgress(float pb, int64_t downSize, int64_t totalSize);
  void SetDownProgressAndContent(float pb, std::string text);
  void ShowAlert(int) {}
  void ShowCDNAlert(int cdnCode);
  void ShowCDNConfirm(int num, int size, Delegate<void(Value)> act, Value data);
  void FinishLoadingBundle(LoadingData* data);

  void Tick();
  void ShowHint(int index);
  void ChangeBackground();
  void UpdateSmoothProgress();
  void ShowBar(float value);

  std::unique_ptr<LoadingCfg> config_;
  int hintIndex_ = -1, lastHintIndex_ = -1;
  int hintTicks_ = 0;  // since the hint last changed
  float hintUpdateInterval_ = 1, nextUpdateTime_ = 0;
  int pictureTicks_ = 0;
  bool isSmooth_ = false;
  float smoothTime_ = 0;  // seconds of it
  float reportedProgress_ = 0;
};

}  // namespace velmora
