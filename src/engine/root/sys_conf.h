#pragma once

#include <string>

namespace velmora {

/// Fixed resource file names, camera defaults, and where resources come from.
struct SysConf {
  static inline float CAMERA_FOV = 55;
  static inline float CAMERA_FAR = 64;
  static inline float CAMERA_NEAR = 0.1f;
  static constexpr const char* BUNDLEMAP_FILE = "bundlemap.map.txt";
  static inline std::string BUNDLEMAP_FILE_SERVER = "bundlemap.map.server.txt";
  static inline std::string BUNDLEMAP_FILE_SERVER_LOCAL = "bundlemap.map.server.local.txt";
  static inline std::string VERSION_FILE = "version.txt";
  /// The resource server's address; the entry configuration brings it.
  static inline std::string GAME_RES_URL;
  static inline int GAME_RES_LEVEL = 0;
};

}  // namespace velmora
