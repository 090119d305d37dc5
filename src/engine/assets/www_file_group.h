#pragma once

#include <memory>
#include <string>

#include "engine/cache/res_type_group.h"

namespace velmora {

/// Whole files. A callback gets an empty result when there is no such file; an empty name is never answered.
class WWWFileGroup : public ResTypeGroup {
 public:
  // From the downloaded or packaged files; `fromStream`: packaged ones also on a desktop.
  void GetTextFile(const std::string& name, const TextCallback& func, bool fromStream = false);
  void GetByteFile(const std::string& name, const BytesCallback& func, bool fromStream = false);
  /// From the resource server. The request belongs to `func`.
  void getWWWFileFromServer(const std::string& name, const WebCallback& func);

 private:
  std::shared_ptr<Resource> loadFile(const std::string& name, WWWType type, bool fromWeb, bool fromStream);
};

}  // namespace velmora
