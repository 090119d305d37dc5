#include "net/net_mod.h"

#include "app/common/game_config.h"
#include "app/common/game_const.h"
#include "app/common/game_state.h"
#include "base/clock.h"
#include "base/text/split.h"
#include "config/conf.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/texts/locale_mod.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/device/preferences.h"
#include "net/gm_toggles.h"
#include "net/msg_handler.h"
#include "net/tcp_client.h"
#include "protocol/msg/login.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game {

namespace {

namespace Net = Functions::Net;
namespace Common = Functions::Common;
using MsgUtils::MsgHandler;

constexpr const char* reconnectPanel = "UI-Reconnect.prefab";
constexpr const char* kickPanel = "UI-KickPanel.prefab";
constexpr int connectFailedText = 717030, kickedText = 6000567;
constexpr float autoConnectDuration = 10;  // seconds
constexpr float lastAttempt = 8;           // no new one so many seconds after the break
constexpr float betweenAttempts = 1;       // seconds
constexpr int fewMessages = 80;            // waiting ones: the hint of many goes

float Now() {
  return host::Time().Real();
}
int64_t WholeSeconds() {
  return static_cast<int64_t>(Clock::Main().SecondsWithSleep());
}

void HideReconnectUI() {
  Functions::UI::HideUI(reconnectPanel);
}

template <auto Method>
void Wire(int msgid, NetMod* self, bool on) {
  (on ? MsgHandler::Reg : MsgHandler::UnReg)(msgid, Bind<Method>(self));
}

}  // namespace

NetMod::NetMod() = default;
NetMod::~NetMod() = default;

void NetMod::Register(bool on) {
  Wire<&NetMod::send>(Net::Send, this, on);
  Wire<&NetMod::SendRaw>(Net::SendRaw, this, on);
  Wire<&NetMod::LoginServer>(Net::LoginServer, this, on);
  Wire<&NetMod::Disconnect>(Net::Disconnect, this, on);
  Wire<&NetMod::OnSwitchRole>(Net::SwitchRoles, this, on);
  Wire<&NetMod::IsConnected>(Net::IsConnected, this, on);
  Wire<&NetMod::SetCanPing>(Net::SetCanPing, this, on);
  Wire<&NetMod::GetResponseTime>(Net::GetNetworkResponseTime, this, on);
  Wire<&NetMod::ReturnLoginConfirm>(Common::ReturnLoginConfirm, this, on);
  Wire<&NetMod::OnApplicationPause>(Events::Common::OnApplicationPause, this, on);
  Wire<&NetMod::OnInitData>(Events::Common::OnInitData, this, on);
  Wire<&NetMod::OnClientGmObject>(Events::Common::OnClientGmObject, this, on);
  Wire<&NetMod::OnAccountReconnectResult>(msg::MsgDef::SCAccountReconnectResult, this, on);
  Wire<&NetMod::OnSCHumanKick>(msg::MsgDef::SCHumanKick, this, on);
}

void NetMod::Start() {
  client_ = std::make_unique<MsgUtils::TcpClient>();
  client_->SetConnectExceptionCallback(Bind<&NetMod::OnConnectException>(this));
  client_->SetConnectFailedCallback(Bind<&NetMod::OnConnectFailed>(this));
  client_->SetConnectSucceedCallback(Bind<&NetMod::OnConnectSuccess>(this));
  ReadParameters();
  Register(true);
}

void NetMod::ReadParameters() {
  if (const auto param = Config::ConfParam::Get("AppPauseTime")) {
    try {
      size_t entry = 0;
      for (const std::string_view piece : Split(param->value, ",")) AppPauseTime.at(entry++) = NumberIn<int32_t>(piece);
    } catch (const std::exception& error) {
      host::LogError("====网络日志：未找到ConfParam中的AppPauseTime字段！{0}", error.what());
    }
  }
  if (const auto pause = Config::ParamNumber<int32_t>("LoopSleepMS")) {
    MsgUtils::TcpClient::LoopSleepMS = *pause;
    host::LogError("====网络日志：Set TCP LoopSleepMS to:{0}", *pause);
  }
}

void NetMod::Dispose() {
  Register(false);
  if (client_) client_->Close(true);  // the rest comes with its destructor
  host::LogError("====网络日志：网络强制关闭， 原因为 调用了NetMod.Dispose()！");
}

void NetMod::Update() {
  if (!client_) return;  // enabled before it is started
  client_->Update(Hears());
  switch (status_) {
    case NetModStatus::LoginConnecting:
      return UpdateLoginConnecting();
    case NetModStatus::Connected:
      return UpdateConnected();
    case NetModStatus::Kicked:
      return UpdateKicked();
    case NetModStatus::AutoConnecting:
      return UpdateAutoConnecting();
    case NetModStatus::ConnectFailed:
      status_ = NetModStatus::Disconnected;
      client_->Close(true);
      host::LogError("====网络日志：网络强制关闭， 原因为 ConnectFailed！");
      return ShowReconnectUI(EnumConnectHintType::ConfirmReturnLogin);
    case NetModStatus::None:
    case NetModStatus::Disconnected:
      return;
  }
}

bool NetMod::Hears() {
  return IsConnected() || (status_ == NetModStatus::Kicked && GameState::CurrentState < States::SELECTROLE);
}

void NetMod::UpdateLoginConnecting() {
  if (!std::exchange(wasLoginConnecting_, true)) return;
  if (Now() - loginConnectingTime_ < autoConnectDuration) return;
  status_ = NetModStatus::Disconnected;
  client_->Close(true);
  host::LogError("====网络日志：网络强制关闭， 原因为 等待连接超过10秒！");
  HideReconnectUI();
  Common::ShowMessage.SafeInvoke(LocaleMod::GetStringFromTable(connectFailedText));
}

void NetMod::UpdateConnected() {
  client_->DealMessage();
  if (showsBacklogHint_ && client_->GetUndealMessageNum() < fewMessages) {
    showsBacklogHint_ = false;
    HideReconnectUI();
  }
  if (awaitsAccountLogin_ && Now() - accountLoginAwaitedSince_ >= autoConnectDuration) {
    awaitsAccountLogin_ = false;
    host::LogError("====网络日志：登录或初始化超时，触发返回登录界面！ time:{0}", Now());
    status_ = NetModStatus::ConnectFailed;
  }
}

void NetMod::UpdateKicked() {
  if (Hears()) return client_->DealMessage();
  const auto mark = [](int step) { host::LogError("====网络日志：网络强制关闭， 原因为 被服务器踢了！{0}", step); };
  mark(1);
  host::Safely(Events::Common::ombraCheckPhoneBind, false);  // else he would be kicked for ever
  status_ = NetModStatus::Disconnected;
  mark(2);
  client_->Close(true);
  mark(3);
  HideReconnectUI();
  mark(4);
  if (kickReason_.empty()) {
    host::LogError("====网络日志：被踢原因为空！");
    kickReason_ = LocaleMod::GetStringFromTable(kickedText);
  }
  Functions::UI::ShowUI(kickPanel, kickReason_);
  mark(5);
}

void NetMod::UpdateAutoConnecting() {
  if (isAutoConnectDue_ && Now() - readyAutoConnectTime_ >= betweenAttempts) {
    host::LogError("====网络日志：开始重连！ time:{0}", Now());
    isAutoConnectDue_ = false;
    client_->Connect(GameConfig::serverIP, GameConfig::serverPort);
  }
  if (!isAutoConnectDue_ && Now() - disconnectTime_ >= autoConnectDuration) {
    host::LogError("====网络日志：重连多次后失败，触发返回登录界面！ time:{0}", Now());
    status_ = NetModStatus::ConnectFailed;
  }
}

void NetMod::ShowReconnectUI(int connectHintType, const std::string& kickReason) {
  const std::shared_ptr<UI::Frame> panel = UI::FrameMgr::Instance()->GetFrame(reconnectPanel);
  if (panel && panel->Visible()) {
    Common::UpdateRecconectUIInfo.SafeInvoke(connectHintType, kickReason);
    return;
  }
  if (panel && !panel->IsResOK()) HideReconnectUI();  // while it loads, only a new opening takes the new hint
  const ValueArray parameters{{connectHintType, kickReason}};
  Functions::UI::ShowUI(reconnectPanel, std::make_shared<ValueArray>(parameters));
}

void NetMod::send(std::shared_ptr<MsgUtils::msg_base> msg) {
  if (IsConnected() && msg) client_->Send(std::move(msg));
}

void NetMod::SendRaw(int, Bytes shareBuffer, int len) {
  if (IsConnected()) client_->SendRaw(shareBuffer, len);
}

void NetMod::SetCanPing(bool b) {
  client_->CanPing(b);
}

float NetMod::GetResponseTime() {
  return client_->PingResponeTime();
}

void NetMod::LoginServer(std::string ip, int port) {
  if (!client_->Connect(ip, port)) return;
  D::bilog(800);
  wasLoginConnecting_ = false;
  loginConnectingTime_ = Now();
  status_ = NetModStatus::LoginConnecting;
  ShowReconnectUI(EnumConnectHintType::Connecting);
}

void NetMod::OnConnectSuccess() {
  host::LogError("====netMod log: OnConnectSuccess !");
  if (status_ == NetModStatus::ConnectFailed) return;  // too late: this frame closes it
  if (status_ != NetModStatus::AutoConnecting) {
    showsBacklogHint_ = awaitsAccountLogin_ = false;
    status_ = NetModStatus::Connected;
    Events::Net::OnConnect.SafeInvoke();
    return;
  }
  status_ = NetModStatus::Connected;
  awaitsAccountLogin_ = true;
  accountLoginAwaitedSince_ = Now();
  auto request = std::make_shared<msg::CSAccountReconnect>();
  request->name = host::Prefs().Text(GameConst::LOGIN_USER);
  request->roleId = ParseLong(host::Prefs().Text(GameConst::LOGIN_ROLE)).value_or(-1);
  request->sceneSn = Functions::Scene::GetCurStageSN.SafeInvoke();
  request->sessionKey = 0;
  Net::Send.SafeInvoke(std::move(request));
  host::Safely(Common::ReconnectChangeStatus, ReconnectStatus::AutoConnect);
  host::LogError("====网络日志：自动重连成功, 发送 CSAccountReconnect time:{0}", Now());
}

void NetMod::OnConnectFailed() {
  if (status_ == NetModStatus::AutoConnecting) {
    if (Now() - disconnectTime_ >= lastAttempt) return;
    isAutoConnectDue_ = true;
    readyAutoConnectTime_ = Now();
    return;
  }
  host::LogError("====netMod log: OnConnectFailed !");
  if (GameState::CurrentState >= States::SWITCHACCOUNT) {
    status_ = NetModStatus::ConnectFailed;
    return;
  }
  status_ = NetModStatus::Disconnected;
  client_->Close(true);
  host::LogError("====网络日志：网络强制关闭， 原因为 网络连接失败！");
  HideReconnectUI();
  Common::ShowMessage.SafeInvoke(LocaleMod::GetStringFromTable(connectFailedText));
}

void NetMod::OnConnectException() {
  host::LogError("====网络日志：OnConnectException 网络异常中断！ time:{0}", Now());
  if (status_ == NetModStatus::Kicked && GameState::CurrentState >= States::SELECTROLE) return;  // it tells why
  if (GameState::CurrentState != States::NORMAL) {
    if (status_ != NetModStatus::Disconnected) status_ = NetModStatus::ConnectFailed;
    return;
  }
  if (status_ != NetModStatus::Connected) return;
  readyAutoConnectTime_ = Now();
  if (!awaitsAccountLogin_) disconnectTime_ = readyAutoConnectTime_;  // else the same break goes on
  isAutoConnectDue_ = true;
  status_ = NetModStatus::AutoConnecting;
  host::Safely(Common::ReconnectChangeStatus, ReconnectStatus::Start);
  ShowReconnectUI(EnumConnectHintType::Connecting);
}

void NetMod::OnAccountReconnectResult(const MsgUtils::msg_base& msg) {
  const int code = dynamic_cast<const msg::SCAccountReconnectResult&>(msg).resultCode;
  if (code < 0) {
    host::LogError("====网络日志：OnAccountReconnectResult 重连失败！ 返回登录界面！ resultCode:{0}", code);
    status_ = NetModStatus::ConnectFailed;
    host::Safely(Common::ReconnectChangeStatus, ReconnectStatus::End);
  } else {
    HideReconnectUI();
    Net::Send.SafeInvoke(std::make_shared<msg::CSInitData>());
    host::LogError("====网络日志：OnAccountReconnectResult 重连成功！ 发送 CSInitData time:{0}", Now());
    if (Functions::Scene::IsWaitingEnterResult.SafeInvoke()) {
      Net::Send.SafeInvoke(std::make_shared<msg::CSStageEnter>());
      host::LogError("====网络日志：OnAccountReconnectResult 重连成功！ 发送 CSStageEnter time:{0}", Now());
    }
    host::Safely(Common::ReconnectChangeStatus, ReconnectStatus::SendInitData);
  }
  Functions::Scene::HeroClearStatus.SafeInvoke();
}

void NetMod::OnInitData() {
  awaitsAccountLogin_ = false;
  client_->CanPing(true);
}

void NetMod::OnSCHumanKick(const MsgUtils::msg_base& msg) {
  kickReason_ = dynamic_cast<const msg::SCHumanKick&>(msg).reason;
  status_ = NetModStatus::Kicked;
}

void NetMod::Disconnect() {
  status_ = NetModStatus::Disconnected;
  client_->Close(true);
  host::LogError("====网络日志：网络强制关闭， 原因为 调用了NetMod.Disconnect()！");
  HideReconnectUI();
}

void NetMod::ReturnLoginConfirm() {
  status_ = NetModStatus::Disconnected;
  client_->Close(true);
  host::LogError("====网络日志：网络强制关闭， 原因为 调用了NetMod.ReturnLoginConfirm()！");
  Net::ReturnToLogin.SafeInvoke();
}

void NetMod::OnApplicationPause(bool pause) {
  host::LogError("NetMod:OnApplicationPause:{0}:{1}", pause, Now());
  if (!pause) {  // whatever it waits for has its whole time again
    loginConnectingTime_ = accountLoginAwaitedSince_ = disconnectTime_ = readyAutoConnectTime_ = Now();
    if (status_ == NetModStatus::AutoConnecting) {
      client_->Close(true);  // an old attempt may hang on a network that is gone
      isAutoConnectDue_ = true;
    }
  }
  if (GameState::CurrentState < States::NORMAL) return;
  if (pause) {
    inBackgroundSince_ = WholeSeconds();
    isInBackground_ = true;
    return;
  }
  if (!std::exchange(isInBackground_, false)) return;
  // Who reads why he is out stays there until he has read it.
  if (status_ == NetModStatus::Disconnected && UI::FrameMgr::Instance()->IsVisible(kickPanel)) return;
  const auto away = static_cast<int>(WholeSeconds() - inBackgroundSince_);
  if (away > AppPauseTime[BackToLogin]) {
    host::LogError("NetMod:OnApplicationPause:{0} {1} 切入后台大于{2}秒，直接返回到登录！", pause, away,
                   AppPauseTime[BackToLogin]);
    HideReconnectUI();
    ReturnLoginConfirm();
  } else if (away > AppPauseTime[AskForLogin]) {
    host::LogError("NetMod:OnApplicationPause:{0} {1} 切入后台大于{2}秒，将提示返回登录！", pause, away,
                   AppPauseTime[AskForLogin]);
    status_ = NetModStatus::ConnectFailed;
  } else if (away > AppPauseTime[CountMessages] && IsConnected()) {
    CheckWaitingMessages(away);
  }
}

/// After `away` seconds in the background: what can't be caught up with leads back to the login.
void NetMod::CheckWaitingMessages(int away) {
  host::LogError("NetMod:OnApplicationPause:False {0} 丢弃消息{1}条！", away, client_->DiscardUndealMessage());
  const int waiting = client_->GetUndealMessageNum();
  if (waiting > AppPauseTime[TooMany]) {
    host::LogError("NetMod:OnApplicationPause:False {0} 未读消息{1}条！大于{2}条，将提示返回登录！", away, waiting,
                   AppPauseTime[TooMany]);
    status_ = NetModStatus::ConnectFailed;
  } else if (waiting > AppPauseTime[Many]) {
    host::LogError("NetMod:OnApplicationPause:False {0} 未读消息{1}条！", away, waiting);
    showsBacklogHint_ = true;
    ShowReconnectUI(EnumConnectHintType::WaitDealMessage);
  }
}

void NetMod::OnClientGmObject(std::shared_ptr<UI::ClientGmObject> obj) {
  if (const auto* log = dynamic_cast<SetShowMSGLog*>(obj.get())) MsgUtils::TcpClient::DebugMode = log->ShouldShow;
  if (const auto* log = dynamic_cast<SetEnableLog*>(obj.get())) D::EnableLogInfo = log->Enable;
  if (const auto* log = dynamic_cast<SetEnableLogToFile*>(obj.get())) D::EnableLogToFile = log->Enable;
  if (const auto* number = dynamic_cast<PlayerNumSetByServer*>(obj.get())) {
    Functions::GM::SetPlayerNumByServer.SafeInvoke(number->Enable);
  }
}

}  // namespace velmora::Game
