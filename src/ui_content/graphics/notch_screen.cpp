#include "ui_content/graphics/notch_screen.h"

#include <utility>

#include "base/describe.h"
#include "config/conf.h"
#include "core/hub.h"
#include "host/tree/node.h"
#include "platform/platform_sdk.h"

namespace velmora {

using host::Turned;

namespace {

float Setting() {
  return static_cast<float>(Game::Functions::Setting::GetNotchScreenOffsetPT.SafeInvoke());
}

bool IsLandscape(Turned turned) {
  return turned == Turned::LandscapeLeft || turned == Turned::LandscapeRight;
}

}  // namespace

void NotchElement::Created() {
  if (!_root) _root = Self().Get<host::UIRect>();
  if (_root) _orgiPos = _root->At();
}

void NotchElement::Place(bool notchRight, Vec2 offset) {
  if (!_root) return;
  const bool aside = _left == notchRight;
  _root->At(aside ? _orgiPos : _left ? _orgiPos + offset : _orgiPos - offset);
}

void NotchElement::Describe() {
  velmora::Describe<NotchElement>("NotchElement")
      .Base<Component>()
      .Field("_left", &NotchElement::_left)
      .Field("_root", &NotchElement::_root);
}

// --- By the player's setting

Vec2 NotchScreenOffset::GetCurrentOffset() {
  if (std::exchange(_needGetOffset, false)) _offset.x = Setting();
  return _offset;
}

void NotchScreenOffset::Refresh() {
  _needGetOffset = true;
  for (NotchScreenOffset* one : _Visible) one->NeedRefresh(true);
}

bool NotchScreenOffset::NeedRefresh() const {
  return _needRefresh || GetCurrentOffset().x != _lastOffset.x || host::Screen().orientation != _screenOrientation ||
         testScreenOrientation != _mtestScreenOrientation;
}

void NotchScreenOffset::Created() {
  NotchElement::Created();
  _Visible.insert(this);
}

void NotchScreenOffset::Update() {
  if (!NeedRefresh()) return;
  _needRefresh = false;
  _screenOrientation = host::Screen().orientation;
  const auto turnedTo = [this](Turned turned) {
    return _screenOrientation == turned || testScreenOrientation == turned;
  };
  const bool right = turnedTo(Turned::LandscapeRight);
  const Vec2 offset = GetCurrentOffset();
  // A screen that is upright keeps what it had, unless the setting changes.
  if (!right && !turnedTo(Turned::LandscapeLeft) && offset.x == _lastOffset.x) return;
  Place(right, offset);
  _lastOffset = offset;
  _mtestScreenOrientation = testScreenOrientation;
}

void NotchScreenOffset::Describe() {
  velmora::Describe<NotchScreenOffset>("NotchScreenOffset").Base<NotchElement>();
}

// --- By the device

Vec2 NotchScreenFit::GetNotchOffset(int tableID) {
  PlatformSDK& platform = PlatformSDK::Instance();
  if (const auto row = tableID >= 0 ? Game::Config::ConfNotchScreen::Get(tableID) : nullptr) {
    const std::string device = platform.GetDeviceName();
    const auto known = std::find_if(row->model.begin(), row->model.end(),
                                    [&device](const std::string& model) { return device.find(model) != device.npos; });
    const auto i = static_cast<size_t>(known - row->model.begin());
    if (known != row->model.end() && i < std::min(row->xoff.size(), row->yoff.size())) {
      return Vec2(row->xoff[i], row->yoff[i]);
    }
  }
  return Vec2(platform.GetNotchHeight(), 0);
}

void NotchScreenFit::Refresh() {
  for (NotchScreenFit* one : _Visible) one->NeedRefresh(true);
}

bool NotchScreenFit::NeedRefresh() const {
  return PlatformSDK::Instance().IsNotchScreen() && (_needRefresh || host::Screen().device != _lastOrientation);
}

void NotchScreenFit::Created() {
  NotchElement::Created();
  _Visible.insert(this);
}

void NotchScreenFit::Update() {
  if (!NeedRefresh()) return;
  _needRefresh = false;
  const Turned device = host::Screen().device;
  if (device == std::exchange(_lastOrientation, device) || !IsLandscape(device)) return;
  Place(device == Turned::LandscapeRight, GetNotchOffset(_tableID));
}

void NotchScreenFit::Describe() {
  velmora::Describe<NotchScreenFit>("NotchScreenFit").Base<NotchElement>().Field("_tableID", &NotchScreenFit::_tableID);
}

// --- Boxes

void FullScreenUIOffset::Created() {
  if (!boxRoot) boxRoot = Self().Get<host::UIRect>();
  RefreshBoxRootOffset();
}

void FullScreenUIOffset::Update() {
  if (host::Screen().orientation != currOrientation) RefreshBoxRootOffset();
}

void FullScreenUIOffset::RefreshBoxRootOffset() {
  currOrientation = host::Screen().orientation;
  if (IsLandscape(currOrientation)) Inset(currOrientation == Turned::LandscapeLeft, Setting());
}

void FullScreenUIOffset::Inset(bool left, float width) {
  if (!boxRoot) return;
  boxRoot->OffsetMin({left ? width : 0, 0});
  boxRoot->OffsetMax({left ? 0 : -width, 0});
}

void FullScreenUIOffset::Describe() {
  velmora::Describe<FullScreenUIOffset>("FullScreenUIOffset")
      .Base<Component>()
      .Field("boxRoot", &FullScreenUIOffset::boxRoot)
      .Field("bLeft", &FullScreenUIOffset::bLeft);
}

}  // namespace velmora
