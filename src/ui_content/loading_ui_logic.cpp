/*
 * Runs the loading screen: bar, texts, hints, background pictures and alerts. Show prepares a
 * showing from its configuration, and Update then changes hints and pictures by time and moves the
 * bar. Loading code reports through the hub functions wired in Provide: SetProgress only stores a
 * value, which the smooth progress turns into what the bar shows, while the download reports set
 * the bar directly. The login events push the stored value to its end, and the last of them ends
 * the screen. While IsCurVersionInExamine is set, Show with a configuration and the progress
 * reports do nothing.
 */
#include "ui_content/loading_ui_logic.h"

#include <array>

#include "app/common/game_config.h"
#include "app/main.h"
#include "core/hub.h"
#include "core/services/timer_mod.h"
#include "core/texts/locale_mod.h"
#include "engine/root/loading_data.h"
#include "engine/root/root_core.h"
#include "host/app/app.h"
#include "host/device/device.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui_content/loading_alerts.h"

namespace velmora {

using namespace Game::UI;
namespace Loading = Game::Functions::Loading;

namespace {

// Files beside the bundles that show behind the screen: by their keys, and their names where no key is configured.
constexpr std::array pictureKeys = {"loading", "loading1", "loading2"};
// Same order and length as the keys, since ChangeBackground uses one index for both.
constexpr std::array pictureNames = {"Loading.png", "Loading1.png", "Loading2.png"};
// In ticks of hintUpdateInterval_: with an interval of 2 seconds, a hint stays for 6 seconds and a
// picture for 12.
constexpr int ticksForHint = 3, ticksForPicture = 6;
constexpr float widestRatio = 2.16f;  // wider screens get a larger picture

std::string Text(const char* id) {
  return GameConfig::GetStr(id);
}
bool UnderReview() {
  return GameConfig::IsCurVersionInExamine;
}

void EndLoading() {
  Main::Inst->ClearLoading();
}

}  // namespace

LoadingUILogic::LoadingUILogic() : config_(std::make_unique<LoadingCfg>()) {}
LoadingUILogic::~LoadingUILogic() = default;

void LoadingUILogic::OnInit() {
  UILogicBase::OnInit();
  bar = Make<GameProgressBar>("loadingPb");
  lbContent = Make<GameLabel>("Content");
  updateContent = Make<GameLabel>("DownContent");
  lbPercent = Make<GameLabel>("Percent");
  imgBg = Make<GameTexture>("btnimage");
  uiQRCode = Make<GameUIComponent>("QRCodeBox");
  imgQRCode = Make<GameTexture>("QRCodeBox/QRCode");
  underBlackBg = Make<GameImage>("BG");
  netErrorAlert = Make<NetErrorAlert>("NetErrorAlert");
  cdnBundleMapAlert = Make<CDNBundleMapAlert>("Alert2");
  cdnUpdateResAlert = Make<CDNUpdateResAlert>("Alert3");
  uiHintBox = Make<GameUIComponent>("HintBox");
  lbHint = Make<GameLabel>("HintBox/Mask/Hint0");
  XTS = Make<GameImage>("HintBox/Mask/titleImg");
  // These stay hidden until a showing or a report needs them.
  for (GameUIComponent* hidden : std::initializer_list<GameUIComponent*>{
           bar.get(), lbContent.get(), underBlackBg.get(), netErrorAlert.get(), lbHint.get(), XTS.get()}) {
    hidden->SetVisible(false);
  }
  bar->Value(0);
  updateContent->Text("");
  lbPercent->Text("0%");

  updateInterval = 0.03f;
  const std::string interval = Text("HINT_SHOW_INTERVAL");
  // Without the setting the interval keeps its initial value. A setting that is no number gives 0,
  // and then every Update ticks while there are hints.
  if (!interval.empty()) hintUpdateInterval_ = ParseFloat(interval).value_or(0);
  Provide(true);
  FollowLogin(true);
  const auto width = static_cast<float>(host::Screen().Width()), height = static_cast<float>(host::Screen().Height());
  // A screen of 2400 by 1080 has a ratio of 2.22, so the picture grows by 2.22 / 2.16, about 1.03.
  // Narrower screens keep the scale of the layout.
  if (width / height > widestRatio && imgBg->gameObject) {
    imgBg->gameObject->Scale(Vec3(width / height / widestRatio));
  }
}

void LoadingUILogic::Provide(bool on) {
  Wire<&LoadingUILogic::StartSmoothProgress>(Loading::StartSmoothProgress, this, on);
  Wire<&LoadingUILogic::SetProgress>(Loading::SetProgress, this, on);
  Wire<&LoadingUILogic::SetFakeProgress>(Loading::SetFakeProgress, this, on);
  Wire<&LoadingUILogic::SetProgressAndContent>(Loading::SetProgressAndContent, this, on);
  Wire<&LoadingUILogic::SetDownProgress>(Loading::SetDownProgress, this, on);
  Wire<&LoadingUILogic::SetDownProgressAndContent>(Loading::SetDownProgressAndContent, this, on);
  Wire<&LoadingUILogic::ShowAlert>(Loading::ShowAlert, this, on);
  Wire<&LoadingUILogic::ShowCDNAlert>(Loading::ShowCDNAlert, this, on);
  Wire<&LoadingUILogic::ShowCDNConfirm>(Loading::ShowCDNConfirm, this, on);
  Wire<&LoadingUILogic::FinishLoadingBundle>(Game::Functions::BundleDownload::FinishDownloadBundle, this, on);
}

// Apart from Provide, so that ClearDelegate can withdraw the hub functions while the login events
// still arrive and can end the screen.
void LoadingUILogic::FollowLogin(bool on) {
  Wire<&LoadingUILogic::OnLoginSceneLoaded>(Game::Events::Loading::OnLoginSceneLoaded, this, on);
  Wire<&LoadingUILogic::OnLoginUIInited>(Game::Events::Loading::OnLoginUIInited, this, on);
  Wire<&LoadingUILogic::OnLoginBGLoaded>(Game::Events::Loading::OnLoginBGLoaded, this, on);
}

void LoadingUILogic::ClearDelegate() {
  Provide(false);
}

void LoadingUILogic::Dispose() {
  UILogicBase::Dispose();
  imgBg->ClearRawResKey();
  uiQRCode->SetVisible(false);
  ClearDelegate();
  FollowLogin(false);
}

// --- A showing

void LoadingUILogic::Show(const LoadingCfg& shown) {
  if (UnderReview()) return;
  *config_ = shown;
  const bool hints = !config_->hints.empty();
  uiHintBox->Visible(hints);
  // Update ticks only with this on, and Tick is also what changes the pictures: a showing without
  // hints keeps its background. It also guards Tick from drawing out of an empty list.
  NeedUpdateByFrame = hints;
  if (hints) {
    lastHintIndex_ = host::Random().Below(0, static_cast<int>(config_->hints.size()));
    XTS->Visible(true);
    lbHint->Visible(true);
    ShowHint(lastHintIndex_);
    nextUpdateTime_ = host::Time().Real() + hintUpdateInterval_;
  }
  lbContent->Visible(!config_->content.empty());
  lbContent->Text(config_->content);
  updateContent->Visible(false);
  updateContent->Text("");
  bar->Visible(true);
  lbPercent->Visible(false);
  underBlackBg->Visible(true);
  cdnBundleMapAlert->Visible(false);
  cdnUpdateResAlert->Visible(false);
}

void LoadingUILogic::Show(float progress, const std::string& content) {
  bar->Value(progress);
  lbContent->Text(content);
  // With both at zero, a smooth progress that is running starts again from its first 10 percent at
  // the next Update, whatever value was set above.
  smoothTime_ = reportedProgress_ = 0;
}

void LoadingUILogic::ShowNetError(const std::string& content) {
  netErrorAlert->Visible(true);
  netErrorAlert->ShowError(content);
}

// While IsCurVersionInExamine is set, the picture shows alone, without bar, text or dark ground.
void LoadingUILogic::StartLoadBG() {
  bar->Visible(!UnderReview());
  lbContent->Visible(!UnderReview());
  underBlackBg->Visible(!UnderReview());
  imgBg->Visible(true);
  IsLoadingBGLoaded = true;
}

void LoadingUILogic::SetBG(Ref<host::Texture> texture) {
  imgBg->Texture(std::move(texture));
}

void LoadingUILogic::StartLoadQRCode() {
  uiQRCode->Visible(true);
  imgQRCode->ResInStream = true;
  imgQRCode->RawResKey("qrcode");
}

// --- Frame by frame

void LoadingUILogic::Update() {
  if (NeedUpdateByFrame && host::Time().Real() >= nextUpdateTime_) Tick();
  if (isSmooth_) UpdateSmoothProgress();
}

void LoadingUILogic::Tick() {
  // Counted from now and not from the time that was due, so a long frame costs one tick instead of
  // a burst to catch up.
  nextUpdateTime_ = host::Time().Real() + hintUpdateInterval_;
  if (++hintTicks_ == ticksForHint) {
    hintTicks_ = 0;
    // A limit, because a single hint can never differ from itself. With two hints, five even draws
    // repeat the old one about once in 32 times.
    constexpr int draws = 5;
    int next = lastHintIndex_;
    for (int i = 0; i < draws && next == lastHintIndex_; ++i) {
      next = host::Random().Below(0, static_cast<int>(config_->hints.size()));
    }
    lastHintIndex_ = next;
    ShowHint(next);
  }
  // This counter isn't set back, as its value also picks the picture: 6 gives index 1, 12 gives 2,
  // 18 gives 0 again.
  if (++pictureTicks_ % ticksForPicture == 0) ChangeBackground();
}

void LoadingUILogic::ShowHint(int index) {
  hintIndex_ = index;
  lbHint->Text(config_->hints[static_cast<size_t>(index)]);
}

void LoadingUILogic::ChangeBackground() {
  const size_t index = static_cast<size_t>(pictureTicks_ / ticksForPicture) % pictureKeys.size();
  const std::string key = pictureKeys[index];
  GameConfig::AddExtraResInfo(key, {key, pictureNames[index], 100});  // unless it is configured
  imgBg->Visible(true);
  imgBg->ResInStream = true;
  imgBg->RawResKey(key);
  imgBg->OnRawImageLoaded(While(this, [this] { IsLoadingBGLoaded = true; }));
}

void LoadingUILogic::UpdateSmoothProgress() {
  float shown = reportedProgress_;
  if (reportedProgress_ < 0.99f) {
    smoothTime_ += host::Time().Delta();
    // 10 percent are there from the beginning, 60 fill up by themselves, and only 30 tell how far it is.
    shown = reportedProgress_ * 30 / 100 + std::min(smoothTime_ * 0.125f, 0.6f) + 0.1f;
  }
  ShowBar(shown);
  uiHintBox->Visible(true);
  // Repeated at each update, so a download text set in between disappears again while the smooth
  // progress runs.
  updateContent->Visible(false);
}

void LoadingUILogic::ShowBar(float value) {
  bar->Value(value);
  // Cut off, not rounded: 0.999 reads 99%, and 100% appears only with a full bar.
  lbPercent->Text(std::to_string(static_cast<int>(value * 100)) + "%");
}

// --- What others report

void LoadingUILogic::SetProgress(float pb) {
  if (!UnderReview()) reportedProgress_ = pb;
}

void LoadingUILogic::SetProgressAndContent(float pb, std::string text) {
  if (UnderReview()) return;
  reportedProgress_ = pb;
  lbContent->Visible(true);
  lbContent->Text(text);
  updateContent->Visible(false);
}

// Leaves the stored progress alone, so a running smooth progress puts its own value on the bar at
// the next Update.
void LoadingUILogic::SetDownProgressAndContent(float pb, std::string text) {
  if (UnderReview()) return;
  ShowBar(pb);
  updateContent->Visible(true);
  updateContent->Text(text);
  lbContent->Visible(false);
}

// The byte counts passed in aren't used; the text takes its sizes and speed from the resource
// manager's loading data. The bar moves even if that data says nothing needs loading; only the
// text is left as it was.
void LoadingUILogic::SetDownProgress(float pb, int64_t, int64_t) {
  if (UnderReview()) return;
  ShowBar(pb);
  const LoadingData& data = RootCore::ResMgr()->GetLoadingData();
  if (!data.NeedLoading) return;
  const std::string lead = config_->download.empty() ? Text("717049") : config_->download;
  const std::string network = host::Device().network == host::Network::Local ? "WIFI" : Text("780007");
  lbContent->Visible(false);
  updateContent->Visible(true);
  // Lead and details are joined before formatting, so a configured download text may hold
  // placeholders too. They are numbered across both: loaded size, total size, speed, network.
  updateContent->Text(Format(lead + Text("717050"), LocaleMod::BytesChange(data.DownSize),
                             LocaleMod::BytesChange(data.TotalSize), data.SpeedStr, network));
}

void LoadingUILogic::ShowCDNAlert(int cdnCode) {
  cdnBundleMapAlert->SetCDNInfo(cdnCode);
  cdnBundleMapAlert->Visible(true);
}

// Unlike the progress reports, the alerts also appear while IsCurVersionInExamine is set.
void LoadingUILogic::ShowCDNConfirm(int num, int size, Delegate<void(Value)> act, Value data) {
  cdnUpdateResAlert->SetUIInfo(num, size, std::move(act), std::move(data));
  cdnUpdateResAlert->Visible(true);
}

void LoadingUILogic::FinishLoadingBundle(LoadingData*) {
  updateContent->Text(Text("717038"));
}

void LoadingUILogic::OnLoginSceneLoaded() {
  // Only the first login scene counts: another one would pull the progress back to 0.96 after the
  // later steps.
  Wire<&LoadingUILogic::OnLoginSceneLoaded>(Game::Events::Loading::OnLoginSceneLoaded, this, false);
  SetProgress(0.96f);
}

void LoadingUILogic::OnLoginUIInited() {
  SetProgress(0.98f);
}

void LoadingUILogic::OnLoginBGLoaded() {
  // The short delay leaves time for an Update to show the full bar before the screen is cleared.
  // The timer runs even where SetProgress ignores the report, so the screen ends in either case.
  TimerMod::SetTimeout(Bind<&EndLoading>(), 0.1f);
  SetProgress(1);
}

}  // namespace velmora
