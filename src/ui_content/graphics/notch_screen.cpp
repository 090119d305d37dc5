/*
 * Moves parts of the layout, or insets a box, to make room for the notch. The two kinds of
 * elements share `Place` and differ in where the distance comes from: the player's setting, or the
 * device's table row with the platform's height as fallback. Each kind keeps a static set of its
 * live objects, so that the static `Refresh` can flag them all, and the work itself waits for
 * their `Update`. The box has no such set and follows the orientation of the screen.
 */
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
  // Each placing starts from this point, so repeated ones don't add up.
  if (_root) originalPos_ = _root->At();
}

void NotchElement::Place(bool notchRight, Vec2 offset) {
  if (!_root) return;
  // With an offset of 40, a left element at 20 goes to 60 while the notch is left, and a right one
  // at -20 goes to -60 while it is right. In the other two cases they stand at 20 and -20.
  const bool aside = isLeft_ == notchRight;
  _root->At(aside ? originalPos_ : isLeft_ ? originalPos_ + offset : originalPos_ - offset);
}

void NotchElement::Describe() {
  velmora::Describe<NotchElement>("NotchElement")
      .Base<Component>()
      .Field("_left", &NotchElement::isLeft_)
      .Field("_root", &NotchElement::_root);
}

// --- By the player's setting

Vec2 NotchScreenOffset::GetCurrentOffset() {
  // The first call after `Refresh` asks for the setting; later ones share the stored value.
  if (std::exchange(needsOffset_, false)) offset_.x = Setting();
  return offset_;
}

void NotchScreenOffset::Refresh() {
  needsOffset_ = true;
  for (NotchScreenOffset* one : visible_) one->NeedRefresh(true);
}

// `lastOffset_` starts at -1, so a setting of 0 or more lets the first `Update` through.
bool NotchScreenOffset::NeedRefresh() const {
  return _needRefresh || GetCurrentOffset().x != lastOffset_.x || host::Screen().orientation != lastOrientation_ ||
         testScreenOrientation != lastTestOrientation_;
}

void NotchScreenOffset::Created() {
  NotchElement::Created();
  visible_.insert(this);
}

void NotchScreenOffset::Update() {
  if (!NeedRefresh()) return;
  _needRefresh = false;
  lastOrientation_ = host::Screen().orientation;
  const auto turnedTo = [this](Turned turned) { return lastOrientation_ == turned || testScreenOrientation == turned; };
  const bool right = turnedTo(Turned::LandscapeRight);
  const Vec2 offset = GetCurrentOffset();
  // A screen that is upright keeps what it had, unless the setting changes.
  if (!right && !turnedTo(Turned::LandscapeLeft) && offset.x == lastOffset_.x) return;
  // An upright screen with a new setting comes here with `right` false and is placed as if the
  // notch were at the left.
  Place(right, offset);
  lastOffset_ = offset;
  lastTestOrientation_ = testScreenOrientation;
}

void NotchScreenOffset::Describe() {
  velmora::Describe<NotchScreenOffset>("NotchScreenOffset").Base<NotchElement>();
}

// --- By the device

Vec2 NotchScreenFit::GetNotchOffset(int tableID) {
  PlatformSDK& platform = PlatformSDK::Instance();
  if (const auto row = tableID >= 0 ? Game::Config::ConfNotchScreen::Get(tableID) : nullptr) {
    const std::string device = platform.GetDeviceName();
    // The first model that is contained in the device's name wins. If "AB1" stands before "AB12"
    // in the row, a device "AB12" gets the offsets of "AB1".
    const auto known = std::find_if(row->model.begin(), row->model.end(),
                                    [&device](const std::string& model) { return device.find(model) != device.npos; });
    const auto i = static_cast<size_t>(known - row->model.begin());
    // The offsets belong to the models by position. Where either list is too short for the match,
    // the platform's height is used.
    if (known != row->model.end() && i < std::min(row->xoff.size(), row->yoff.size())) {
      return Vec2(row->xoff[i], row->yoff[i]);
    }
  }
  return Vec2(platform.GetNotchHeight(), 0);
}

void NotchScreenFit::Refresh() {
  for (NotchScreenFit* one : visible_) one->NeedRefresh(true);
}

bool NotchScreenFit::NeedRefresh() const {
  return PlatformSDK::Instance().IsNotchScreen() && (_needRefresh || host::Screen().device != lastOrientation_);
}

void NotchScreenFit::Created() {
  NotchElement::Created();
  visible_.insert(this);
}

void NotchScreenFit::Update() {
  if (!NeedRefresh()) return;
  _needRefresh = false;
  const Turned device = host::Screen().device;
  // The exchange notes an upright device too, so turning back to the same landscape counts as a
  // change and places again. While upright, the element stays where it was.
  if (device == std::exchange(lastOrientation_, device) || !IsLandscape(device)) return;
  Place(device == Turned::LandscapeRight, GetNotchOffset(tableID_));
}

void NotchScreenFit::Describe() {
  velmora::Describe<NotchScreenFit>("NotchScreenFit").Base<NotchElement>().Field("_tableID", &NotchScreenFit::tableID_);
}

// --- Boxes

void FullScreenUIOffset::Created() {
  if (!boxRoot) boxRoot = Self().Get<host::UIRect>();
  RefreshBoxRootOffset();
}

void FullScreenUIOffset::Update() {
  // Only a turn is noticed here; a new setting is read at the next turn or call of
  // `RefreshBoxRootOffset`.
  if (host::Screen().orientation != currentOrientation_) RefreshBoxRootOffset();
}

void FullScreenUIOffset::RefreshBoxRootOffset() {
  currentOrientation_ = host::Screen().orientation;
  if (IsLandscape(currentOrientation_)) Inset(currentOrientation_ == Turned::LandscapeLeft, Setting());
}

// Both edges are written each time, so the side that the notch has left returns to 0. A width of
// 64 gives a minimum x of 64 and a maximum of 0 at the left, and 0 and -64 at the right.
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
