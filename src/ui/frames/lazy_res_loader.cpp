#include "ui/frames/lazy_res_loader.h"

#include <algorithm>

#include "app/common/game_config.h"
#include "base/describe.h"
#include "engine/root/engine_log.h"
#include "host/app/log.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "ui/frames/flip_books.h"
#include "ui/frames/ui_extensions.h"
#include "ui/frames/ui_tools.h"
#include "ui_content/graphics/advanced_text.h"

namespace velmora::Game::UI {

LazyResLoader::LazyResLoader()
    : sprite_(Bind<&LazyResLoader::OnSprite>(this)),
      rawImage_(Bind<&LazyResLoader::OnRawImage>(this)),
      imageFont_(Bind<&LazyResLoader::OnImageFont>(this)),
      font_(Bind<&LazyResLoader::OnFont>(this)),
      pressed_(Bind<&LazyResLoader::OnPressed>(this)) {}

void LazyResLoader::SwitchedOn() {
  if (isAppear && isResOk_) fade_.Resume(*this, RawImage);  // it may have come while nobody saw it
  if (std::exchange(isInitialized_, true)) {
    if (isStreamDue_) LoadRawImage();
    return;
  }
  CheckResources();
  LazyReload::Add(*this, While(this, [this] {
    for (LazyAsset* asset : {&sprite_, &rawImage_, &imageFont_, &font_, &pressed_}) asset->Forget();
    for (const auto& frame : frames_) frame->Forget();
    CheckResources();
  }));
}

void LazyResLoader::CheckResources() {
  // What shows nothing yet may have lost its request to the level.
  const Ref<host::Texture> nothing = LazyAsset::EmptySprite()->Image();
  const auto isEmpty = [&](const Ref<host::Texture>& shown) { return !shown || shown == nothing; };
  const auto isLost = [&](const auto& target) {
    return target && isEmpty(target->Sprite() ? target->Sprite()->Image() : nullptr);
  };
  if (isLost(Image) || isLost(SpriteRenderer)) LoadSprite();
  if (RawImage && isEmpty(RawImage->Texture())) LoadRawImage();
  const LoadPriority priority = UIExtensions::LoadPriority(&Self());
  if (AdvancedText && !AdvancedText->ImageFont()) imageFont_.Load(priority);
  if (Text && !Text->Font()) font_.Load(priority);
  if (Button && !Button->PressedSprite()) pressed_.Load(priority);
  if (AnimatedImage) LoadFrames(priority);
}

void LazyResLoader::SpriteName(const std::string& value) {
  if (value == SpriteName()) return;
  if (Image && Image->Sprite() == sprite_.Sprite()) Image->Sprite(nullptr);
  if (SpriteRenderer && SpriteRenderer->Sprite() == sprite_.Sprite()) SpriteRenderer->Sprite(nullptr);
  sprite_.Name(value);
}

void LazyResLoader::LoadSprite() {
  if (sprite_.IsLoading() || SpriteName().empty()) return;
  if (Image) Image->Sprite(LazyAsset::EmptySprite());
  if (SpriteRenderer) SpriteRenderer->Sprite(LazyAsset::EmptySprite());
  sprite_.Load(UIExtensions::LoadPriority(&Self()));
}

void LazyResLoader::OnSprite() {
  const Ref<host::Sprite> arrived = sprite_.Sprite();
  if (!arrived) return;
  if (Image) Image->Sprite(arrived);
  if (SpriteRenderer) SpriteRenderer->Sprite(arrived);
  RefreshMask(Self());
}

void LazyResLoader::RawImageName(const std::string& value) {
  if (value == RawImageName()) return;
  if (RawImage && RawImage->Texture() == rawImage_.Get<host::Texture>()) RawImage->Texture(nullptr);
  rawImage_.Name(value);
}

void LazyResLoader::LoadRawImage() {
  if (IsRawImageInStream) {
    if (RawImageKey.empty()) return;
    enableReleaseRawImage_ = false;
    RawImageName("");
    StopStream();
    isStreamDue_ = true;
    if (Running()) stream_ = Run(LoadStream());  // else once its object is shown
    return;
  }
  StopStream();
  if (rawImage_.IsLoading() || RawImageName().empty()) return;
  if (RawImage) RawImage->Texture(LazyAsset::EmptySprite()->Image());
  if (isAppear) fade_.Begin(*this, RawImage, false);
  rawImage_.Load(UIExtensions::LoadPriority(&Self()));
}

void LazyResLoader::OnRawImage() {
  isResOk_ = true;
  host::Safely(OnRawImageLoaded);
  if (!Enabled()) return rawImage_.GiveBack();
  const Ref<host::Texture> arrived = rawImage_.Get<host::Texture>();
  if (RawImage && arrived) RawImage->Texture(arrived);
  if (isAppear) fade_.Begin(*this, RawImage, true);
  RefreshMask(Self());
}

void LazyResLoader::StopStream() {
  isStreamDue_ = false;
  Stop(stream_);
  rawImageRequest_.Dispose();
}

Routine LazyResLoader::LoadStream() {
  // The name comes from a server: it may not lead out of the folder.
  // Only who gets to the end of this has read the file: a routine ends with its object's being switched off.
  const std::string name = UITools::GetRawResByKey(RawImageKey);
  const std::string& folder = GameConfig::ExtraResPath;
  std::optional<std::string> path = host::SafeJoin(host::Places().persistent + "/" + folder, name);
  if (!path) {
    isStreamDue_ = false;
    co_return;
  }
  if (host::FileSize(*path) < 0) path = host::SafeJoin(host::Places().packaged + "/" + folder, name);

  const host::WebRequest request = host::Web().Get("file://" + *path);
  rawImageRequest_ = request;
  co_await request;
  isStreamDue_ = false;
  if (!request.Error().empty()) {
    Logger::GetFile(LogFile::Gui).LogError(request.Error() + " " + *path);
    co_return;
  }
  isResOk_ = true;
  host::Safely(OnRawImageLoaded);
  const Ref<host::Picture> picture = request.Picture();
  if (RawImage && picture) RawImage->Texture(picture);
  RefreshMask(Self());
}

void LazyResLoader::ClearRawResKey() {
  RawImageKey.clear();
  RawImageName("");
  IsRawImageInStream = false;
  StopStream();
}

void LazyResLoader::ImageFontName(const std::string& value) {
  if (value == ImageFontName()) return;
  if (AdvancedText && AdvancedText->ImageFont() == LoadedImageFont()) AdvancedText->ImageFont(nullptr);
  imageFont_.Name(value);
}

void LazyResLoader::OnImageFont() {
  const Ref<ImageFont> arrived = LoadedImageFont();
  if (AdvancedText && arrived) AdvancedText->ImageFont(arrived);
  RefreshMask(Self());
}

Ref<ImageFont> LazyResLoader::LoadedImageFont() const {
  const Ref<host::Node> asset = imageFont_.Get<host::Node>();
  return asset ? asset->GetBelow<ImageFont>() : nullptr;
}

void LazyResLoader::FontName(const std::string& value) {
  if (value == FontName()) return;
  if (Text && Text->Font() == font_.Get<host::Font>()) Text->Font(nullptr);
  font_.Name(value);
}

void LazyResLoader::OnFont() {
  const Ref<host::Font> arrived = font_.Get<host::Font>();
  if (Text && arrived) Text->Font(arrived);
  RefreshMask(Self());
}

void LazyResLoader::ButtonPressedName(const std::string& value) {
  if (value == ButtonPressedName()) return;
  if (Button && Button->PressedSprite() == pressed_.Sprite()) Button->PressedSprite(nullptr);
  pressed_.Name(value);
}

void LazyResLoader::OnPressed() {
  if (Button) Button->PressedSprite(pressed_.Sprite());
  RefreshMask(Self());
}

void LazyResLoader::LoadFrames(velmora::LoadPriority priority) {
  std::vector<Ref<host::Sprite>>& sprites = AnimatedImage->Sprites;
  sprites.resize(std::max(sprites.size(), AnimatedImageNames.size()));
  for (size_t i = 0; i < AnimatedImageNames.size(); ++i) {
    if (i == frames_.size()) {
      frames_.push_back(std::make_unique<LazyAsset>(While(this, [this, i] { OnFrame(i); })));
    }
    if (sprites[i] && sprites[i]->Image()) continue;
    AnimatedImage->Sprite(LazyAsset::EmptySprite());
    frames_[i]->Name(AnimatedImageNames[i]);
    frames_[i]->Load(priority);
  }
}

void LazyResLoader::OnFrame(size_t place) {
  if (!AnimatedImage || place >= AnimatedImage->Sprites.size()) return;
  AnimatedImage->Sprites[place] = frames_[place]->Sprite();
  const auto isLoading = [](const auto& frame) { return frame->IsLoading(); };
  if (std::none_of(frames_.begin(), frames_.end(), isLoading)) AnimatedImage->Reset();
}

void LazyResLoader::Removed() {
  LazyReload::Remove(*this);
  rawImageRequest_.Dispose();
  SpriteName("");
  RawImageName("");
  ImageFontName("");
  FontName("");
  for (size_t i = 0; i < frames_.size(); ++i) {
    frames_[i]->GiveBack();
    OnFrame(i);
  }
  ButtonPressedName("");
}

void LazyResLoader::Describe() {
  velmora::Describe<LazyResLoader>("Game.UI.LazyResLoader")
      .Base<host::Component>()
      .Property<std::string>("SpriteName", &LazyResLoader::SpriteName, &LazyResLoader::SpriteName)
      .Field("Image", &LazyResLoader::Image)
      .Field("SpriteRenderer", &LazyResLoader::SpriteRenderer)
      .Property<std::string>("RawImageName", &LazyResLoader::RawImageName, &LazyResLoader::RawImageName)
      .Field("RawImage", &LazyResLoader::RawImage)
      .Field("IsRawImageInStream", &LazyResLoader::IsRawImageInStream)
      .Field("RawImageKey", &LazyResLoader::RawImageKey)
      .Property<std::string>("ImageFontName", &LazyResLoader::ImageFontName, &LazyResLoader::ImageFontName)
      .Field("AdvancedText", &LazyResLoader::AdvancedText)
      .Property<std::string>("FontName", &LazyResLoader::FontName, &LazyResLoader::FontName)
      .Field("Text", &LazyResLoader::Text)
      .Property<std::string>("ButtonPressedName", &LazyResLoader::ButtonPressedName, &LazyResLoader::ButtonPressedName)
      .Field("Button", &LazyResLoader::Button)
      .Field("AnimatedImageNames", &LazyResLoader::AnimatedImageNames)
      .Field("AnimatedImage", &LazyResLoader::AnimatedImage)
      .Field("isAppear", &LazyResLoader::isAppear);
}

}  // namespace velmora::Game::UI
