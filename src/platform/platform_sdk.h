#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/tracked.h"

namespace velmora {

class TaviroSdkCallback;

/// The one place through which the client talks to the publisher's SDK, and asks the device. It logs the player in and
/// out, carries payments and reports, and keeps who is logged in. What the SDK answers comes on the hub. Where the
/// player is logged in without the SDK, nothing here reaches it. Main thread only.
class PlatformSDK : public Tracked {
 public:
  /// The SDK's class on the phone's side.
  static constexpr const char* bridgeClass = "com.taviro.sdk.TaviroBridge";

  static PlatformSDK& Instance();

  // --- The account

  /// Starts the SDK; once it is up it logs the player in. Does nothing when it is up already.
  void Init();
  /// On a developer's device: he logs in without the SDK.
  static bool IsForDevelopers();
  /// Whether the SDK is in use and up.
  bool IsUseSDK() const { return usesSDK_ && SdkInited; }
  /// Does nothing while somebody is logged in.
  void Login();
  void Logout();
  /// The SDK asks the player for another account.
  void SwitchAccount();
  /// Starts an SDK once more that is up already.
  void SdkInit();
  /// The event "OnLoginClick", before anybody is logged in, tries the login again.
  void ReportEvent(const std::string& eventStr);
  /// All the same: the SDK asks whether to leave, and answers with an event.
  void EndOrRestartGame();
  void EndGame() { EndOrRestartGame(); }
  void KillGame() { EndOrRestartGame(); }

  /// The account id at the publisher; empty before the login. One that is set is remembered for reconnects.
  const std::string& Uid() const { return userId_; }
  void Uid(std::string id);
  /// Of the login; empty: nobody is logged in. Never logged.
  const std::string& Token() const { return token_; }
  void Token(std::string value) { token_ = std::move(value); }
  std::string Uname;  // as the publisher shows it
  std::string PushToken;
  bool SdkInited = false;  // the SDK is up
  bool Logouting = false;  // since the first logout
  bool Canlogin = false;   // a login was tried

  // --- Payments and reports. The game goes on without a report or a service that fails; the log tells of it.

  /// The answer is one of the hub's pay events. `amount`: in thousandths.
  void PurchaseInfo(const std::string& orderId, const std::string& goodName, int64_t amount,
                    const std::string& productId, const std::string& serverId, const std::string& roleName,
                    const std::string& roleLevel, const std::string& extension, int diamond,
                    const std::string& pcallback, const std::string& flag);
  /// `type`: "1" a new role, "2" a new level, "3" it enters a server.
  void SetRoleData(const std::string& type, const std::string& role_id, const std::string& role_name,
                   const std::string& role_level, const std::string& server_id, const std::string& server_name,
                   const std::string& balance, const std::string& vip, const std::string& role_create_time);
  int getStoreCoinValueToSum = 0, getStoreCoindiamond = 0;  // of the last purchase

  /// Any other service of the SDK. Its answer is the hub's `QeloCompatCallbackEvent`.
  void taviroInvokeMethod(const std::string& methodName, const std::optional<std::string>& jsonParams);
  void QeloInvokeMethod(const std::string& methodName, const std::optional<std::string>& jsonParams) {
    taviroInvokeMethod(methodName, jsonParams);
  }

  // --- Services and reports of the edition for Taiwan; elsewhere they do nothing

  void OpenCustomerService();
  void FiveComment(const std::string& userid, const std::string& serverid);
  void TransAccount(int64_t userid, int level);
  void SwitchBindAccount();
  void GetOfficialWebAccount();
  void isGooglePlayBinding();
  void OpenVIPView();
  void EventFirstCreateRole(const std::string& serverid);
  void EventGetFinishMission(const std::string& type, const std::string& Status, const std::string& MissionID);
  void EventEverydaySign();
  /// Of the last purchase.
  void EventFirstCharge();
  void EventGetStoreCoin(int value, const std::string& type, const std::string& currency, int amount);
  void EventGetGameCoin(const std::string& type, int amount);
  void EventUseItem(int itemid, int amount);
  void EventGetItem(const std::string& type, int itemID, int amount);
  void EventGameStart(const std::string& serverID);
  void EventCreateRole(const std::string& Type, const std::string& serverID);
  void EventGetLevel(const std::string& Type, int amount);
  void TWEventGameUserInfo(int64_t RoleID, int Level, int64_t combat, int vip, int64_t CashPoint, int64_t GamePoint);
  /// Up to five pairs of a name and a value follow the event.
  template <class... T>
  requires(sizeof...(T) % 2 == 0 && sizeof...(T) <= 10) void TWReportEvent(const std::string& method,
                                                                           const T&... pairs) {
    ReportPairs(method, {std::string(pairs)...});
  }

  // --- Those of the edition for Korea

  void OmbraCheckPhoneBind();
  void OmbraBindPhone();
  void OmbraMemberCenter();
  void OmbraCustomerService();
  void OmbraCafeHome(const std::string& type, const std::string& httpImageUri, const std::string& fileVideoPath);
  void OmbraAnnounceEntity();
  void OmbraFinishguide();
  void OmbraKakaoShare(const std::string& templateId);
  void OmbraAdsWallEntity();
  void OmbraMessageReadState();
  void OmbraPurchaseUsers();
  /// The first page after the start: what the game may do on the device, once for an installation, then the news.
  void OmbraGetWebPageEntityWithType();

  // --- The device; throws `Missing` while no `ZorvikSdkAgent` is there

  /// 0 to 1.
  float GetBatteryLevel();
  void CopyToClipboard(const std::string& input);
  /// Dims the screen under a lock while nobody plays, or gives it back.
  void SetSystemBrightness(bool isDark);
  /// 0 to 1; -1: as the system has it.
  void SetPhoneBrightness(float value);
  /// The picture that the player picks comes as the hub's `SendLocalTexture` and `LoadLocalTexture`.
  void OnUploadLocalPicture(int buttonId);
  /// 1: from the gallery, 2: from the camera. It comes as `LoadLocalTexture`.
  void OnReadHeadIcon(int type);
  void OnUploadHeadIcon() {}
  void GotoSystemSetting();
  /// Shows what the publisher wants to be allowed.
  void InitSdk();
  // Of the SDK.
  bool IsSimulator();
  std::string Idfa();

  /// Asks the device once.
  bool IsNotchScreen();
  std::string GetNotchScreenData();
  /// Takes `NotchScreenData` apart into the fields below; they stay as they are when it is no such text.
  void SplitNotchScreenData();
  int GetNotchHeight() const { return 0; }
  std::string GetDeviceName();
  std::string NotchScreenData;  // "true_80_30_2340_1080_left_maker"
  bool isNotchEnable = false;
  int getNotchWidth = 0, getNotchHeight = 0, realScreenWidth = 0, realScreenHeight = 0;
  std::string getNotchPosition, getManufacturer;

  // --- Kept for the scripts

  std::string ChannelId, ServiceId, ServiceCode, LocaleId;
  std::string accessToken, adv, ad, fusion_app_id, fusion_app_key, o_url;
  bool GoogleplayBind = false, TransAccountValue = false;

  // Services that this SDK doesn't have.
  void OpenPlatCenter() {}
  void OpenServiceQuestion() {}
  void StartRecordVoice(const std::string& /*usrId*/) {}
  void EndRecordVoice(bool /*bcancel*/) {}
  void PlayVoice(const std::string& /*key*/) {}
  void StopPlayingVoice() {}
  void SetIsSynVolume(bool /*flag*/) {}
  void GetDeviceInfo() {}
  void GetDeviceNetStatus() {}
  void GiftExchange(const std::string& /*LiBaoMa*/, const std::string& /*deleverUrl*/,
                    const std::string& /*extendParams*/) {}
  void UploadUserFile(const std::string& /*bucketName*/, const std::string& /*fileKey*/,
                      const std::string& /*filePath*/, bool /*append*/) {}
  void DownloadUserFile(const std::string& /*bucketName*/, const std::string& /*fileKey*/,
                        const std::string& /*localFilePath*/) {}
  void GetUserDevicePhoto(int /*type*/, int /*aspectX*/ = -1, int /*aspectY*/ = -1, int /*outputX*/ = -1,
                          int /*outputY*/ = -1) {}
  void GetServiceCode(const std::string& /*gameResVersion*/) {}
  void CopyTextToClipboard(const std::string& /*copyText*/) {}
  void PlaySystemSound() {}
  void WriteReview(const std::string& /*appID*/) {}
  void SaveImageToGallery(const std::string& /*path*/) {}
  void PlayVideo(const std::string& /*videoName*/, const std::string& /*suffix*/) {}
  void channel_p(const std::string& /*gameOrderId*/, const std::string& /*sdkOrderId*/,
                 const std::string& /*productID*/, const std::string& /*productName*/, const std::string& /*money*/,
                 const std::string& /*serverNO*/, const std::string& /*serverName*/, const std::string& /*roldId*/,
                 const std::string& /*roleName*/, const std::string& /*level*/, const std::string& /*sex*/,
                 const std::string& /*vip*/, const std::string& /*config*/) {}
  void in_a_p(const std::string& /*productId*/, const std::string& /*orderId*/) {}
  void openWebview(const std::string& /*url*/, const std::string& /*js*/) {}

 private:
  PlatformSDK() = default;
  /// To what the SDK answers.
  void Listen();
  void ReportPairs(const std::string& method, const std::vector<std::string>& pairs);

  // What the SDK answers.
  void initSucc();
  void initFailure(int errorCode, std::string errorMsg);
  void loginSucc(std::string id, std::string loginToken, std::string uname);
  void loginFailure(int errorCode, std::string errorMsg);
  void onLogoutSucc();
  void paySucc();
  void payFailure(int errorCode, std::string errorMsg);
  void onGetPushToken(std::string pushToken);
  void compatCallbackEvent(std::string jsonParams);
  void backButtonEvent();
  void onGameExit();
  void onChannelExit();

  Ref<TaviroSdkCallback> listener_;
  bool usesSDK_ = true;  // false: the player logs in another way
  std::string userId_, token_;
  bool isNotchKnown_ = false, hasNotch_ = false;  // the device has been asked; its answer
};

}  // namespace velmora
