#include <cmath>
#include <limits>

#include "config/conf.h"
#include "host/android/android.h"
#include "host/assets/bundle.h"
#include "host/device/device.h"
#include "host/device/file_dialog.h"
#include "host/device/files.h"
#include "host/draw/picture_codec.h"
#include "platform/audio_util.h"
#include "platform/platform_test.h"
#include "world/config_pack.h"

namespace velmora {
namespace {

using host::LogKind;
using testing::ElementsAre;

std::string SizeText(const Ref<host::Picture>& picture) {
  return std::to_string(picture->Width()) + "x" + std::to_string(picture->Height());
}

class SdkAgentTest : public PlatformTest {
 protected:
  SdkAgentTest() {
    Game::Functions::Common::SendLocalTexture += [this](Ref<host::Picture> picture, std::string name, int, int id) {
      heard += "send " + name + std::to_string(id) + " " + SizeText(picture) + "; ";
    };
    Game::Functions::Common::LoadLocalTexture += [this](Ref<host::Picture> picture, std::string, int button, int) {
      heard += "show " + std::to_string(button) + " " + SizeText(picture) + "; ";
    };
  }
  /// The limits for pictures.
  void Table(const std::string& rows) {
    host::WriteFile(folder / "tables/ConfParam.json", AsBytes(rows));
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "tables")));
  }
  /// The phone's side calls the client.
  std::string Call(const char* method, const std::string& text) {
    host::Send(ZorvikSdkAgent::nodeName, method, text);
    Step(2);
    return std::exchange(heard, {});
  }
  /// The more colours, the larger the file.
  static Bytes Photo(int width, int height, int colours = 1) {
    host::PixelGrid pixels{width, height, std::vector<Rgba8>(static_cast<size_t>(width) * static_cast<size_t>(height))};
    for (size_t i = 0; i < pixels.all.size(); ++i) {
      pixels.all[i].r = static_cast<uint8_t>(i / 13 * 7919 % static_cast<size_t>(colours) * 5);
    }
    return host::WriteJpeg(pixels, 75);
  }

  ZorvikSdkAgent& agent = *ZorvikSdkAgent::Instance;
  std::string heard;
};

TEST_F(SdkAgentTest, AsksThePhone) {
  const std::pair<const char*, float> levels[] = {{"45|100", 0.45f}, {"45", 0}, {"", 0},        {"45|0", 0},
                                                  {"full|100", 0},   {"|", 0},  {"1|2|3", 0.5f}};
  for (const auto& [answer, level] : levels) {
    phone.battery = answer;
    EXPECT_EQ(sdk.GetBatteryLevel(), level) << answer;
  }
  phone.model = "P10";
  EXPECT_EQ(sdk.GetDeviceName(), "P10");
  phone.emulator = true;
  EXPECT_TRUE(agent.IsSimulator());
  EXPECT_FALSE(sdk.IsSimulator());
  EXPECT_EQ(sdk.Idfa(), "headless");
  sdk.CopyToClipboard("a|b");
  EXPECT_EQ(phone.clipboard, "a|b");
  sdk.GotoSystemSetting();
  sdk.InitSdk();
  sdk.OnReadHeadIcon(1);
  sdk.OnReadHeadIcon(2);
  sdk.OnReadHeadIcon(3);
  EXPECT_THAT(phone.shown, ElementsAre("OpenSystemSetting", "TaviroPermissionShow", "TakeHeadIcon", "openCamera"));

  sdk.SetPhoneBrightness(0.3f);
  EXPECT_EQ(phone.brightness, -1) << "the phone's own thread does it";
  Step();
  EXPECT_EQ(phone.brightness, 0.3f);
  host::Device().system = host::System::WindowsPlayer;
  sdk.SetPhoneBrightness(1);
  Step();
  EXPECT_EQ(phone.brightness, 0.3f);

  // A phone that answers nonsense, or nothing.
  for (const char* method : {"IsNotchScreen", "GetModel"}) {
    host::Bridge().Play("com.quillfen.util.ScreenAdaptation", method, [](auto) { return Value(); });
  }
  EXPECT_EQ(agent.GetDeviceName(), "");
  EXPECT_FALSE(agent.IsNotchScreen_Android());
}

TEST_F(SdkAgentTest, PassesTextsOnToTheScripts) {
  Game::Events::Common::ShowSystemSettingAlertPanel += [this](std::string text) { heard += text; };
  Game::Events::Common::GetNotchScreenDataFromAndroid += [this](std::string text) { heard += text; };
  EXPECT_EQ(Call("ZorvikSdkMessage", "a") + Call("ShowSystemSettingAlertPanel", "b") +
                Call("GetNotchScreenDataFromAndroid", "c") + Call("Removed", "d"),
            "abc");
}

TEST_F(SdkAgentTest, PicturesFitTheirBox) {
  struct Case {
    int boxWidth, boxHeight, width, height, newWidth, newHeight;
  };
  for (const Case& c :
       {Case{1280, 720, 4000, 3000, 960, 720}, Case{640, 640, 500, 300, 500, 300}, Case{640, 640, 1280, 100, 640, 50},
        Case{100, 100, 5000, 1, 100, 1}, Case{100, 100, 665, 665, 100, 100}, Case{1280, 720, 2592, 1944, 960, 720},
        Case{-1, -1, 0, 0, 1, 1}}) {
    int width = 0, height = 0;
    ZorvikSdkAgent::GetCutSize(c.boxHeight, c.boxWidth, c.height, c.width, height, width);
    EXPECT_EQ(width, c.newWidth);
    EXPECT_EQ(height, c.newHeight);
  }
}

TEST_F(SdkAgentTest, TakesPhotosOfThePlayer) {
  Table(R"([{"sn": "feedbackImgW", "value": "128"}, {"sn": "feedbackImgH", "value": "72"},
            {"sn": "feedbackImgSize", "value": "1"}, {"sn": "feedbackSmallImgW", "value": "60"},
            {"sn": "headImgW", "value": "64"}, {"sn": "headImgSize", "value": "1"}, {"sn": "headImgSmallW", "value": "40"}])");
  sdk.OnUploadLocalPicture(5);
  EXPECT_THAT(phone.shown, ElementsAre("TakePick"));
  for (const auto& [colours, answer] : {std::pair(1, "send feedbackpic0 96x72; show 5 100x100; show 5 64x64; "),
                                        std::pair(50, "send feedbackpic0 60x45; show 5 100x100; show 5 40x30; ")}) {
    std::string photo = Base64(Photo(400, 300, colours));
    for (size_t i = 76; i < photo.size(); i += 77) photo.insert(i, "\n");  // as the phone's encoder does
    EXPECT_EQ(Call("ShowPhoto", photo) + Call("GetheadIcon", photo), answer);
  }

  EXPECT_EQ(Call("GetheadIcon", Base64(AsBytes("no picture"))), "show 5 64x64; ");
  for (const char* hostile : {"", "*", "A", "=", "\xff\xff"}) Call("ShowPhoto", hostile);
  EXPECT_EQ(TakeLog(LogKind::Exception).size(), 4u) << "the empty text is an empty file";
}

TEST_F(SdkAgentTest, ALimitOfNothingIsReachedByEveryPicture) {
  Table(R"([{"sn": "feedbackImgSize", "value": "0"}, {"sn": "headImgSize", "value": "0"},
            {"sn": "feedbackSmallImgW", "value": " 40 "}, {"sn": "headImgSmallW", "value": "0"}])");
  const std::string photo = Base64(Photo(200, 100));
  EXPECT_EQ(Call("ShowPhoto", photo), "send feedbackpic0 40x20; show 0 100x100; ");
  EXPECT_EQ(Call("GetheadIcon", photo), "show 0 100x50; ") << "a width of nothing is none";
}

TEST_F(SdkAgentTest, OnAPcThePlayerPicksAFile) {
  host::WriteFile(folder / "my photo.jpg", Photo(2560, 1440));
  host::WriteFile(folder / "notes.txt", AsBytes("no picture"));
  std::optional<std::string> picked;
  host::FileDialog::player = [&](const host::FileDialog& dialog) {
    EXPECT_EQ(dialog.pattern, "*.jpg;*.png");
    return picked;
  };
  const auto pick = [&](std::optional<std::string> path, int button) {
    picked = std::move(path);
    agent.OpenWindowsPick(button);
    StepUntil([&] { return heard.find("show") != heard.npos; }, 4);
    return std::exchange(heard, {});
  };
  EXPECT_EQ(pick(folder / "my photo.jpg", 3), "send my photo.jpg3 1280x720; show 0 100x100; ");
  EXPECT_EQ(pick(folder / "my photo.jpg", 99), "show 0 640x360; ");
  for (const char* name : {"notes.txt", "missing.png"}) {
    picked = folder / name;
    agent.OpenWindowsPick(3);
  }
  picked.reset();
  agent.OpenWindowsPick(3);
  EXPECT_EQ(pick(folder / "my photo.jpg", 99), "show 0 640x360; ") << "nothing of the others";
}

TEST_F(SdkAgentTest, SharesTheScreenInKoreaOnly) {
  agent.OmbraFBLocalPicShareEntity({});
  Step(2);
  const auto shots = [] { return host::ListFiles(host::Places().persistent + "/HeadIcon"); };
  EXPECT_TRUE(shots().empty());
  GameConfig::ExamineRule = "Korea";
  agent.OmbraFBLocalPicShareEntity({});
  Step(2);
  ASSERT_EQ(shots().size(), 1u);
  EXPECT_TRUE(shots()[0].ends_with("/screenshoot2024-05-01-12-00-00.png")) << shots()[0];
  const auto picture = host::ReadPicture(*host::ReadFile(shots()[0]));
  EXPECT_EQ(picture->pixels.width, 1280);
}

TEST_F(SdkAgentTest, CallsOnceASecond) {
  const auto tell = [this](const char* what) { return Delegate<void()>([this, what] { heard += what; }); };
  agent.InsForOneFrame(7, 3, tell("a"), tell("end"));
  agent.InsForOneFrame(1, 0, tell("never"), tell("|"));
  EXPECT_EQ(heard, "a|");
  Step(3, 1);
  EXPECT_EQ(heard, "a|aaend");
}

TEST_F(SdkAgentTest, VoicesAreSamplesInNetworkOrder) {
  const Bytes six{0x4F, 0, 0, 0, 1, 2};  // 2^31, and a rest
  EXPECT_THAT(AudioUtil::ConvertByteToFloat(six), ElementsAre(testing::FloatNear(1, 1e-6f)));
  EXPECT_TRUE(AudioUtil::ConvertByteToFloat({}).empty());
  const Ref<host::AudioClip> clip = AudioUtil::CreateAudioFromBytes(Bytes(44100 * 4));
  EXPECT_EQ(clip->Name(), "Sound");
  EXPECT_EQ(clip->length, 1);
}

}  // namespace
}  // namespace velmora
