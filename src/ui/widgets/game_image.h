#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/effects/graphic_helpers.h"
#include "ui/frames/flip_books.h"
#include "ui/frames/lazy_res_loader.h"
#include "ui/widgets/game_ui_component.h"
#include "ui_content/graphics/polygon_ui.h"

namespace velmora::Game::UI {

/// A picture, usually one that is loaded by name.
class GameImage : public GameUIComponent {
 public:
  /// The name of the sprite that shows; a lazy image loads another one.
  std::string Sprite() const;
  void Sprite(const std::string& value);
  /// None when the picture isn't loaded by name. From here on the next name loads in any case.
  const Ref<LazyLoadImage>& ImageLoader();
  Delegate<void(const std::string& spriteName)> OnLoad;
  /// The first name that is set loads, also when it is the layout's.
  bool ResetSpriteName = false;

  Rgba Color() const { return image_ ? image_->Colour() : Rgba{0, 0, 0, 0}; }
  void Color(Rgba value);
  void SetGrayColor(bool gray);
  void SetGray(bool gray) override;
  /// In `SetFadeOutLineColor`'s colour, which all outlines share.
  void SetFadeOutLine(bool on) override;
  /// -1 changes nothing.
  void SetFadeOutLineSpeed(float speed);
  void SetMask(bool) {}

  bool Maskable() const { return image_ && image_->Maskable(); }
  void Maskable(bool value);
  float FillAmmount() const { return image_ ? image_->Filled() : 0; }
  void FillAmmount(float value);
  bool FillClockWise() const { return image_ && image_->clockwise; }
  void FillClockWise(bool value);
  float AlphaHitTestMinimumThreshold() const { return image_ ? image_->alphaHit : 0; }
  void AlphaHitTestMinimumThreshold(float value);
  bool SpriteEnable() const { return image_ && image_->Enabled(); }
  void SpriteEnable(bool value);
  const Ref<host::Image>& GetSprite() const { return image_; }

  /// After the callbacks a click asks for its sound.
  void AddClickCallBack(const VoidDelegate& func) override;
  std::string specialMusic;
  bool PlaySound = true;

  void OnInit() override;

 private:
  void OnLoaded(const std::string& spriteName) { OnLoad(spriteName); }
  void OnClick(Ref<host::Node> go);

  Ref<host::Image> image_;
  Ref<LazyLoadImage> lazyImage_;
  Rgba colour_{1, 1, 1, 1};
};

/// A flip-book whose sprites are loaded by their names.
class GameSequenceImage : public GameImage {
 public:
  ~GameSequenceImage() override { Clear(); }

  /// Plays the sprites in the order of their names once all have come; those that nobody has are left out.
  void SetSequenceData(std::vector<std::string> names, int fps);
  std::vector<std::string> _spriteNames;

  void OnInit() override;

 private:
  void Clear();
  void OnFrame();

  Ref<SequenceImage> sequence_;
  std::vector<std::unique_ptr<LazyAsset>> frames_;
  size_t loadedAssets_ = 0;
  int fps_ = 0;
};

/// A texture, loaded by its name or by the key of a file beside the bundles.
class GameTexture : public GameUIComponent {
 public:
  const Ref<host::RawImage>& RawImage() const { return rawImage_; }
  Ref<host::Texture> Texture() const { return rawImage_ ? rawImage_->Texture() : nullptr; }
  void Texture(Ref<host::Texture> value);
  std::string TextureName() const;
  void TextureName(const std::string& value);
  const std::string& RawResKey() const { return rawResKey_; }
  void RawResKey(const std::string& value);
  void ClearRawResKey();
  /// Only once a name or key has been set.
  Delegate<void()> OnRawImageLoaded() const { return lazyLoader_ ? lazyLoader_->OnRawImageLoaded : Delegate<void()>(); }
  void OnRawImageLoaded(const Delegate<void()>& value);
  void DisableLoader(bool value);
  void SetGray(bool gray) override;
  bool ResInStream = false;  // the file ships with the program

  void OnInit() override;

 private:
  bool FindLoader();

  Ref<host::RawImage> rawImage_;
  Ref<LazyResLoader> lazyLoader_;
  std::string rawResKey_;
};

/// An area that nobody sees and that catches pointers.
class GameEmptyGraphic : public GameUIComponent {
 public:
  /// Off: pointers reach what lies behind it.
  bool Enable() const { return emptyGraphic_ && emptyGraphic_->Catches(); }
  void Enable(bool value);
  void OnInit() override;

 private:
  Ref<EmptyGraphic> emptyGraphic_;
};

class GamePolygon : public GameUIComponent {
 public:
  Rgba Color() const { return polygon_ ? polygon_->Colour() : Rgba{0, 0, 0, 0}; }
  void Color(Rgba value);
  std::vector<Vec3> Positions() const { return polygon_ ? polygon_->Positions() : std::vector<Vec3>(); }
  void Positions(std::vector<Vec3> corners);
  void OnInit() override;

 private:
  Ref<PolygonUI> polygon_;
};

}  // namespace velmora::Game::UI
