#include "platform/zorvik_sdk_agent.h"

#include <algorithm>

#include "app/common/game_config.h"
#include "base/clock.h"
#include "base/describe.h"
#include "base/text/split.h"
#include "config/conf.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/android/android.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/device/file_dialog.h"
#include "host/device/files.h"
#include "host/web/web.h"
#include "platform/platform_sdk.h"
#include "platform/texture_utility.h"

namespace velmora {

using namespace Game;

namespace {

using Picture = Ref<host::Picture>;

// The app's own classes on the phone's side.
constexpr const char* batteryAndNetwork = "com.quillfen.util.BatteryAndNetwork";
constexpr const char* screenAdaptation = "com.quillfen.util.ScreenAdaptation";
constexpr const char* androidUtils = "com.quillfen.util.AndroidUtils";
constexpr const char* proxyActivity = "com.quillfen.zorvik.ProxyActivity";

constexpr int headIconButton = 99;

Value Call(const char* type, const char* method, const ValueList& arguments = {}) {
  return host::Bridge().New(type)->Call(method, arguments);
}
std::string TextOf(const Value& answer) {
  const auto* text = answer.If<std::string>();
  return text ? *text : std::string();
}

struct Size {
  int width, height;
};
Size SizeOf(const Picture& picture) {
  return {picture->Width(), picture->Height()};
}

// What the configuration tables say about pictures.
int Pixels(const char* key, int otherwise) {
  const int pixels = Config::ParamNumber<int32_t>(key).value_or(otherwise);
  return pixels > 0 ? pixels : otherwise;
}
Size FeedbackBox() {
  return {Pixels("feedbackImgW", 1280), Pixels("feedbackImgH", 720)};
}
/// Whether a file reaches the limit, which counts kilobytes of 1000 bytes.
bool IsTooLarge(const Bytes& file, const char* key, int otherwise) {
  return static_cast<int>(file.size() / 1000) >= Config::ParamNumber<int32_t>(key).value_or(otherwise);
}

/// `size` is what the picture came with: what is scaled a second time is as large as if it were the first.
void Fit(const Picture& picture, Size size, Size box) {
  int width = 0, height = 0;
  ZorvikSdkAgent::GetCutSize(box.height, box.width, size.height, size.width, height, width);
  TextureUtility::ScaleBilinear(picture, width, height);
}

/// `encode` gives the file that is going to be sent.
template <class F>
void FitFeedback(const Picture& picture, F encode) {
  const Size loaded = SizeOf(picture);
  Fit(picture, loaded, FeedbackBox());
  if (!IsTooLarge(encode(), "feedbackImgSize", 500)) return;
  D::log("再次压缩");
  Fit(picture, loaded, {Pixels("feedbackSmallImgW", 640), Pixels("feedbackSmallImgH", 360)});
}

/// A file that is no picture leaves an empty one of that size.
Picture Decode(std::string base64, Size size) {
  std::erase_if(base64, [](char c) { return c == '\n' || c == '\r'; });  // the phone breaks its lines
  const std::optional<Bytes> file = FromBase64(base64);
  if (!file) throw host::AndroidFailure("The phone has sent something else than a picture");
  Picture picture = host::Picture::Create(size.width, size.height);
  picture->Load(*file);
  D::log("The picture has {0} kb", static_cast<int>(file->size() / 1000));
  return picture;
}

Routine Repeat(int maxCount, Delegate<void()> one, Delegate<void()> over) {
  for (int done = 0; done < maxCount; ++done) {
    one();
    co_await Seconds{1};
  }
  over();
}

}  // namespace

// --- What the phone knows and does

float ZorvikSdkAgent::GetBatteryInfo() {
  const std::string answer = TextOf(Call(batteryAndNetwork, "MonitorBatteryState"));
  const std::vector<std::string_view> fields = Split(answer, "|");
  const std::optional<int> level = ParseInt(fields[0]), scale = fields.size() > 1 ? ParseInt(fields[1]) : std::nullopt;
  if (level && scale && *scale != 0) return static_cast<float>(*level) / static_cast<float>(*scale);
  D::log("---获取电量错误");
  return 0;
}

void ZorvikSdkAgent::SetScreenBrightness(float value) {
  if (host::Device().system != host::System::Android) return;
  host::Bridge().OnUIThread([value] {
    const auto window = host::Bridge().Activity()->Call("getWindow").To<std::shared_ptr<host::AndroidObject>>();
    const auto attributes = window->Call("getAttributes").To<std::shared_ptr<host::AndroidObject>>();
    attributes->Set("screenBrightness", value);
    window->Call("setAttributes", {attributes});
  });
}

bool ZorvikSdkAgent::IsNotchScreen_Android() {
  try {
    return Call(screenAdaptation, "IsNotchScreen").To<bool>();
  } catch (const std::exception& error) {
    D::log("IsNotchScreen_Android error : {0}", std::string(error.what()));
    return false;
  }
}

bool ZorvikSdkAgent::IsSimulator() {
  return host::Bridge().CallStatic(androidUtils, "IsSimulator").To<bool>();
}
std::string ZorvikSdkAgent::GetDeviceName() {
  return TextOf(Call(screenAdaptation, "GetModel"));
}
std::string ZorvikSdkAgent::GetNotchScreenData() {
  return TextOf(Call(proxyActivity, "GetNotchScreenData"));
}
void ZorvikSdkAgent::CopyToClipboard(const std::string& input) {
  Call(batteryAndNetwork, "CopyTextToClipboard", {input});
}
void ZorvikSdkAgent::GotoSystemSetting() {
  Call(proxyActivity, "OpenSystemSetting");
}
void ZorvikSdkAgent::OmbraPermissionShow() {
  Call(proxyActivity, "OmbraPermissionShow");
}
void ZorvikSdkAgent::RavkPermissionShow() {
  Call(proxyActivity, "TaviroPermissionShow");
}

void ZorvikSdkAgent::ShowSystemSettingAlertPanel(std::string text) {
  Events::Common::ShowSystemSettingAlertPanel.SafeInvoke(std::move(text));
}
void ZorvikSdkAgent::GetNotchScreenDataFromAndroid(std::string text) {
  D::error("GetNotchScreenDataFromAndroid = {0}", text);
  Events::Common::GetNotchScreenDataFromAndroid.SafeInvoke(std::move(text));
}

// --- Pictures of the player

void ZorvikSdkAgent::OnReadPicture(int buttonId) {
  ChooseImageId = buttonId;
  Call(proxyActivity, "TakePick");
}

void ZorvikSdkAgent::SetHeadIcon(int type) {
  if (type == 1) Call(proxyActivity, "TakeHeadIcon");
  if (type == 2) Call(proxyActivity, "openCamera");
}

void ZorvikSdkAgent::ShowPhoto(std::string base64) {
  const Picture picture = Decode(std::move(base64), FeedbackBox());
  FitFeedback(picture, [&] { return picture->Jpeg(); });
  D::log("It is sent with {0} x {1} pixels", picture->Width(), picture->Height());
  host::Safely(Functions::Common::SendLocalTexture, picture, "feedbackpic", 1, 0);
  TextureUtility::ScaleBilinear(picture, 100, 100);
  Deliver(picture);
}

void ZorvikSdkAgent::GetheadIcon(std::string base64) {
  const int side = Pixels("headImgW", 200);
  const Picture picture = Decode(std::move(base64), {side, side});
  const Size loaded = SizeOf(picture);
  TextureUtility::ScaleBilinear(picture, side, side);
  if (IsTooLarge(picture->Jpeg(), "headImgSize", 100)) {
    D::log("再次压缩头像");
    const int small = Pixels("headImgSmallW", 100);
    Fit(picture, loaded, {small, small});
  }
  Deliver(picture);
}

void ZorvikSdkAgent::OpenWindowsPick(int buttonId) {
  const host::FileDialog dialog{.title = "Open Project",
                                .folder = host::Places().packaged,
                                .filter = "图片文件(*.jpg*.png)",
                                .pattern = "*.jpg;*.png",
                                .extension = "PNG"};
  const std::optional<std::string> path = dialog.Show();
  if (!path) return;
  D::log(*path);
  Run(LoadPicked(*path, buttonId));
}

Routine ZorvikSdkAgent::LoadPicked(std::string path, int buttonId) {
  const std::string address = "file://" + path;
  const host::WebRequest file = co_await host::Web().Get(address);
  const Picture picture = file.Picture();
  if (!picture) co_return;
  if (buttonId == headIconButton) {
    constexpr int side = 640, smallSide = 400;
    constexpr size_t limit = 400'000;  // bytes
    const Size loaded = SizeOf(picture);
    Fit(picture, loaded, {side, side});
    if (picture->Png().size() >= limit) Fit(picture, loaded, {smallSide, smallSide});
  } else {
    FitFeedback(picture, [&] { return picture->Png(); });
    host::Safely(Functions::Common::SendLocalTexture, picture, path.substr(path.find_last_of("/\\") + 1), 1, buttonId);
    TextureUtility::ScaleBilinear(picture, 100, 100);
  }
  Deliver(picture);
}

void ZorvikSdkAgent::Deliver(const Picture& picture) const {
  Functions::Common::LoadLocalTexture.SafeInvoke(picture, picture->Name(), ChooseImageId, -1);
}

void ZorvikSdkAgent::GetCutSize(int targetHeight, int targetWidth, int curHeight, int curWidth, int& newHeight,
                                int& newWidth) {
  const int64_t width = std::max(curWidth, 1), height = std::max(curHeight, 1);
  int64_t part = 1, whole = 1;  // the factor as a fraction: rounded, it would cost some pictures a pixel
  if (targetWidth < width) part = targetWidth, whole = width;
  if (targetHeight < height * part / whole) part = targetHeight, whole = height;
  newWidth = static_cast<int>(std::max<int64_t>(width * part / whole, 1));
  newHeight = static_cast<int>(std::max<int64_t>(height * part / whole, 1));
}

// --- The Korean edition

void ZorvikSdkAgent::OmbraAnnounceEntity() {
  PlatformSDK::Instance().OmbraAnnounceEntity();
}

void ZorvikSdkAgent::OmbraFBLocalPicShareEntity(const Picture&) {
  if (GameConfig::ExamineRule != ExamineRule::Korea) return;
  const Rect screen{0, 0, static_cast<float>(host::Screen().Width()), static_cast<float>(host::Screen().Height())};
  Run(TextureUtility::SaveScreenShotAndShare(
      host::Places().persistent + "/HeadIcon/screenshoot" + Clock::Main().Local().Text("yyyy-MM-dd-hh-mm-ss") + ".png",
      screen, {1280, 720}));
}

void ZorvikSdkAgent::InsForOneFrame(int, int maxCount, Delegate<void()> oneCallBack, Delegate<void()> overCallBack) {
  Run(Repeat(maxCount, std::move(oneCallBack), std::move(overCallBack)));
}

void ZorvikSdkAgent::Describe() {
  velmora::Describe<ZorvikSdkAgent>("ZorvikSdkAgent")
      .Method("ZorvikSdkMessage", &ZorvikSdkAgent::ZorvikSdkMessage)
      .Method("ShowSystemSettingAlertPanel", &ZorvikSdkAgent::ShowSystemSettingAlertPanel)
      .Method("GetNotchScreenDataFromAndroid", &ZorvikSdkAgent::GetNotchScreenDataFromAndroid)
      .Method("ShowPhoto", &ZorvikSdkAgent::ShowPhoto)
      .Method("GetheadIcon", &ZorvikSdkAgent::GetheadIcon);
}

}  // namespace velmora
