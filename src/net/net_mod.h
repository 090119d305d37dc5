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
  None = 0,             // nobody has logged in yet
  LoginConnecting = 1,  // the first attempt, from the login
  Connected = 2,
  Disconnected = 3,
  Kicked = 4,          // the server has said so; the connection ends in one of the next updates
  AutoConnecting = 5,  // the connection broke in the world: it tries again by itself
  ConnectFailed = 6,   // it has given up: the next update closes, and asks the player to return to the login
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

  NetModStatus Status() const { return status_; }

  // Both are lost while there is no connection.
  void send(std::shared_ptr<MsgUtils::msg_base> msg);
  /// A complete frame, of `len` bytes; it names its message itself.
  void SendRaw(int msgID, Bytes shareBuffer, int len);
  /// Begins to connect. Success is the hub's `OnConnect`, a failure is told to the player. Nothing happens while there
  /// is a connection.
  void LoginServer(std::string ip, int port);
  void Disconnect();
  bool IsConnected() { return status_ == NetModStatus::Connected; }
  void SetCanPing(bool b);
  /// Milliseconds from a ping to its answer.
  float GetResponseTime();
  /// The player agrees to return to the login.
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
  void CheckWaitingMessages(int away);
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

  std::unique_ptr<MsgUtils::TcpClient> client_;
  NetModStatus status_ = NetModStatus::None;
  // Real times in seconds.
  float loginConnectingTime_ = -1;   // when the attempt from the login began
  bool wasLoginConnecting_ = false;  // in the last frame
  float disconnectTime_ = -1;        // when the connection broke
  bool isAutoConnectDue_ = false;    // the next attempt to reconnect is due ...
  float readyAutoConnectTime_ = -1;  // ... a moment after this
  bool awaitsAccountLogin_ = false;  // reconnected: the server has yet to take the player in
  float accountLoginAwaitedSince_ = -1;
  bool showsBacklogHint_ = false;  // the player sees the hint that many messages wait
  std::string kickReason_;
  bool isInBackground_ = false;
  int64_t inBackgroundSince_ = 0;  // in whole seconds that count the device's sleep, too
};

}  // namespace Game
}  // namespace velmora
