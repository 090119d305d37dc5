#include "host/ui/text.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/describe.h"
#include "base/text/format.h"
#include "base/text/utf16.h"
#include "host/draw/pixels.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"

namespace velmora::host {

namespace {

constexpr char16_t firstWide = 0x2E80;

struct Letter {
  float size = 0, width = 0;
  Rgba8 colour;
  bool shaped = false;
  bool mayBreakAfter = false, endsLine = false;
};

struct Line {
  size_t begin, end;
  float width, height;
};

std::optional<Rgba8> ColourNamed(std::string_view text) {
  constexpr std::pair<std::string_view, Rgba8> names[] = {
      {"black", {0, 0, 0}},      {"blue", {0, 0, 255}}, {"cyan", {0, 255, 255}},    {"green", {0, 128, 0}},
      {"grey", {128, 128, 128}}, {"lime", {0, 255, 0}}, {"magenta", {255, 0, 255}}, {"orange", {255, 165, 0}},
      {"purple", {128, 0, 128}}, {"red", {255, 0, 0}},  {"white", {255, 255, 255}}, {"yellow", {255, 255, 0}},
  };
  for (const auto& [name, colour] : names) {
    if (name == text) return colour;
  }
  if (text.size() != 7 && text.size() != 9) return std::nullopt;
  uint8_t channels[4] = {0, 0, 0, 255};
  for (size_t i = 1; i < text.size(); ++i) {
    const char c = text[i] | 0x20;
    const int digit = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
    if (text[0] != '#' || digit < 0) return std::nullopt;
    uint8_t& channel = channels[(i - 1) / 2];
    channel = static_cast<uint8_t>(i % 2 == 1 ? digit * 16 : channel + digit);
  }
  return Rgba8{channels[0], channels[1], channels[2], channels[3]};
}

/// Reads the letters of a text: what its tags say, how wide each is.
class Spelling {
 public:
  Spelling(const std::u16string& text, const TextSettings& settings) : text_(text), settings_(settings) {
    sizes_.push_back(static_cast<float>(settings.size));
    colours_.push_back(ToRgba8(settings.colour));
  }

  std::vector<Letter> Letters() {
    std::vector<Letter> letters(text_.size());
    for (size_t i = 0; i < text_.size();) {
      const size_t tag = settings_.rich && text_[i] == '<' ? ReadTag(i, letters[i]) : 0;
      if (tag == 0) ReadLetter(i, letters[i]);
      i += std::max<size_t>(tag, 1);
    }
    return letters;
  }

 private:
  void ReadLetter(size_t i, Letter& letter) const {
    const char16_t c = text_[i];
    letter.size = sizes_.back();
    letter.colour = colours_.back();
    letter.endsLine = c == '\n';
    const bool secondHalf = c >= 0xDC00 && c < 0xE000;
    letter.shaped = !letter.endsLine && !secondHalf && settings_.font;
    if (letter.shaped) letter.width = settings_.font->Advance(c, letter.size);
    letter.mayBreakAfter = c == ' ' || (c >= firstWide && !(c >= 0xD800 && c < 0xDC00));
  }

  /// How many units it takes; 0 when there is none.
  size_t ReadTag(size_t start, Letter& first) {
    const size_t end = text_.find_first_of(u"<>", start + 1);
    if (end == text_.npos || text_[end] == '<') return 0;
    std::string tag = ToUtf8(std::u16string_view(text_).substr(start + 1, end - start - 1));
    const size_t length = end - start + 1;
    if (tag == "b" || tag == "/b" || tag == "i" || tag == "/i") return length;
    if (tag == "/size") return Close(sizes_), length;
    if (tag == "/color") return Close(colours_), length;
    if (tag.starts_with("size=")) {
      const std::optional<float> size = ParseFloat(tag.substr(5));
      if (size) sizes_.push_back(std::clamp(*size, 0.f, 1000.f));
      return size ? length : 0;
    }
    if (tag.starts_with("color=")) {
      const std::optional<Rgba8> colour = ColourNamed(tag.substr(6));
      if (colour) colours_.push_back(*colour);
      return colour ? length : 0;
    }
    if (tag != "quad" && !tag.starts_with("quad ") && !tag.starts_with("quad/")) return 0;
    first.size = Attribute(tag, " size=", sizes_.back());
    first.width = first.size * Attribute(tag, " width=", 1);
    first.colour = colours_.back();
    first.shaped = settings_.font != nullptr;
    first.mayBreakAfter = true;
    return length;
  }

  template <class T>
  static void Close(std::vector<T>& open) {
    if (open.size() > 1) open.pop_back();
  }

  static float Attribute(std::string_view tag, std::string_view name, float otherwise) {
    const size_t at = tag.find(name);
    if (at == tag.npos) return otherwise;
    tag.remove_prefix(at + name.size());
    return std::clamp(ParseFloat(tag.substr(0, tag.find_first_of(" /"))).value_or(otherwise), 0.f, 1000.f);
  }

  const std::u16string& text_;
  const TextSettings& settings_;
  std::vector<float> sizes_;
  std::vector<Rgba8> colours_;
};

std::vector<Line> Break(const std::u16string& text, const std::vector<Letter>& letters, const TextSettings& settings) {
  std::vector<Line> lines;
  const auto close = [&](size_t begin, size_t end) {
    Line line{begin, end, 0, 0};
    float width = 0;
    for (size_t i = begin; i < end; ++i) {
      width += letters[i].width;
      if (text[i] != ' ') line.width = width;  // blanks at the end hang over
      if (letters[i].shaped) line.height = std::max(line.height, settings.font->Line(letters[i].size));
    }
    if (line.height == 0 && settings.font) line.height = settings.font->Line(static_cast<float>(settings.size));
    lines.push_back(line);
  };

  const float room = settings.wrap && settings.extents.x > 0 ? settings.extents.x + 0.01f : HUGE_VALF;
  size_t begin = 0, lastBreak = 0;
  float width = 0;
  for (size_t i = 0; i < letters.size(); ++i) {
    width += letters[i].width;
    if (width > room && text[i] != ' ' && i > begin) {
      const size_t end = lastBreak > begin ? lastBreak : i;
      close(begin, end);
      begin = end;
      width = 0;
      for (size_t k = begin; k <= i; ++k) width += letters[k].width;
    }
    if (letters[i].mayBreakAfter) lastBreak = i + 1;
    if (letters[i].endsLine) {
      close(begin, i + 1);
      begin = i + 1;
      width = 0;
    }
  }
  close(begin, letters.size());
  return lines;
}

}  // namespace

void TextGenerator::Generate(const std::u16string& text, const TextSettings& settings) {
  if (valid_ && text == text_ && settings == settings_) return;
  text_ = text;
  settings_ = settings;
  valid_ = true;
  vertices_.clear();
  vertices_.reserve(4 * text.size());

  const std::vector<Letter> letters = Spelling(text, settings).Letters();
  const std::vector<Line> lines = Break(text, letters, settings);
  lines_ = text.empty() ? 0 : static_cast<int>(lines.size());
  size_ = {};
  for (const Line& line : lines) size_ = {std::max(size_.x, line.width), size_.y + line.height};

  const Vec2 low = -settings.pivot * settings.extents;
  float top = low.y + settings.extents.y - (settings.extents.y - size_.y) * (1 - settings.align.y);
  for (const Line& line : lines) {
    float x = low.x + (settings.extents.x - line.width) * settings.align.x;
    for (size_t i = line.begin; i < line.end; ++i) {
      const Letter& letter = letters[i];
      const float height = letter.shaped ? letter.size : 0;
      const float high = top - (line.height - height) / 2;
      for (const Vec2& corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        UIVertex& vertex = vertices_.emplace_back();
        vertex.position = Vec3(x + letter.width * corner.x, high - height * corner.y, 0);
        vertex.colour = letter.colour;
        vertex.uv[0] = {corner.x, 1 - corner.y};
      }
      x += letter.width;
    }
    top -= line.height;
  }
}

void Text::Changed() {
  MarkVertices();
  MarkLayout();
}

void Text::text(std::string value) {
  if (text_ == value) return;
  text_ = std::move(value);
  Changed();
}

void Text::Font(Ref<host::Font> f) {
  if (font_ == f) return;
  font_ = std::move(f);
  Changed();
}

void Text::FontSize(int size) {
  if (size_ == size) return;
  size_ = size;
  Changed();
}

void Text::Align(Vec2 v) {
  align_ = v;
  MarkVertices();
}

float Text::PixelsPerUnit() const {
  const Ref<host::Canvas> canvas = Canvas();
  return canvas ? canvas->ScaleFactor() : 1;
}

std::u16string Text::Shown() const {
  return ToUtf16(text_);
}

TextSettings Text::SettingsFor(Vec2 extents) const {
  return {extents, UIRect::Of(Self()).Pivot(), font_, size_, align_, Colour(), rich_, wraps_};
}

Vec2 Text::Rounded(Vec2 point) const {
  const float pixels = PixelsPerUnit();
  return glm::round(point * pixels) / pixels;
}

float Text::preferredWidth() const {
  TextGenerator unbroken;
  unbroken.Generate(Shown(), SettingsFor({}));
  return unbroken.Size().x;
}

float Text::preferredHeight() const {
  TextGenerator broken;
  broken.Generate(Shown(), SettingsFor({UIRect::Of(Self()).Size().x, 0}));
  return broken.Size().y;
}

void Text::FillMesh(MeshBuilder& mesh) {
  generator_.Generate(Shown(), SettingsFor(Area().Size()));
  const std::vector<UIVertex>& vertices = generator_.Vertices();
  for (size_t i = 0; i < vertices.size(); i += 4) {
    if (vertices[i].position != vertices[i + 2].position) mesh.Quad(std::span(vertices).subspan(i).first<4>());
  }
}

void Text::Describe() {
  velmora::Describe<Text>("Text")
      .Base<Graphic>()
      .Field("text", &Text::text_)
      .Field("Font", &Text::font_)
      .Field("FontSize", &Text::size_)
      .Field("Align", &Text::align_)
      .Field("Rich", &Text::rich_)
      .Field("Wraps", &Text::wraps_);
}

}  // namespace velmora::host
