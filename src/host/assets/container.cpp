#include "host/assets/container.h"

#include <limits>
#include <set>

namespace velmora::host {

namespace {

constexpr std::string_view magic = "VLB1";
constexpr size_t placeSize = 2 * sizeof(uint32_t);  // of an entry's content: offset and size

/// The letters of `AssetKind`, from `Text` on.
constexpr std::string_view letters = "TOIPACMHGFDS";

char LetterOf(AssetKind kind) {
  return letters.at(static_cast<size_t>(kind) - 1);
}

AssetKind KindOfLetter(uint8_t letter) {
  const size_t found = letters.find(static_cast<char>(letter));
  if (found == std::string_view::npos) throw BadBundle("An asset of an unknown kind");
  return static_cast<AssetKind>(found + 1);
}

std::vector<StoredAsset> ReadIndex(std::span<const uint8_t> file) {
  ByteReader reader(file);
  if (AsText(reader.Take(magic.size())) != magic) throw BadBundle("Not a bundle");
  const auto count = reader.Number<uint32_t>();
  constexpr size_t smallest = 2 + placeSize;  // kind, empty name, place
  if (count > reader.Left() / smallest) throw BadBundle("A bundle with more entries than it has room for");

  std::vector<StoredAsset> assets;
  std::set<std::string_view> names;
  size_t left = file.size();  // contents don't overlap: copies of all take no more than the file
  assets.reserve(count);
  for (uint32_t i = 0; i < count; ++i) {
    StoredAsset& asset = assets.emplace_back();
    asset.kind = KindOfLetter(reader.Number<uint8_t>());
    asset.name = reader.Text();
    const auto offset = reader.Number<uint32_t>(), size = reader.Number<uint32_t>();
    if (offset > file.size() || size > file.size() - offset) throw BadBundle("Content beyond the end: " + asset.name);
    if (size > left) throw BadBundle("More content than there is room for: " + asset.name);
    left -= size;
    asset.content = file.subspan(offset, size);
    if (!names.insert(asset.name).second) throw BadBundle("Two assets of one name: " + asset.name);
  }
  return assets;
}

}  // namespace

std::vector<StoredAsset> ReadContainer(std::span<const uint8_t> file) {
  try {
    return ReadIndex(file);
  } catch (const EndOfData&) {
    throw BadBundle("A bundle that breaks off");
  }
}

void ContainerWriter::Add(AssetKind kind, std::string name, Bytes content) {
  entries_.push_back({kind, std::move(name), std::move(content)});
}

void ContainerWriter::Add(AssetKind kind, std::string name, std::string_view text) {
  const auto bytes = AsBytes(text);
  Add(kind, std::move(name), Bytes(bytes.begin(), bytes.end()));
}

Bytes ContainerWriter::Take() const {
  // The names before the contents: how long they are decides where those begin.
  std::vector<Bytes> heads;
  size_t offset = magic.size() + sizeof(uint32_t);
  for (const Entry& entry : entries_) {
    heads.push_back(ByteWriter().Number(LetterOf(entry.kind)).Text(entry.name).Take());
    offset += heads.back().size() + placeSize;
  }

  ByteWriter file;
  file.Add(AsBytes(magic)).Number(static_cast<uint32_t>(entries_.size()));
  for (size_t i = 0; i < entries_.size(); ++i) {
    const size_t size = entries_[i].content.size();
    if (offset + size > std::numeric_limits<uint32_t>::max()) throw BadBundle("A bundle cannot hold more than 4 GiB");
    file.Add(heads[i]).Number(static_cast<uint32_t>(offset)).Number(static_cast<uint32_t>(size));
    offset += size;
  }
  for (const Entry& entry : entries_) file.Add(entry.content);
  return file.Take();
}

}  // namespace velmora::host
