#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/ui/controls.h"
#include "host/ui/text.h"
#include "host/web/web.h"
#include "ui/frames/lazy_asset.h"

namespace velmora {

namespace host {
class SpriteRenderer;
}
class AdvancedText;
class ImageFont;

namespace Game::UI {

class AnimatedImage;

/// Loads by name what other components show, when its object is first shown: a sprite, a texture, fonts, the pressed
/// look of a button, the sprites of a flip-book. Until then they show nothing. After every level load it asks again for
/// what has gone.
class LazyResLoader : public host::Component {
 public:
  LazyResLoader();

  // The sprite of an image, of a sprite renderer, or of both. A new name gives back what the old one loaded.
  const std::string& SpriteName() const { return sprite_.Name(); }
  void SpriteName(const std::string& value);
  void LoadSprite();
  Ref<host::Image> Image;
  Ref<host::SpriteRenderer> SpriteRenderer;

  // The texture of a raw image: an asset, or a file beside the bundles that the entry configuration names by a key.
  const std::string& RawImageName() const { return rawImage_.Name(); }
  void RawImageName(const std::string& value);
  void LoadRawImage();
  Ref<host::RawImage> RawImage;
  bool IsRawImageInStream = false;
  std::string RawImageKey;
  /// Forgets the file.
  void ClearRawResKey();
  /// Whether the texture can be given back by its name.
  bool EnableReleaseRawImage() const { return enableReleaseRawImage_; }
  /// The raw image has arrived. A frame that waits for a loader without one waits until somebody sets this.
  bool IsResOk() const { return isResOk_; }
  void IsResOk(bool value) { isResOk_ = value; }
  Delegate<void()> OnRawImageLoaded;
  bool isAppear = false;  // the raw image fades in, when frames do

  const std::string& FontName() const { return font_.Name(); }
  void FontName(const std::string& value);
  Ref<host::Text> Text;

  /// The pictures of a rich text.
  const std::string& ImageFontName() const { return imageFont_.Name(); }
  void ImageFontName(const std::string& value);
  Ref<velmora::AdvancedText> AdvancedText;

  const std::string& ButtonPressedName() const { return pressed_.Name(); }
  void ButtonPressedName(const std::string& value);
  Ref<host::Button> Button;

  // Each name fills the same place of the flip-book, when that is empty.
  std::vector<std::string> AnimatedImageNames;
  Ref<UI::AnimatedImage> AnimatedImage;

  void SwitchedOn() override;
  void Removed() override;
  static void Describe();

 private:
  void CheckResources();
  void LoadFrames(LoadPriority priority);
  void OnFrame(size_t place);
  void OnSprite();
  void OnRawImage();
  void OnFont();
  void OnImageFont();
  void OnPressed();
  Ref<ImageFont> LoadedImageFont() const;
  Routine LoadStream();
  void StopStream();

  LazyAsset sprite_, rawImage_, imageFont_, font_, pressed_;
  std::vector<std::unique_ptr<LazyAsset>> frames_;  // by their places
  LazyFade fade_;
  host::WebRequest rawImageRequest_;
  RoutineId stream_ = 0;
  bool isStreamDue_ = false;  // the file has yet to be read
  bool isResOk_ = false, enableReleaseRawImage_ = true, isInitialized_ = false;
};

}  // namespace Game::UI
}  // namespace velmora
