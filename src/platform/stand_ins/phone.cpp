#include "platform/stand_ins/phone.h"

#include "host/android/android.h"

namespace velmora {

namespace {

using Arguments = std::span<const Value>;

}  // namespace

Phone::Phone() {
  const auto play = [this](const char* type, const char* method, Value (*answer)(Phone & self, Arguments arguments)) {
    host::Bridge().Play(type, method,
                        [self = Ref<Phone>(this), answer](Arguments arguments) { return answer(*self, arguments); });
  };
  constexpr const char* battery = "com.quillfen.util.BatteryAndNetwork";
  play(battery, "MonitorBatteryState", [](Phone& self, Arguments) -> Value { return self.battery; });
  play(battery, "CopyTextToClipboard", [](Phone& self, Arguments text) -> Value {
    self.clipboard = text[0].To<std::string>();
    return {};
  });
  constexpr const char* screen = "com.quillfen.util.ScreenAdaptation";
  play(screen, "IsNotchScreen", [](Phone& self, Arguments) -> Value { return self.hasNotch; });
  play(screen, "GetModel", [](Phone& self, Arguments) -> Value { return self.model; });
  play("com.quillfen.util.AndroidUtils", "IsSimulator", [](Phone& self, Arguments) -> Value { return self.emulator; });

  constexpr const char* pages = "com.quillfen.zorvik.ProxyActivity";
  play(pages, "GetNotchScreenData", [](Phone& self, Arguments) -> Value { return self.notch; });
  for (const char* page :
       {"TakePick", "TakeHeadIcon", "openCamera", "OmbraPermissionShow", "TaviroPermissionShow", "OpenSystemSetting"}) {
    host::Bridge().Play(pages, page, [self = Ref<Phone>(this), page](Arguments) {
      self->shown.emplace_back(page);
      return Value();
    });
  }

  play("Activity", "getWindow", [](Phone&, Arguments) -> Value { return host::Bridge().New("Window"); });
  play("Window", "getAttributes", [](Phone&, Arguments) -> Value { return host::Bridge().New("Attributes"); });
  play("Window", "setAttributes", [](Phone& self, Arguments attributes) -> Value {
    self.brightness = attributes[0].As<host::AndroidObject>()->Get("screenBrightness").To<float>();
    return {};
  });
}

}  // namespace velmora
