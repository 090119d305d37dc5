#pragma once

#include <string>
#include <vector>

#include "host/ui/font.h"
#include "host/ui/graphic.h"
#include "host/ui/layout.h"

namespace velmora::host {

struct TextSettings {
  Vec2 extents;      // the room for it; a width of 0 never wraps
  Vec2 pivot{0.5f};  // the point of the room that is 0, 0
  Ref<host::Font> font;
  int size = 14;
  Vec2 align{0, 1};  // parts of the room: left and top
  Rgba colour{1, 1, 1, 1};
  bool rich = true, wrap = true;  // rich: tags b, i, color, size and quad count as such
  bool operator==(const TextSettings&) const = default;
};

/// Breaks a text into lines and gives each of its letters a place. Keeps the last result until text or settings change.
class TextGenerator {
 public:
  void Generate(const std::u16string& text, const TextSettings& settings);

  /// Four for each UTF-16 unit: upper left, upper right, lower right, lower left. Units without a shape (tags, line
  /// ends, second halves of pairs) have their four in one point; a quad tag has a letter's shape at its first unit.
  const std::vector<UIVertex>& Vertices() const { return vertices_; }
  Vec2 Size() const { return size_; }
  int Lines() const { return lines_; }

 private:
  std::u16string text_;
  TextSettings settings_;
  std::vector<UIVertex> vertices_;
  Vec2 size_;
  int lines_ = 0;
  bool valid_ = false;
};

/// Letters on a canvas.
class Text : public Graphic, public LayoutSource {
 public:
  const std::string& text() const { return text_; }
  virtual void text(std::string value);
  Ref<host::Font> Font() const { return font_; }
  void Font(Ref<host::Font> f);
  int FontSize() const { return size_; }
  void FontSize(int size);
  /// Which point of the room the text leans on: 0, 1 is the upper left corner.
  Vec2 Align() const { return align_; }
  void Align(Vec2 v);

  /// Pixels for one unit of the canvas, in which everything else here is measured.
  float PixelsPerUnit() const;
  TextSettings SettingsFor(Vec2 extents) const;
  TextGenerator& Generator() { return generator_; }
  /// Moved to the next whole pixel.
  Vec2 Rounded(Vec2 point) const;

  Ref<Texture> mainTexture() const override { return {}; }
  float preferredWidth() const override;
  float preferredHeight() const override;
  static void Describe();

 protected:
  /// What is drawn and measured.
  virtual std::u16string Shown() const;
  void FillMesh(MeshBuilder& mesh) override;

 private:
  void Changed();

  std::string text_;
  Ref<host::Font> font_;
  int size_ = 14;
  Vec2 align_{0, 1};
  bool rich_ = true, wraps_ = true;
  TextGenerator generator_;
};

}  // namespace velmora::host
