#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/assets/i_project_resource.h"
#include "engine/root/base_component.h"

namespace velmora {

/// Texts of text assets. They stay until the game scene is left; the assets are given back at once.
class StringDelegate : public ResComponent {
 public:
  /// Answers at once when the text is known. A missing asset, or one that is no text, gives an empty one.
  void GetString(const std::string& name, const TextCallback& callback = {});
  void OnLeaveScene() override { texts_.clear(); }

 private:
  void OnGetAsset(const std::string& name, Ref<host::Object> asset);

  std::unordered_map<std::string, std::string> texts_;
  std::unordered_map<std::string, std::vector<TextCallback>> waiting_;
};

}  // namespace velmora
