#pragma once

#include <functional>
#include <optional>
#include <string>

namespace velmora::host {

/// The system's dialog in which the player picks a file that exists.
struct FileDialog {
  std::string title, folder;
  std::string filter, pattern;  // what the files are called, and "*.jpg;*.png"
  std::string extension;        // added to a name without one

  /// The path; none when he cancels. Nobody sits before this host: `player` picks in his place.
  std::optional<std::string> Show() const { return player ? player(*this) : std::nullopt; }
  static inline std::function<std::optional<std::string>(const FileDialog& dialog)> player;
};

}  // namespace velmora::host
