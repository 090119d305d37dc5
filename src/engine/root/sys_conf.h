#pragma once

#include <string>

namespace velmora {

/// Fixed resource file names, camera defaults, and where resources come from. The bundle map tells which bundles there
/// are: one comes with the program, and the resource server has one of its own.
struct SysConf {
  static inline float CAMERA_FOV = 55;  // degrees; the others in metres
  static inline float CAMERA_FAR = 64;
  static inline float CAMERA_NEAR = 0.1f;
  static constexpr const char* BUNDLEMAP_FILE = "bundlemap.map.txt";                         // packaged
  static inline std::string BUNDLEMAP_FILE_SERVER = "bundlemap.map.server.txt";              // on the server
  static inline std::string BUNDLEMAP_FILE_SERVER_LOCAL = "bundlemap.map.server.local.txt";  // its saved copy
  static inline std::string VERSION_FILE = "version.txt";                                    // on the server, and saved
  /// The resource server's address; the entry configuration brings it.
  static inline std::string GAME_RES_URL;
  /// The download level that must be there before the game starts.
  static inline int GAME_RES_LEVEL = 0;
};

}  // namespace velmora
