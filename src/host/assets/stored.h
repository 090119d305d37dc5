#pragma once

#include <string>
#include <string_view>

#include "base/type.h"
#include "host/tree/node.h"

// How assets and node trees are read from their texts. For the host alone.
namespace velmora::host {

class Bundle;

/// Follows the references in one stored object. What leads nowhere is logged with the object's name.
class StoredReader : public Reader {
 public:
  /// `home`: where "$asset" looks first; may be none.
  StoredReader(std::string subject, Bundle* home) : subject_(std::move(subject)), home_(home) {}

  /// Makes what `text` tells of a node and all below it; last of all its active state, so that hooks find everything
  /// complete. `root` is fresh and inactive, or no part of a running tree.
  void ReadTree(Node& root, const Json& text);
  Tracked* Target(const Json& reference, std::type_index wanted) override;

 private:
  struct Unread {
    Ref<Component> component;
    const Json* text;
  };
  void ReadNode(Node& node, const Json& text, int depth);
  void AddComponents(Node& node, const Json& list);
  Tracked* Missed(const std::string& what) const;

  std::string subject_;
  Bundle* home_;
  Node* root_ = nullptr;
  std::vector<Unread> unread_;  // components that wait until the whole tree stands
};

/// Makes a live tree, or throws BadValue and leaves nothing.
Ref<Node> BuildTree(const Json& text, Ref<Node> parent, std::string subject, Bundle* home);

}  // namespace velmora::host
