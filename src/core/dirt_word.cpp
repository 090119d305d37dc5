#include "core/dirt_word.h"

#include <algorithm>

#include "base/text/split.h"

namespace velmora {

DirtWordNode& DirtWordNode::AppendChild(char16_t c, bool canTerminate) {
  std::unique_ptr<DirtWordNode>& child = children_[c];
  if (!child) {
    child = std::make_unique<DirtWordNode>();
    child->Character = c;
    child->CanTerminate = canTerminate;
    child->word_ = word_ + c;
  }
  return *child;
}

const DirtWordNode* DirtWordNode::operator[](char16_t c) const {
  const auto found = children_.find(c);
  return found == children_.end() ? nullptr : found->second.get();
}

DirtWordNode& DirtWordService::Root() {
  static DirtWordNode root;
  return root;
}

void DirtWordService::Initialize(std::span<const std::string> words) {
  for (const std::string& word : words) AddDirtWord(Trim(word, "\r"), Root());
}

void DirtWordService::AddDirtWord(std::string_view word, DirtWordNode& root) {
  const std::u16string characters = ToUtf16(word);
  DirtWordNode* node = &root;
  for (size_t i = 0; i < characters.size(); ++i) node = &node->AppendChild(characters[i], i + 1 == characters.size());
}

std::string DirtWordService::ReplaceDirtWord(std::string_view str, const DirtWordNode& root,
                                             std::vector<DirtWordNode>& match) {
  match.clear();
  std::u16string text = ToUtf16(str);
  const DirtWordNode* node = &root;
  size_t start = 0;  // of the attempt that led to `node`
  const auto found = [&] {
    DirtWordNode& word = match.emplace_back();
    word.word_ = node->word_;
    word.Index = static_cast<int>(start);
    std::fill_n(text.begin() + word.Index, node->word_.size(), u'*');
  };

  for (size_t at = 0; at < text.size();) {
    if (const DirtWordNode* child = (*node)[text[at]]) {
      node = child;
      ++at;
      if (!child->Terminated()) continue;
      found();
    } else if (node == &root) {
      ++at;
    } else if (node->CanTerminate) {
      found();
    }
    node = &root;
    start = at;
  }
  if (node->CanTerminate) found();
  return match.empty() ? std::string(str) : ToUtf8(text);
}

std::string DirtWordService::ReplaceDirtWord(std::string_view str, std::vector<DirtWordNode>& match) {
  return ReplaceDirtWord(str, Root(), match);
}

std::string DirtWordService::ReplaceDirtWord(std::string_view str) {
  std::vector<DirtWordNode> match;
  return ReplaceDirtWord(str, match);
}

bool DirtWordService::HasDirtWord(std::string_view str) {
  std::vector<DirtWordNode> match;
  ReplaceDirtWord(str, match);
  return !match.empty();
}

}  // namespace velmora
