#pragma once

#include <string>
#include <string_view>

#include "base/type.h"
#include "host/tree/node.h"

// How assets and node trees are read from their texts. For the host, and for those who check what they pack.
namespace velmora::host {

class Bundle;
enum class AssetKind;

/// The class of the assets whose text only holds their members; empty for other kinds.
std::string_view ClassOf(AssetKind kind);

/// A part of a text that is read later.
struct Unread {
  const Json* text = nullptr;
};
void ReadJson(const Json& text, Reader& reader, Unread& part);

/// What a text says of one node.
struct StoredNode {
  std::string name, tag;
  int layer = 0;
  bool fixed = false, active = true;
  Vec3 position, rotation, scale{1, 1, 1};
  std::vector<Unread> components, children;

  /// Throws BadValue when something doesn't fit.
  static StoredNode Read(const Json& text, Reader& reader);
  static void Describe();
};

/// What a text says of a level.
struct StoredLevel {
  std::vector<Unread> nodes;
  std::vector<std::string> lightMaps;  // pictures

  static void Describe();
};

/// Follows the references in one stored object. What leads nowhere is logged with the object's name.
class StoredReader : public Reader {
 public:
  /// `home`: where "$asset" looks first; may be none.
  StoredReader(std::string subject, Bundle* home) : subject_(std::move(subject)), home_(home) {}

  /// Makes what `text` tells of a node and all below it; last of all its active state, so that hooks find everything
  /// complete. `root` is fresh and inactive, or no part of a running tree.
  void ReadTree(Node& root, const Json& text);
  Tracked* Target(const Json& reference, std::type_index wanted) override;
  void Unknown(const Type& type, const std::string& key) override;
  /// Only lists: texts are for acts.
  std::vector<float> Numbers(const Json& text, size_t count) override;

 private:
  /// Answers whether it is active.
  bool ReadNode(Node& node, const Json& text, int depth);
  void AddComponent(Node& node, const Json& text);
  Tracked* Missed(const std::string& what) const;
  // Of the node that is being read: from the topmost one, and with the subject before it.
  std::string Path() const;
  std::string Place() const;

  std::string subject_;
  Bundle* home_;
  Node* root_ = nullptr;
  const Node* at_ = nullptr;
  std::vector<std::pair<Ref<Component>, const Json*>> unread_;  // they wait until the whole tree stands
};

/// Makes a live tree, or throws BadValue and leaves nothing.
Ref<Node> BuildTree(const Json& text, Ref<Node> parent, std::string subject, Bundle* home);

}  // namespace velmora::host
