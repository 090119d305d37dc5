#pragma once

#include <array>
#include <memory>
#include <string>

#include "app/common/base_module.h"
#include "base/bytes.h"

namespace velmora {

namespace MsgUtils {
class msg_base;
class TcpClient;
}  // namespace MsgUtils

namespace Game {

namespace UI {
class ClientGmObject;
}

enum class NetModStatus {
  None = 0,
  LoginConnecting = 1,
  Connected = 2,
  Disconnected = 3,
  Kicked = 4,
  AutoConnecting = 5,
  ConnectFailed = 6,
};

/// What the reconnect panel tells.
struct EnumConnectHintType {
  enum { Kicked = 0, Connecting = 1, ConfirmReturnLogin = 2, WaitDealMessage = 3 };
};
/// How far a reconnect has come, for `ReconnectChangeStatus`.
struct ReconnectStatus {
  enum { none = -1, Start = 0, AutoConnect = 1, SendInitData = 2, End = 5 };
};

/// The connection as the game sees it: connects at login, reconnects by itself in the world, and returns to the login
/// when that fails, after a kick, or after a long time in the background. Provides `Game::Functions::Net`.
class NetMod : public BaseModule {
 public:
  NetMod();
  ~NetMod() override;

  void Start() override;
  void Update() override;
  void Dispose() override;

  NetModStatus Status() const { return _netModStatus; }

  void send(std::shared_ptr<MsgUtils::msg_base> msg);
  void SendRaw(int msgID, Bytes shareBuffer, int len);
  void LoginServer(std::string ip, int port);
  void Disconnect();
  bool IsConnected() { return _netModStatus == NetModStatus::Connected; }
  void SetCanPing(bool b);
  float GetResponseTime();
  void ReturnLoginConfirm();

  /// What happens after a time in the background. Each value is a limit to be exceeded; the parameter "AppPauseTime"
  /// replaces them.
  enum PauseLimit {
    BackToLogin,    // seconds: the game returns to the login
    AskForLogin,    // seconds: the player is asked to
    CountMessages,  // seconds: the waiting messages are counted
    TooMany,        // messages: the player is asked to return to the login
    Many,           // messages: a hint is shown until they are dealt with
  };
  static inline std::array<int, 5> AppPauseTime = {360, 240, 10, 7000, 100};

 private:
  void ReadParameters();
  void OnSwitchRole() { SetCanPing(false); }
  void OnInitData();
  void OnConnectSuccess();
  void OnConnectFailed();
  void OnConnectException();
  void OnAccountReconnectResult(const MsgUtils::msg_base& msg);
  void OnSCHumanKick(const MsgUtils::msg_base& msg);
  void OnApplicationPause(bool pause);
  void OnClientGmObject(std::shared_ptr<UI::ClientGmObject> obj);

  /// Messages are delivered. Before the list of characters it's the scripts that tell a kick, and their half of the
  /// message may come a frame later.
  bool Hears();
  void UpdateLoginConnecting();
  void UpdateConnected();
  void UpdateKicked();
  void UpdateAutoConnecting();
  void ShowReconnectUI(int connectHintType, const std::string& kickReason = {});
  /// Adds or removes everything that `Start` registers.
  void Register(bool on);

  std::unique_ptr<MsgUtils::TcpClient> _client;
  NetModStatus _netModStatus = NetModStatus::None;
  // Real times in seconds.
  float _disconnectTime = -1, _readyAutoConnectTime = -1, _loginConnectingTime = -1, _waitAccountLoginTime = -1;
  bool _isReadyAutoConnect = false;   // an attempt is scheduled
  bool _showLoginConnecting = false;  // the login connect has lasted a frame
  bool _waitDealMessage = false, _waitAccountLoginSucc = false;
  std::string _kickReason;
  int64_t _pausedTime = 0;  // seconds
  bool _switchPaused = false;
};

}  // namespace Game
}  // namespace velmora
