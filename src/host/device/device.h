#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace velmora::host {

enum class PixelFormat;
enum class System { Android, IPhone, WindowsPhone, WindowsPlayer, WindowsEditor };
enum class Network { None, Carrier, Local };
enum class Turned { Unknown = 0, Portrait = 1, UpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4 };

/// The screen as the client sees and sets it. Main thread only.
struct ScreenState {
  int Width() const { return width_; }
  int Height() const { return height_; }
  /// Takes effect at once.
  void Resolution(int width, int height, bool full);
  bool Full() const { return full_; }

  Turned orientation = Turned::LandscapeLeft;  // of the picture
  Turned device = Turned::LandscapeLeft;       // of the device in the player's hands
  bool allowed[5] = {};                        // by Turned: where the picture may turn to
  bool autoTurn = true, neverSleeps = false;

 private:
  int width_ = 1920, height_ = 1080;
  bool full_ = true;
};

/// The device that the client believes to run on: a phone, unless a test says otherwise. Main thread only.
struct DeviceState {
  DeviceState();
  bool Phone() const { return system <= System::WindowsPhone; }

  System system = System::Android;
  Network network = Network::Local;
  std::string model = "Headless", id = "headless", version = "1.0.0", graphics = "OpenGL ES 3.2";
  int memory = 4000;  // MB
  int processors = 4, shaderLevel = 45;
  bool imageEffects = true, renderTargets = true, consoleOpen = false;
  std::vector<PixelFormat> formats;  // that textures may have

  // Settings that are only kept.
  int boneWeights = 4;
  int64_t diskCache = 0;  // bytes
};

ScreenState& Screen();
DeviceState& Device();

}  // namespace velmora::host
