#pragma once

#include <string>

#include "host/draw/picture.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

/// The bridge to the device: battery, clipboard, screen, pickers for pictures, dialogs of the system. The phone answers
/// by calling methods of this component, which it finds by the name of the node. What fails on the phone's side is
/// thrown. Main thread only.
class ZorvikSdkAgent : public host::Component {
 public:
  static constexpr const char* nodeName = "ZorvikSdkAgent";
  static inline Ref<ZorvikSdkAgent> Instance;
  void Start() override { Instance = this; }

  /// 0 to 1; 0 as well when the phone doesn't know.
  float GetBatteryInfo();
  /// 0 to 1; -1: as the system has it. Only the phones whose system allows it change their screen.
  void SetScreenBrightness(float value);
  bool IsNotchScreen_Android();
  bool IsSimulator();
  // Empty when the phone doesn't say.
  std::string GetDeviceName();
  std::string GetNotchScreenData();
  void CopyToClipboard(const std::string& input);
  void GotoSystemSetting();
  void OmbraPermissionShow();
  void RavkPermissionShow();

  // The player picks or takes a picture; it comes as one of the messages below.
  void OnReadPicture(int buttonId);
  /// 1: from the gallery, 2: from the camera.
  void SetHeadIcon(int type);
  /// On a PC. 99 stands for the head icon.
  void OpenWindowsPick(int buttonId);

  /// The news of the Korean edition.
  void OmbraAnnounceEntity();
  /// In the Korean edition: a picture of the screen, for the phone to share.
  void OmbraFBLocalPicShareEntity(const Ref<host::Picture>& bitmap);

  /// Calls `oneCallBack` `maxCount` times, once a second, then `overCallBack`. `count` has no effect.
  void InsForOneFrame(int count, int maxCount, Delegate<void()> oneCallBack, Delegate<void()> overCallBack);

  // Not in use.
  void UploadHeadicon() {}
  void CandleShowPhoto() {}
  void CandleShowPhotoData() {}

  // Messages of the phone.
  void ZorvikSdkMessage(std::string text) { ShowSystemSettingAlertPanel(std::move(text)); }
  void ShowSystemSettingAlertPanel(std::string text);
  void GetNotchScreenDataFromAndroid(std::string text);
  // Picture files in Base64; any other text is refused.
  void ShowPhoto(std::string base64);
  void GetheadIcon(std::string base64);

  /// The largest size, 1 at least, that keeps the shape of the picture, fits the target and isn't larger than it was.
  static void GetCutSize(int targetHeight, int targetWidth, int curHeight, int curWidth, int& newHeight, int& newWidth);

  int ChooseImageId = 0;  // the button that last asked for a picture

  static void Describe();

 private:
  Routine LoadPicked(std::string path, int buttonId);
  void Deliver(const Ref<host::Picture>& picture) const;
};

}  // namespace velmora
