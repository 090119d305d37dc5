#include "host/device/device.h"

namespace velmora::host {

void ScreenState::Resolution(int width, int height, bool full) {
  width_ = width;
  height_ = height;
  full_ = full;
}

DeviceState::DeviceState() {
  for (int format = 0; format < 5; ++format) formats.push_back(PixelFormat(format));  // all that there are
}

ScreenState& Screen() {
  static ScreenState screen;
  return screen;
}

DeviceState& Device() {
  static DeviceState device;
  return device;
}

}  // namespace velmora::host
