#include "ui_content/graphics/href_text.h"

#include "base/text/utf16.h"

namespace velmora {

namespace {

constexpr std::u16string_view opening = u"<CL info=", closing = u"</CL>";
constexpr std::u16string_view endsName =
    u">\t\n\v\f\r \u0085\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u2028\u2029"
    u"\u202F\u205F\u3000";

}  // namespace

std::string HrefText::getResolveText(std::string_view text) {
  const std::u16string source = ToUtf16(text);
  const std::u16string_view all = source;
  std::u16string resolved;
  size_t copied = 0;
  for (size_t at = all.find(opening); at != all.npos; at = all.find(opening, at)) {
    const size_t name = at + opening.size(), nameEnd = all.find_first_of(endsName, name);
    if (nameEnd == all.npos || nameEnd == name || all[nameEnd] != '>') {
      at = name;
      continue;
    }
    const size_t shown = nameEnd + 1, shownEnd = all.find(closing, shown);
    if (shownEnd == all.npos) break;  // nor has any later one an end

    resolved += all.substr(copied, at - copied);
    HrefInfo& link = links_.emplace_back();
    link.name = ToUtf8(all.substr(name, nameEnd - name));
    link.startIndex = 4 * static_cast<int>(resolved.size());
    resolved += all.substr(shown, shownEnd - shown);
    link.endIndex = 4 * static_cast<int>(resolved.size()) - 1;
    at = copied = shownEnd + closing.size();
  }
  resolved += all.substr(copied);
  return ToUtf8(resolved);
}

}  // namespace velmora
