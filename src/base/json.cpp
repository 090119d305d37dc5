#include "base/json.h"

#include <nlohmann/json.hpp>

namespace velmora {

Json json::Parse(std::string_view text) {
  constexpr int deepest = 256;  // a node tree of 64 levels takes half of them
  int depth = 0;
  bool quoted = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '"') quoted = !quoted;
    if (quoted && c == '\\') ++i;
    if (quoted) continue;
    if (c == '{' || c == '[') ++depth;
    if (c == '}' || c == ']') --depth;
    if (depth > deepest) throw BadValue("A JSON text is nested too deeply");
  }
  try {
    return Json::parse(text);
  } catch (const Json::exception& error) {
    throw BadValue(std::string("A JSON text is damaged: ") + error.what());
  }
}

Json json::ParseOrNull(std::string_view text) {
  try {
    return Parse(text);
  } catch (const BadValue&) {
    return nullptr;
  }
}

std::string json::Write(const Json& value) {
  return value.dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace velmora
