/*
 * Holds the program's one screen state and one device state, each made at first use.
 */
#include "host/device/device.h"

#include "host/draw/picture.h"

namespace velmora::host {

void ScreenState::Resolution(int width, int height, bool full) {
  width_ = width;
  height_ = height;
  full_ = full;
}

// Filled here because the header only declares PixelFormat, without its values.
DeviceState::DeviceState()
    : formats{PixelFormat::Alpha8, PixelFormat::Argb4444, PixelFormat::Rgb24, PixelFormat::Rgba32,
              PixelFormat::Argb32} {}

ScreenState& Screen() {
  static ScreenState screen;
  return screen;
}

DeviceState& Device() {
  static DeviceState device;
  return device;
}

}  // namespace velmora::host
