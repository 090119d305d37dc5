#pragma once

#include <string>
#include <vector>

#include "host/ui/pointers.h"
#include "host/ui/text.h"
#include "ui_content/graphics/href_text.h"
#include "ui_content/graphics/image_font.h"

namespace velmora {

/// Draws the pictures of a text, all from one atlas.
class AdvancedTextImage : public host::Graphic {
 public:
  Ref<host::Texture> ImageTexture() const { return texture_; }
  void ImageTexture(Ref<host::Texture> value);
  /// Four for each picture.
  const std::vector<host::UIVertex>& ImageVertices() const { return vertexStream_; }
  void ImageVertices(std::vector<host::UIVertex> value);

  Ref<host::Texture> mainTexture() const override { return texture_; }

 protected:
  void FillMesh(host::MeshBuilder& mesh) override;

 private:
  Ref<host::Texture> texture_;
  std::vector<host::UIVertex> vertexStream_;
};

/// A text with links that can be clicked and pictures between its letters. Links are written as `HrefText` reads them,
/// pictures as the words of an image font, without which nothing shows; all else is as in any text.
class AdvancedText : public host::Text, public host::PointerReceiver {
 public:
  using host::Text::text;
  void text(std::string value) override;
  Ref<velmora::ImageFont> ImageFont() const { return imageFont_; }
  void ImageFont(Ref<velmora::ImageFont> value);

  /// Links can only be clicked in a text that takes pointers.
  bool RayCastTarget() const { return raycastTarget_; }
  void RayCastTarget(bool value);
  Delegate<void(std::string link, Vec2 pixel)> HrefClickEvent;

  float imageSize = 0;  // of the pictures; 0: as high as the letters around them
  /// A text of pictures only shows nothing, unless it ignores the cache that is meant for such texts.
  bool isPureEmoji = false;
  bool IgnoreVertexCache() const { return ignoreVertexCache_; }
  void IgnoreVertexCache(bool value);

  void MarkVertices() override;
  void MarkAll() override;
  void OnPointerClick(host::PointerEvent& event) override;
  static void Describe();

 protected:
  std::u16string Shown() const override;
  void FillMesh(host::MeshBuilder& mesh) override;

 private:
  /// Finds links and pictures.
  void Parse();
  void PrepareImages();
  Ref<AdvancedTextImage> MakeImages();
  /// Four vertices for each unit of what is shown, in their places and colours.
  std::vector<host::UIVertex> PlaceLetters();
  void PlaceLinks(const std::vector<host::UIVertex>& letters);

  Ref<velmora::ImageFont> imageFont_;
  Ref<AdvancedTextImage> inputRenderer_;  // on a child, which also takes the pointers
  HrefText hrefText_;
  ReplacementInfo replacement_;
  bool raycastTarget_ = false, ignoreVertexCache_ = false;
};

}  // namespace velmora
