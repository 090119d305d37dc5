#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/dirt_word.h"
#include "host/draw/sprite.h"
#include "host/tree/component.h"

namespace velmora {

/// A picture, and the word that stands for it.
struct SymbolData {
  Ref<host::Sprite> Sprite;
  std::string Value;
};

/// A picture in a text.
struct SymbolSpriteInfo {
  std::array<Vec2, 4> UV;  // its corners in the atlas: upper left, upper right, lower right, lower left
  int Index = 0;           // of its tag in the replaced text, where each tag before it counts as one unit
};

/// A text whose words have become pictures. Positions and lengths are UTF-16 units.
struct ReplacementInfo {
  std::vector<SymbolSpriteInfo> Symbols;  // in the order of the text
  std::string ReplacedText, OriginalText;
  int ReplacedSpriteLength = 0;  // of each picture's tag; 0 without pictures
  std::vector<int> Places;       // where the units of the original text, and its end, are in the replaced one
};

/// A table of words and the pictures that are shown in their place. All pictures come from one atlas. The object that
/// carries it is shared by all who show them.
class ImageFont : public host::Component {
 public:
  /// Of two entries with one word the later one counts.
  const std::vector<velmora::SymbolData>& SymbolData() const { return symbols_; }
  void SymbolData(std::vector<velmora::SymbolData> value);
  /// The atlas.
  Ref<host::Texture> Texture();

  /// Puts a tag with the proportions of its picture in the place of each word. With a size, each tag stands between
  /// size tags. A word whose picture is missing stays.
  ReplacementInfo ReplaceText(std::string_view text, float imgSize);
  static std::array<Vec2, 4> CalcUV(const Ref<host::Sprite>& sprite);

  /// Done by itself when the table has changed.
  void RebuildMapping();

  void SwitchedOn() override { needsRebuild_ = true; }
  static void Describe();

 private:
  struct Picture {
    Ref<host::Sprite> sprite;
    std::u16string tag;
  };

  std::vector<velmora::SymbolData> symbols_;
  bool needsRebuild_ = true;
  std::map<std::string, Picture> pictures_;
  DirtWordNode words_;
  Ref<host::Texture> texture_;
};

}  // namespace velmora
