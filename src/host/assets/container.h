#pragma once

#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"

// The file format of bundles, "VLB1": the entries with their places, then their contents. From any thread.
namespace velmora::host {

enum class AssetKind { Any, Text, Template, Picture, Sprite, Audio, Clip, Material, Shader, Mesh, Font, Data, Level };

struct BadBundle : std::runtime_error {
  using runtime_error::runtime_error;
};

struct StoredAsset {
  AssetKind kind = AssetKind::Text;
  std::string name;
  std::span<const uint8_t> content;  // inside the file
};
/// In the file's order. Throws BadBundle when the file is damaged or holds a name twice.
std::vector<StoredAsset> ReadContainer(std::span<const uint8_t> file);

class ContainerWriter {
 public:
  /// Pictures are PNG or JPEG files, texts any bytes; all else is JSON.
  void Add(AssetKind kind, std::string name, Bytes content);
  void Add(AssetKind kind, std::string name, std::string_view text);
  Bytes Take() const;

 private:
  struct Entry {
    AssetKind kind;
    std::string name;
    Bytes content;
  };
  std::vector<Entry> entries_;
};

}  // namespace velmora::host
