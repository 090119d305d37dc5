#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/math.h"

namespace velmora {

/// A link: its name, and the letters that show it. Each letter, a UTF-16 unit, has four vertices.
struct HrefInfo {
  std::string name;
  int startIndex = 0, endIndex = 0;  // its first and last vertex
  std::vector<Rect> boxes;           // where it takes clicks, one for each line; filled by whoever draws it
};

/// Takes the links out of a text: "<CL info=name>shown</CL>" leaves "shown". A name has no blanks; what is no whole
/// link stays as it is.
class HrefText {
 public:
  /// In the order of the text. Each resolved text adds its own.
  std::vector<HrefInfo>& getHrefList() { return links_; }
  std::string getResolveText(std::string_view text);

 private:
  std::vector<HrefInfo> links_;
};

}  // namespace velmora
