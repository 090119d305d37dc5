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
  sprite = GetComponent<host::Image>();
  if (!sprite) return;
  cacheColor = sprite->Colour();
  if (const auto lazy = sprite.As<LazyLoadImage>()) {
    lazy->OnLoaded = Bind<&GameImage::OnLoaded>(this);
  }
}

std::string GameImage::Sprite() const {
  return sprite && sprite->Sprite() ? sprite->Sprite()->Name() : std::string();
}

void GameImage::Sprite(const std::string& value) {
  if (!lazyLoader) {
    lazyLoader = sprite.As<LazyLoadImage>();
    if (lazyLoader && ResetSpriteName) lazyLoader->SpriteName("");
  }
  if (!lazyLoader || lazyLoader->SpriteName() == value) return;
  lazyLoader->SpriteName(value);
  lazyLoader->LoadSprite();
}

const Ref<LazyLoadImage>& GameImage::ImageLoader() {
  if (!lazyLoader) {
    lazyLoader = sprite.As<LazyLoadImage>();
    if (lazyLoader) lazyLoader->SpriteName("");
  }
  return lazyLoader;
}

void GameImage::Color(Rgba value) {
  if (!sprite || sprite->Colour() == value) return;
  sprite->Colour(value);
  cacheColor = value;
}

void GameImage::SetGrayColor(bool gray) {
  if (sprite) sprite->Colour(gray ? Rgba{0.5f, 0.5f, 0.5f, 1} : cacheColor);
}

void GameImage::SetGray(bool gray) {
  if (sprite) sprite->Material(gray ? GrayMaterial() : nullptr);
}

void GameImage::SetFadeOutLine(bool on) {
  if (!sprite) return;
  sprite->Material(on ? FadeOutLineMaterial() : nullptr);
  if (!on) return;
  FadeOutLineMaterial()->Set("_EdgeColor", fadeOutLineColor);
  FadeOutLineMaterial()->Queue(fadeOutLineQueue);
}

void GameImage::SetFadeOutLineSpeed(float speed) {
  if (sprite && speed != -1) sprite->Material()->Set("_ToggleSpeed", speed);
}

void GameImage::Maskable(bool value) {
  if (sprite) sprite->Maskable(value);
}
void GameImage::FillAmmount(float value) {
  if (sprite) sprite->Filled(value);
}
void GameImage::FillClockWise(bool value) {
  if (sprite) sprite->clockwise = value;
}
void GameImage::AlphaHitTestMinimumThreshold(float value) {
  if (sprite) sprite->alphaHit = value;
}
void GameImage::SpriteEnable(bool value) {
  if (sprite) sprite->Enabled(value);
}

void GameImage::AddClickCallBack(const VoidDelegate& func) {
  GameUIComponent::AddClickCallBack(func);
  if (gameObject) GameUIComponent::AddClickCallBack(Bind<&GameImage::OnClick>(this));
}

void GameImage::OnClick(Ref<host::Node> go) {
  // The callbacks before it may have taken the object away from the widget, or destroyed it.
  if (go && sprite && PlaySound) Functions::Common::GameButtonPlaySound.SafeInvoke(go->Name(), specialMusic, Sprite());
}

// --- Flip-books

void GameSequenceImage::OnInit() {
  GameImage::OnInit();
  sequence = GetSprite().As<SequenceImage>();
}

void GameSequenceImage::SetSequenceData(std::vector<std::string> names, int fps) {
  if (!sequence) return;
  Clear();
  _fps = fps;
  _spriteNames = std::move(names);
  std::vector<std::string> sorted = _spriteNames;
  std::erase(sorted, "");
  std::sort(sorted.begin(), sorted.end());
  for (const std::string& name : sorted) {
    frames.push_back(std::make_unique<LazyAsset>(Bind<&GameSequenceImage::OnFrame>(this)));
    frames.back()->Name(name);
  }
  const LoadPriority priority = UIExtensions::LoadPriority(gameObject);
  for (const auto& frame : frames) frame->Load(priority);
}

void GameSequenceImage::OnFrame() {
  if (++_loadedAssets != frames.size() || !sequence) return;
  std::vector<Ref<host::Sprite>> sprites;
  for (const auto& frame : frames) {
    if (const Ref<host::Sprite> sprite = frame->Sprite()) sprites.push_back(sprite);
  }
  const auto count = static_cast<int>(sprites.size());
  sequence->SetSequenceData(_fps, count, std::move(sprites));
}

void GameSequenceImage::Clear() {
  if (sequence) sequence->SetSequenceData(_fps, 0, {});
  frames.clear();
  _loadedAssets = 0;
}

// --- Textures

void GameTexture::OnInit() {
  GameUIComponent::OnInit();
  tex = GetComponent<host::RawImage>();
}

bool GameTexture::FindLoader() {
  if (!lazyLoader) lazyLoader = GetComponent<LazyResLoader>();
  return static_cast<bool>(lazyLoader);
}

void GameTexture::Texture(Ref<host::Texture> value) {
  if (tex) tex->Texture(std::move(value));
}

std::string GameTexture::TextureName() const {
  const Ref<host::Texture> texture = Texture();
  return texture ? texture->Name() : std::string();
}

void GameTexture::TextureName(const std::string& value) {
  if (!FindLoader()) return;
  lazyLoader->RawImageName(value);
  lazyLoader->IsRawImageInStream = ResInStream;
  lazyLoader->LoadRawImage();
}

void GameTexture::RawResKey(const std::string& value) {
  if (!FindLoader()) return;
  rawResKey = value;
  lazyLoader->RawImageKey = value;
  lazyLoader->IsRawImageInStream = ResInStream;
  lazyLoader->LoadRawImage();
}

void GameTexture::ClearRawResKey() {
  ResInStream = false;
  rawResKey.clear();
  if (lazyLoader) lazyLoader->ClearRawResKey();
}

void GameTexture::OnRawImageLoaded(const Delegate<void()>& value) {
  if (lazyLoader) lazyLoader->OnRawImageLoaded = value;
}

void GameTexture::DisableLoader(bool value) {
  if (FindLoader()) lazyLoader->Enabled(!value);
}

void GameTexture::SetGray(bool gray) {
  if (tex) tex->Material(gray ? GrayMaterial() : nullptr);
}

// --- Shapes

void GameEmptyGraphic::OnInit() {
  GameUIComponent::OnInit();
  emptyGraphic = GetComponent<EmptyGraphic>();
}

void GameEmptyGraphic::Enable(bool value) {
  if (emptyGraphic) emptyGraphic->Catches(value);
}

void GamePolygon::OnInit() {
  GameUIComponent::OnInit();
  poly = GetComponent<PolygonUI>();
}

void GamePolygon::Color(Rgba value) {
  if (poly) poly->Colour(value);
}

void GamePolygon::Positions(std::vector<Vec3> corners) {
  if (poly) poly->Positions(std::move(corners));
}

}  // namespace velmora::Game::UI
