#include "app/common/game_const.h"
#include "app/main.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "config/conf.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/module.h"
#include "host/app/app.h"
#include "host/app/log.h"
#include "host/input/input.h"
#include "net/tcp_client.h"
#include "platform/platform_sdk.h"
#include "ui/frames/frame_mgr.h"
#include "ui_content/loading_ui_logic.h"

namespace velmora {

using namespace Game;

namespace {

constexpr int escapeKey = 27;
constexpr int intervalNotRead = 60;  // idle seconds, also as long as no parameter says otherwise

double Now() {
  return Clock::Main().Seconds();
}

/// The parameter, once the database is open; a value that is no number is logged and counts as `otherwise`.
int Parameter(const std::string& key, int otherwise) {
  if (!SQLiteHelper::Instance().Loaded()) return otherwise;
  if (const auto number = Config::ParamNumber<int32_t>(key)) return *number;
  static std::set<std::string> told;
  const auto param = Config::ConfParam::Get(key);
  if (param && told.insert(key).second) D::error("The parameter {0} is no number: {1}", key, param->value);
  return otherwise;
}

}  // namespace

void Main::VettoSetActive() {
  lastActiveTime_ = Now();
}

int Main::IdleSeconds() const {
  return static_cast<int>(Now() - lastActiveTime_);
}

void Main::PushMsg(int msgId) {
  if (UseMsgRecorder && Inst) Inst->msgRecorder_.Push(msgId);
}

void Main::Update() {
  try {
    RunFrame();
  } catch (...) {
    host::Safely(D::CacheLogToFile);  // the log tells why, also when nothing works any more
    throw;
  }
  D::CacheLogToFile();
}

void Main::RunFrame() {
  if (host::Input().Up(escapeKey)) Events::Common::OnEscDown.SafeInvoke();
  if (!host::Input().Touches().empty() || host::Input().AnyKeyDown()) VettoSetActive();
  nextFrame_.Run();
  if (moduleMgr_) {
    moduleMgr_->Update();
  } else {
    UI::FrameMgr::Instance()->Update();
  }
  if (loadingLogic) loadingLogic->Update();
  MeasureFrameRate();
  SavePower();
  PlayHintSound();
  if (isUnpacking_) VettoMainUpdateDePress();
  if (UseMsgRecorder) msgRecorder_.Update();
}

void Main::LateUpdate() {
  if (moduleMgr_) moduleMgr_->LateUpdate();
}

void Main::MeasureFrameRate() {
  const double now = Now();
  ++frameCount_;
  ++msFrameCount;
  const auto sinceSample = static_cast<float>(now - lastSampleTime_);
  const auto threshold = static_cast<int>(static_cast<float>(host::App::Current().Rate()) * 0.6f);
  if (sinceSample >= 1) {
    lastSampleTime_ = now;
    lastFps_ = static_cast<int>(static_cast<float>(frameCount_) / sinceSample);
    frameCount_ = 0;
    if (!wasEverLowFps_) {
      wasEverLowFps_ = lastFps_ <= threshold;
      Functions::Combat::InLowFps.SafeInvoke(wasEverLowFps_);
    }
  }
  AlertLowFrameRate(sinceSample, threshold);
}

void Main::AlertLowFrameRate(float sinceSample, int threshold) {
  constexpr double secondsToAlert = 30;
  if (sinceSample > 2) isLowFps_ = false;
  if (hasAlertedLowFps_) return;
  if (!isLowFps_ && lastFps_ < threshold) {
    lowFpsSince_ = Now();
    isLowFps_ = true;
  }
  if (!isLowFps_) return;
  if (lastFps_ >= threshold) {
    isLowFps_ = false;
  } else if (Now() - lowFpsSince_ > secondsToAlert) {
    isLowFps_ = false;  // another half a minute, also when the question fails
    hasAlertedLowFps_ = OnLowFPSAlert();
  }
}

void Main::SavePower() {
  if (lowPowerInterval_ == intervalNotRead) lowPowerInterval_ = Parameter("AutoFrequencyDrop", intervalNotRead);
  host::App& app = host::App::Current();
  if (IdleSeconds() <= lowPowerInterval_) {
    if (app.Rate() != ActiveFrameRate) {
      PlatformSDK::Instance().SetSystemBrightness(false);
      app.Rate(ActiveFrameRate);
      D::error("------------------------------------帧率 665 = {0}", ActiveFrameRate);
    }
    MsgUtils::TcpClient::UseThreshold = true;
  } else if (GameState::CurrentState == States::NORMAL &&
             Functions::Player::GetSettingData.SafeInvoke(SettingType::autoLockScreen)) {
    if (app.Rate() != IdleFrameRate) {
      app.Rate(IdleFrameRate);
      D::error("------------------------------------帧率 652 = {0}", IdleFrameRate);
      PlatformSDK::Instance().SetSystemBrightness(true);
    }
    MsgUtils::TcpClient::UseThreshold = false;
  }
}

void Main::PlayHintSound() {
  if (systemHintSoundInterval_ == 0) systemHintSoundInterval_ = Parameter("SystemHintSoundInterval", 0);
  if (IdleSeconds() <= systemHintSoundInterval_) return;
  if (Now() - systemHintSoundTime_ < systemHintSoundInterval_) return;
  systemHintSoundTime_ = Now();
  Events::Common::PlaySystemHintSound.SafeInvoke();
}

void Main::VettoMainUpdateDePress() {
  shownProgress_ += progressStep_;
  if (shownProgress_ > nextProgress_ + 0.01f) return;
  Functions::Loading::SetProgressAndContent.SafeInvoke(shownProgress_,
                                                       Format("正在解压缩：{0:F3}%", shownProgress_ * 100));
}

void Main::VettoonUpdateDepress(int64_t all, int64_t now) {
  const float ratio = all <= 0 ? 1 : std::min(static_cast<float>(now) / static_cast<float>(all), 1.f);
  shownProgress_ = std::max(shownProgress_, ratio);
  isUnpacking_ = now <= all;
  nextProgress_ = std::min(shownProgress_ + 0.1f, 1.f);
}

void Main::AppPaused(bool paused) {
  if (paused) {
    PlatformSDK::Instance().SetSystemBrightness(false);
    host::Safely(Functions::Net::SetCanPing, false);
  } else {
    VettoSetActive();
    if (GameState::CurrentState == States::NORMAL) host::Safely(Functions::Net::SetCanPing, true);
  }
  Events::Common::OnApplicationPause.SafeInvoke(paused);
}

void Main::AppFocused(bool focused) {
  Events::Common::OnApplicationFocus.SafeInvoke(focused);
}

void Main::AppQuit() {
  SQLiteHelper::Instance().CloseSql();
  if (moduleMgr_) moduleMgr_->Dispose();
  D::Flush();
}

}  // namespace velmora
