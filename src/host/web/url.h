#pragma once

#include <string>
#include <string_view>

namespace velmora::host {

/// `text` as a part of an address or a form: all but letters, digits and "-_.~" as "%" and two digits.
std::string EscapeUrl(std::string_view text);
/// The way back; a broken escape stands for itself. In a form "+" is a blank.
std::string UnescapeUrl(std::string_view text, bool form = false);
/// The address of `name` below `folder`, which may end in "/" or not.
std::string JoinUrl(std::string_view folder, std::string_view name);
/// A whole address with everything behind the host escaped that cannot stand there; what is escaped already stays.
std::string EscapeAddress(std::string_view address);

}  // namespace velmora::host
