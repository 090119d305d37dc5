#include "ui/widgets/game_image.h"

#include <algorithm>

#include "core/hub.h"
#include "host/draw/material.h"
#include "host/draw/sprite.h"
#include "ui/frames/ui_extensions.h"

namespace velmora::Game::UI {

namespace {

constexpr int fadeOutLineQueue = 8000;

}  // namespace

void GameImage::OnInit() {
  GameUIComponent::OnInit();
  image_ = GetComponent<host::Image>();
  if (!image_) return;
  colour_ = image_->Colour();
  if (const auto lazy = image_.As<LazyLoadImage>()) {
    lazy->OnLoaded = Bind<&GameImage::OnLoaded>(this);
  }
}

std::string GameImage::Sprite() const {
  return image_ && image_->Sprite() ? image_->Sprite()->Name() : std::string();
}

void GameImage::Sprite(const std::string& value) {
  if (!lazyImage_) {
    lazyImage_ = image_.As<LazyLoadImage>();
    if (lazyImage_ && ResetSpriteName) lazyImage_->SpriteName("");
  }
  if (!lazyImage_ || lazyImage_->SpriteName() == value) return;
  lazyImage_->SpriteName(value);
  lazyImage_->LoadSprite();
}

const Ref<LazyLoadImage>& GameImage::ImageLoader() {
  if (!lazyImage_) {
    lazyImage_ = image_.As<LazyLoadImage>();
    if (lazyImage_) lazyImage_->SpriteName("");
  }
  return lazyImage_;
}

void GameImage::Color(Rgba value) {
  if (!image_ || image_->Colour() == value) return;
  image_->Colour(value);
  colour_ = value;
}

void GameImage::SetGrayColor(bool gray) {
  if (image_) image_->Colour(gray ? Rgba{0.5f, 0.5f, 0.5f, 1} : colour_);
}

void GameImage::SetGray(bool gray) {
  if (image_) image_->Material(gray ? GrayMaterial() : nullptr);
}

void GameImage::SetFadeOutLine(bool on) {
  if (!image_) return;
  image_->Material(on ? FadeOutLineMaterial() : nullptr);
  if (!on) return;
  FadeOutLineMaterial()->Set("_EdgeColor", fadeOutLineColor);
  FadeOutLineMaterial()->Queue(fadeOutLineQueue);
}

void GameImage::SetFadeOutLineSpeed(float speed) {
  if (image_ && speed != -1) image_->Material()->Set("_ToggleSpeed", speed);
}

void GameImage::Maskable(bool value) {
  if (image_) image_->Maskable(value);
}
void GameImage::FillAmmount(float value) {
  if (image_) image_->Filled(value);
}
void GameImage::FillClockWise(bool value) {
  if (image_) image_->clockwise = value;
}
void GameImage::AlphaHitTestMinimumThreshold(float value) {
  if (image_) image_->alphaHit = value;
}
void GameImage::SpriteEnable(bool value) {
  if (image_) image_->Enabled(value);
}

void GameImage::AddClickCallBack(const VoidDelegate& func) {
  GameUIComponent::AddClickCallBack(func);
  if (gameObject) GameUIComponent::AddClickCallBack(Bind<&GameImage::OnClick>(this));
}

void GameImage::OnClick(Ref<host::Node> go) {
  // The callbacks before it may have taken the object away from the widget, or destroyed it.
  if (go && image_ && PlaySound) Functions::Common::GameButtonPlaySound.SafeInvoke(go->Name(), specialMusic, Sprite());
}

// --- Flip-books

void GameSequenceImage::OnInit() {
  GameImage::OnInit();
  sequence_ = GetSprite().As<SequenceImage>();
}

void GameSequenceImage::SetSequenceData(std::vector<std::string> names, int fps) {
  if (!sequence_) return;
  Clear();
  fps_ = fps;
  _spriteNames = std::move(names);
  std::vector<std::string> sorted = _spriteNames;
  std::erase(sorted, "");
  std::sort(sorted.begin(), sorted.end());
  for (const std::string& name : sorted) {
    frames_.push_back(std::make_unique<LazyAsset>(Bind<&GameSequenceImage::OnFrame>(this)));
    frames_.back()->Name(name);
  }
  const LoadPriority priority = UIExtensions::LoadPriority(gameObject);
  for (const auto& frame : frames_) frame->Load(priority);
}

void GameSequenceImage::OnFrame() {
  if (++loadedAssets_ != frames_.size() || !sequence_) return;
  std::vector<Ref<host::Sprite>> sprites;
  for (const auto& frame : frames_) {
    if (const Ref<host::Sprite> sprite = frame->Sprite()) sprites.push_back(sprite);
  }
  const auto count = static_cast<int>(sprites.size());
  sequence_->SetSequenceData(fps_, count, std::move(sprites));
}

void GameSequenceImage::Clear() {
  if (sequence_) sequence_->SetSequenceData(fps_, 0, {});
  frames_.clear();
  loadedAssets_ = 0;
}

// --- Textures

void GameTexture::OnInit() {
  GameUIComponent::OnInit();
  rawImage_ = GetComponent<host::RawImage>();
}

bool GameTexture::FindLoader() {
  if (!lazyLoader_) lazyLoader_ = GetComponent<LazyResLoader>();
  return static_cast<bool>(lazyLoader_);
}

void GameTexture::Texture(Ref<host::Texture> value) {
  if (rawImage_) rawImage_->Texture(std::move(value));
}

std::string GameTexture::TextureName() const {
  const Ref<host::Texture> texture = Texture();
  return texture ? texture->Name() : std::string();
}

void GameTexture::TextureName(const std::string& value) {
  if (!FindLoader()) return;
  lazyLoader_->RawImageName(value);
  lazyLoader_->IsRawImageInStream = ResInStream;
  lazyLoader_->LoadRawImage();
}

void GameTexture::RawResKey(const std::string& value) {
  if (!FindLoader()) return;
  rawResKey_ = value;
  lazyLoader_->RawImageKey = value;
  lazyLoader_->IsRawImageInStream = ResInStream;
  lazyLoader_->LoadRawImage();
}

void GameTexture::ClearRawResKey() {
  ResInStream = false;
  rawResKey_.clear();
  if (lazyLoader_) lazyLoader_->ClearRawResKey();
}

void GameTexture::OnRawImageLoaded(const Delegate<void()>& value) {
  if (lazyLoader_) lazyLoader_->OnRawImageLoaded = value;
}

void GameTexture::DisableLoader(bool value) {
  if (FindLoader()) lazyLoader_->Enabled(!value);
}

void GameTexture::SetGray(bool gray) {
  if (rawImage_) rawImage_->Material(gray ? GrayMaterial() : nullptr);
}

// --- Shapes

void GameEmptyGraphic::OnInit() {
  GameUIComponent::OnInit();
  emptyGraphic_ = GetComponent<EmptyGraphic>();
}

void GameEmptyGraphic::Enable(bool value) {
  if (emptyGraphic_) emptyGraphic_->Catches(value);
}

void GamePolygon::OnInit() {
  GameUIComponent::OnInit();
  polygon_ = GetComponent<PolygonUI>();
}

void GamePolygon::Color(Rgba value) {
  if (polygon_) polygon_->Colour(value);
}

void GamePolygon::Positions(std::vector<Vec3> corners) {
  if (polygon_) polygon_->Positions(std::move(corners));
}

}  // namespace velmora::Game::UI
