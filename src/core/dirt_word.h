#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/text/utf16.h"

namespace velmora {

/// One character of a word list: the words share their beginnings. Also what a match is told with. Characters are
/// UTF-16 units.
class DirtWordNode {
 public:
  /// The child for `c`: the one that is there, unchanged, or a new one.
  DirtWordNode& AppendChild(char16_t c, bool canTerminate);
  /// None when no word goes on with `c`.
  const DirtWordNode* operator[](char16_t c) const;
  /// No word goes on here.
  bool Terminated() const { return children_.empty(); }
  /// The characters from the root to here.
  std::string Word() const { return ToUtf8(word_); }

  char16_t Character = 0;
  bool CanTerminate = false;  // a listed word ends here
  int Index = 0;              // of a match: where it begins in the text

 private:
  friend struct DirtWordService;
  std::unordered_map<char16_t, std::unique_ptr<DirtWordNode>> children_;
  std::u16string word_;
};

/// Finds listed words in one pass over a text that never goes back: where an attempt fails, the next one starts at the
/// character that didn't fit. A word that also begins a longer one counts unless the text goes on with the longer one.
/// Main thread only.
struct DirtWordService {
  /// Adds words to the list of the players' texts.
  static void Initialize(std::span<const std::string> words);
  static bool HasDirtWord(std::string_view str);
  /// The text with "*" for every character of a found word.
  static std::string ReplaceDirtWord(std::string_view str);
  static std::string ReplaceDirtWord(std::string_view str, std::vector<DirtWordNode>& match);

  // The same with a list of one's own.
  static void AddDirtWord(std::string_view word, DirtWordNode& root);
  static std::string ReplaceDirtWord(std::string_view str, const DirtWordNode& root, std::vector<DirtWordNode>& match);

 private:
  static DirtWordNode& Root();
};

/// The same, switched off.
struct DirtWordServiceCompact {
  static void Initialize(std::span<const std::string>) {}
  static std::string ReplaceDirtWord(std::string_view str) { return std::string(str); }
};

}  // namespace velmora
