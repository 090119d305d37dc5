#include "engine/assets/bundle_map.h"

#include <algorithm>
#include <array>

#include "base/bytes.h"
#include "base/text/format.h"
#include "engine/assets/bundle_entry.h"
#include "engine/assets/resource_mgr.h"
#include "host/app/log.h"
#include "host/device/files.h"

namespace velmora {

namespace {

constexpr std::string_view infoPrefix = "&BundleInfo%";
constexpr char separator = ':';

/// Cuts the next line off `text`; its end may be CR LF.
std::string_view TakeLine(std::string_view& text) {
  const size_t end = std::min(text.find('\n'), text.size());
  std::string_view line = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  if (line.ends_with('\r')) line.remove_suffix(1);
  return line;
}

int Number(std::string_view field) {
  if (const std::optional<int32_t> number = ParseInt(field)) return *number;
  throw BadBundleMap("No number in the bundle map: " + std::string(field));
}

/// Whoever counts by levels has a place for each.
int CheckedLevel(int level) {
  constexpr int highest = 1'000'000;
  if (level <= highest) return level;
  throw BadBundleMap("No bundle has the level " + std::to_string(level));
}

int CheckedSize(int size) {
  if (size >= 0) return size;
  throw BadBundleMap("No bundle has the size " + std::to_string(size));
}

// A count stands before elements of at least one byte each: a larger one is a lie.
int Count(ByteReader& block) {
  const auto count = block.Number<int32_t>();
  if (count > 0 && static_cast<size_t>(count) > block.Left()) throw EndOfData("The bundle block ends early");
  return count;
}

/// `withNames`: with the assets and dependencies; else these are only checked.
std::vector<BundleInfo> ReadBlock(std::string_view base64, bool withNames) {
  const std::optional<Bytes> bytes = FromBase64(base64);
  if (!bytes) throw BadBundleMap("The bundle block is no Base64");
  try {
    ByteReader block(*bytes);
    std::vector<BundleInfo> infos;
    for (int entries = Count(block); entries > 0; --entries) {
      BundleInfo& info = infos.emplace_back();
      info.Name = block.Text();
      info.Size = CheckedSize(block.Number<int32_t>());
      info.CanForceRelease = block.Number<uint8_t>() != 0;
      const int assets = Count(block);
      info.Level = CheckedLevel(block.Number<int32_t>());
      const auto readNames = [&](int count, OrderedSet<std::string>& names) {
        for (; count > 0; --count) {
          std::string name = block.Text();
          if (withNames) names.Add(std::move(name));
        }
      };
      readNames(assets, info.Assets);
      readNames(Count(block), info.Dependencies);
    }
    return infos;
  } catch (const EndOfData& error) {
    throw BadBundleMap(error.what());
  }
}

std::string WriteBlock(const std::vector<BundleInfo>& infos) {
  ByteWriter block;
  block.Number(static_cast<int32_t>(infos.size()));
  for (const BundleInfo& info : infos) {
    block.Text(info.Name).Number<int32_t>(info.Size).Number<uint8_t>(info.CanForceRelease);
    block.Number(static_cast<int32_t>(info.Assets.Size())).Number<int32_t>(info.Level);
    for (const std::string& asset : info.Assets) block.Text(asset);
    block.Number(static_cast<int32_t>(info.Dependencies.Size()));
    for (const std::string& dependency : info.Dependencies) block.Text(dependency);
  }
  return Base64(block.Take());
}

}  // namespace

void BundleInfo::Register() const {
  ResourceMgr& manager = ResourceMgr::Instance();
  for (const std::string& asset : Assets) manager.RegisterBundleIdx(asset, Name, Size);
  Bundle* bundle = manager.GetBundle(Name);
  if (!bundle) {
    return host::LogError("Bundle null for name:{0}", Name);
  }
  bundle->FirstAsset = Assets.Empty() ? std::string() : *Assets.begin();
  bundle->CanForceRelease = CanForceRelease;
  for (const std::string& dependency : Dependencies) bundle->DependsOn().Add(dependency);
}

BundleMapItem BundleMapItem::FromString(std::string_view line) {
  std::array<std::string_view, 5> fields;
  for (size_t i = 0; i < fields.size(); ++i) {
    const size_t end = line.find(separator);
    if (end == line.npos && i + 1 < fields.size()) throw BadBundleMap("A line of the bundle map is too short");
    fields[i] = line.substr(0, end);
    line.remove_prefix(std::min(fields[i].size() + 1, line.size()));
  }
  BundleMapItem item{std::string(fields[0]), std::string(fields[1]), CheckedSize(Number(fields[2])),
                     std::string(fields[3]), CheckedLevel(Number(fields[4]))};
  if (!item.FinalName.empty() && !host::SafeJoin("/", item.FinalName))
    throw BadBundleMap("A bundle's file would leave its folder: " + item.FinalName);
  return item;
}

std::string BundleMapItem::ToString() const {
  return Name + separator + FinalName + separator + std::to_string(Size) + separator + MD5 + separator +
         std::to_string(Level);
}

void BundleMap::Read(std::string_view text, bool Register, std::vector<BundleInfo>* infoList) {
  BundleMap fresh;
  fresh.maxLevel = maxLevel;
  fresh.AppendRead(text, Register, infoList);
  *this = std::move(fresh);
}

void BundleMap::AppendRead(std::string_view text, bool Register, std::vector<BundleInfo>* infoList) {
  std::vector<BundleMapItem> items;
  std::vector<BundleInfo> infos;
  while (!text.empty()) {
    const std::string_view line = TakeLine(text);
    if (line.starts_with(infoPrefix)) {
      const std::string_view base64 = line.substr(std::min(infoPrefix.size() + 1, line.size()));
      std::vector<BundleInfo> block = ReadBlock(base64, Register || infoList);
      std::move(block.begin(), block.end(), std::back_inserter(infos));
    } else if (!line.empty()) {
      items.push_back(BundleMapItem::FromString(line));
    }
  }

  // The whole text is sound: from here on nothing fails.
  for (BundleMapItem& item : items) {
    std::string name = item.Name;
    items_.Add(std::move(name), std::move(item));
  }
  for (BundleInfo& info : infos) {
    maxLevel = std::max(maxLevel, info.Level);
    if (Register) info.Register();
    if (infoList) infoList->push_back(std::move(info));
  }
}

std::string BundleMap::ToString() const {
  std::string text;
  for (const auto& [name, item] : items_) text += item.ToString() + "\n";
  return text;
}

std::string BundleMap::ToString(const std::vector<BundleInfo>& infoList, bool totalWrite) const {
  std::string text = totalWrite ? ToString() : std::string();
  text += infoPrefix;
  return text + separator + WriteBlock(infoList) + "\n";
}

const BundleMapItem* BundleRename::GetBundleItemFromOriginalName(const std::string& originalName) const {
  return bundlemap.BundleMapDict().Find(originalName);
}

const std::string* BundleRename::GetBundleNameFromOriginalName(const std::string& originalName) const {
  const BundleMapItem* item = GetBundleItemFromOriginalName(originalName);
  return item ? &item->FinalName : nullptr;
}

}  // namespace velmora
