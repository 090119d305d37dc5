#include "ui_content/graphics/advanced_text.h"

#include <algorithm>
#include <span>
#include <utility>

#include "base/describe.h"
#include "base/text/utf16.h"
#include "host/draw/pixels.h"
#include "host/tree/node.h"

namespace velmora {

namespace {

constexpr const char* imagesName = "Images";
/// What letters are laid out in that have no colour of their own: they take the text's when they are drawn, so that
/// a new colour lays out nothing. It is as good as invisible, and nobody asks for it.
constexpr Rgba8 noColour{0, 0, 1, 0};

void AddQuads(host::MeshBuilder& mesh, std::span<const host::UIVertex> vertices) {
  for (; vertices.size() >= 4; vertices = vertices.subspan(4)) mesh.Quad(vertices.first<4>());
}

}  // namespace

void AdvancedTextImage::ImageTexture(Ref<host::Texture> value) {
  if (texture_ == value) return;
  texture_ = std::move(value);
  MarkMaterial();
  MarkVertices();
}

void AdvancedTextImage::ImageVertices(std::vector<host::UIVertex> value) {
  vertexStream_ = std::move(value);
  MarkVertices();
}

void AdvancedTextImage::FillMesh(host::MeshBuilder& mesh) {
  AddQuads(mesh, vertexStream_);
}

void AdvancedText::text(std::string value) {
  if (text() == value) return;
  Text::text(std::move(value));
  Parse();
}

void AdvancedText::ImageFont(Ref<velmora::ImageFont> value) {
  imageFont_ = std::move(value);
  MarkAll();
}

void AdvancedText::RayCastTarget(bool value) {
  raycastTarget_ = value;
  PrepareImages();
}

void AdvancedText::IgnoreVertexCache(bool value) {
  ignoreVertexCache_ = value;
  MarkVertices();
}

void AdvancedText::MarkVertices() {
  Text::MarkVertices();
  if (inputRenderer_) inputRenderer_->MarkVertices();
}

void AdvancedText::MarkAll() {
  Text::MarkAll();
  Parse();
  PrepareImages();
}

void AdvancedText::Parse() {
  std::vector<HrefInfo>& links = hrefText_.getHrefList();
  links.clear();
  const std::string resolved = hrefText_.getResolveText(text());
  replacement_ = imageFont_ ? imageFont_->ReplaceText(resolved, imageSize) : ReplacementInfo();
  if (!imageFont_) return;
  // Pictures are longer than their words.
  const auto place = [&](int vertex) { return 4 * replacement_.Places[static_cast<size_t>(vertex / 4)]; };
  for (HrefInfo& link : links) {
    link.startIndex = place(link.startIndex);
    link.endIndex = place(link.endIndex + 1) - 1;
  }
}

void AdvancedText::PrepareImages() {
  if (!Running()) return;
  Catches(false);  // the child does
  if (!inputRenderer_) {
    const Ref<host::Node> child = Self().Find(imagesName);  // a copy comes with one
    inputRenderer_ = child ? child->Get<AdvancedTextImage>() : nullptr;
  }
  if (!inputRenderer_) inputRenderer_ = MakeImages();
  inputRenderer_->Catches(raycastTarget_);
  if (imageFont_) inputRenderer_->ImageTexture(imageFont_->Texture());
}

Ref<AdvancedTextImage> AdvancedText::MakeImages() {
  const Ref<host::Node> child = host::Node::Create(imagesName, &Self());
  child->First();
  child->Layer(Self().Layer());
  host::UIRect& rect = host::UIRect::Of(*child);
  rect.AnchorMin({0, 0});
  rect.AnchorMax({1, 1});
  rect.Pivot(Area().Pivot());
  rect.At({0, 0});
  rect.SizeDelta({0, 0});
  return child->Add<AdvancedTextImage>();
}

std::u16string AdvancedText::Shown() const {
  return ToUtf16(replacement_.ReplacedText);
}

void AdvancedText::FillMesh(host::MeshBuilder& mesh) {
  const std::vector<host::UIVertex> letters = PlaceLetters();
  PlaceLinks(letters);

  std::vector<host::UIVertex> pictures;
  const Vec3 sink(0, -0.25f * static_cast<float>(FontSize()), 0);
  auto symbol = replacement_.Symbols.begin();
  int unit = 0;  // as `Index` counts
  for (size_t at = 0; at < letters.size(); at += 4, ++unit) {
    const auto corners = std::span(letters).subspan(at).first<4>();
    if (symbol == replacement_.Symbols.end() || symbol->Index != unit) {
      // Tags and ends of lines have no shape.
      if (corners[0].position != corners[1].position) mesh.Quad(corners);
      continue;
    }
    for (size_t i = 0; i < 4; ++i) {
      host::UIVertex& vertex = pictures.emplace_back(corners[i]);
      vertex.position += sink;
      vertex.colour = {255, 255, 255, vertex.colour.a};
      vertex.uv[0] = symbol->UV[i];
    }
    at += 4 * static_cast<size_t>(replacement_.ReplacedSpriteLength - 1);
    ++symbol;
  }
  if (inputRenderer_) inputRenderer_->ImageVertices(std::move(pictures));
}

std::vector<host::UIVertex> AdvancedText::PlaceLetters() {
  if (isPureEmoji && !ignoreVertexCache_) return {};
  const Rect area = Area().Area();
  host::TextSettings settings = SettingsFor({area.width, area.height});
  settings.colour = host::ToRgba(noColour);
  Generator().Generate(Shown(), settings);
  std::vector<host::UIVertex> letters = Generator().Vertices();

  // The corner that the text leans on stands on a whole pixel.
  const Vec2 corner(area.x + (Align().x == 1 ? area.width : 0), area.y + (Align().y == 0 ? 0 : area.height));
  const Vec3 shift(Rounded(corner) - corner, 0);
  const Rgba8 colour = host::ToRgba8(Colour());
  for (host::UIVertex& vertex : letters) {
    vertex.position += shift;
    if (vertex.colour == noColour) vertex.colour = colour;
  }
  return letters;
}

void AdvancedText::PlaceLinks(const std::vector<host::UIVertex>& letters) {
  for (HrefInfo& link : hrefText_.getHrefList()) {
    link.boxes.clear();
    float right = 0;  // of the letter before
    const size_t end = std::min(letters.size(), static_cast<size_t>(link.endIndex + 1));
    for (size_t at = static_cast<size_t>(link.startIndex); at < end; at += 4) {
      const Vec2 high = letters[at + 1].position, low = letters[at + 3].position;
      if (low.x == high.x) continue;
      // Reading goes back to the left only where a new line begins.
      if (link.boxes.empty() || low.x < right) link.boxes.push_back({low.x, low.y, 0, 0});
      Rect& box = link.boxes.back();
      const float top = std::max(box.y + box.height, high.y);
      box.y = std::min(box.y, low.y);
      box.height = top - box.y;
      box.width = high.x - box.x;
      right = high.x;
    }
  }
}

void AdvancedText::OnPointerClick(host::PointerEvent& event) {
  const std::optional<Vec2> point = Area().ToLocal(event.position, event.pressCamera);
  if (!point) return;
  for (const HrefInfo& link : hrefText_.getHrefList()) {
    for (const Rect& box : link.boxes) {
      if (box.Contains(*point)) return HrefClickEvent(link.name, event.position);
    }
  }
}

void AdvancedText::Describe() {
  velmora::Describe<AdvancedText>("AdvancedText")
      .Base<host::Text>()
      .Field("ImageFont", &AdvancedText::imageFont_)
      .Field("RayCastTarget", &AdvancedText::raycastTarget_)
      .Field("imageSize", &AdvancedText::imageSize)
      .Field("isPureEmoji", &AdvancedText::isPureEmoji)
      .Field("IgnoreVertexCache", &AdvancedText::ignoreVertexCache_);
}

}  // namespace velmora
