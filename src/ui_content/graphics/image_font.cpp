/*
 * Swaps the words of a table for quad tags and reports where each picture and each unit of the
 * original text ended up. A new table only raises `needsRebuild_`; the next `ReplaceText` then
 * rebuilds the tags and the word tree before it searches. The tree yields the hits, `pictures_`
 * gives the sprite and the tag of each, and one pass over the UTF-16 text copies what lies between
 * them.
 */
#include "ui_content/graphics/image_font.h"

#include <algorithm>
#include <limits>

#include "base/describe.h"
#include "base/text/format.h"
#include "core/debug_log.h"

namespace velmora {

void ImageFont::SymbolData(std::vector<velmora::SymbolData> value) {
  symbols_ = std::move(value);
  needsRebuild_ = true;
}

Ref<host::Texture> ImageFont::Texture() {
  if (!texture_ && !symbols_.empty() && symbols_[0].Sprite) texture_ = symbols_[0].Sprite->Image();
  return texture_;
}

void ImageFont::RebuildMapping() {
  needsRebuild_ = false;
  pictures_.clear();
  words_ = DirtWordNode();
  size_t longest = 0;
  for (const auto& [sprite, word] : symbols_) {
    const Rect area = sprite ? sprite->Area() : Rect();
    // A sprite that is missing or has no height is stored as null, which later makes `ReplaceText`
    // keep the word.
    Picture& picture = pictures_[word] = {area.height > 0 ? sprite : nullptr, {}};
    picture.tag = ToUtf16(Format("<quad width={0:0.00}>", area.height > 0 ? area.width / area.height : 1));
    longest = std::max(longest, picture.tag.size());
  }
  // Sorted as they are, words come before those that they begin: else the list would not take them.
  for (auto& [word, picture] : pictures_) {
    // The blanks go in before the closing bracket: next to a tag of 18 units, one of 17 gets a
    // single blank there. One length for all lets `ReplacedSpriteLength` hold for every picture.
    picture.tag.insert(picture.tag.size() - 1, longest - picture.tag.size(), ' ');  // all have one length
    DirtWordService::AddDirtWord(word, words_);
  }
}

ReplacementInfo ImageFont::ReplaceText(std::string_view text, float imgSize) {
  if (needsRebuild_) RebuildMapping();
  std::vector<DirtWordNode> words;
  DirtWordService::ReplaceDirtWord(text, words_, words);
  const std::u16string before = imgSize != 0 ? ToUtf16(Format("<size={0}>", imgSize)) : u"";
  const std::u16string after = imgSize != 0 ? u"</size>" : u"";

  ReplacementInfo info;
  info.OriginalText = text;
  const std::u16string original = ToUtf16(text);
  std::u16string replaced;
  const auto placeHere = [&] { info.Places.push_back(static_cast<int>(replaced.size())); };
  const auto copyUntil = [&](size_t end) {
    // The size of `Places` is also the number of original units dealt with, so copying resumes
    // right behind the last replaced word.
    while (info.Places.size() < end) {
      placeHere();
      replaced += original[info.Places.size() - 1];
    }
  };
  int hidden = 0;  // units of the tags that `Index` leaves out
  for (const DirtWordNode& found : words) {
    const std::string word = found.Word();
    const Picture& picture = pictures_[word];
    if (!picture.sprite) {
      D::error("sp null for:{0}", word);
      // The word is not counted as dealt with, so the next `copyUntil` copies it like plain text.
      continue;
    }
    copyUntil(static_cast<size_t>(found.Index));
    // All units of the word point to the spot before its opening size tag.
    for (size_t i = Utf16Length(word); i > 0; --i) placeHere();
    replaced += before;
    // With tags of 17 units and no size, a letter, a word, a letter and a word give 1 and then 19
    // - 16 = 3.
    info.Symbols.push_back({CalcUV(picture.sprite), static_cast<int>(replaced.size()) - hidden});
    replaced += picture.tag + after;
    info.ReplacedSpriteLength = static_cast<int>(picture.tag.size());
    hidden += info.ReplacedSpriteLength - 1;
  }
  copyUntil(original.size());
  placeHere();
  info.ReplacedText = ToUtf8(replaced);
  return info;
}

std::array<Vec2, 4> ImageFont::CalcUV(const Ref<host::Sprite>& sprite) {
  constexpr float largest = std::numeric_limits<float>::max();
  Vec2 low(largest), high(-largest);
  if (sprite) {
    for (const Vec2& corner : sprite->Uv()) {
      low = glm::min(low, corner);
      high = glm::max(high, corner);
    }
  }
  return {{{low.x, high.y}, high, {high.x, low.y}, low}};
}

void ImageFont::Describe() {
  velmora::Describe<velmora::SymbolData>("SymbolData")
      .Field("Sprite", &velmora::SymbolData::Sprite)
      .Field("Value", &velmora::SymbolData::Value);
  velmora::Describe<ImageFont>("ImageFont").Base<host::Component>().Field("SymbolData", &ImageFont::symbols_);
}

}  // namespace velmora
