#pragma once

#include <string>

#include "host/ui/graphic.h"
#include "ui/frames/lazy_asset.h"

namespace velmora::Game::UI {

/// An image whose sprite is loaded by name when its object is first shown. Until then it shows nothing. After every
/// level load it asks again for what has gone.
class LazyLoadImage : public host::Image {
 public:
  LazyLoadImage();

  const std::string& SpriteName() const { return sprite_.Name(); }
  /// Gives back what was loaded by the old name; `LoadSprite` loads the new one.
  void SpriteName(const std::string& value);
  void LoadSprite();
  /// Its picture has arrived, or there is none.
  bool IsResOk() const { return isResOk_; }
  Delegate<void(const std::string& spriteName)> OnLoaded;  // after every arrival
  bool isAppear = false;                                   // fades in, when frames do

  void SwitchedOn() override;
  void Removed() override;
  static void Describe();

 private:
  void CheckResources();
  void OnArrived();
  void Appear();

  LazyAsset sprite_;
  LazyFade fade_;
  bool isResOk_ = false, isInitialized_ = false;
};

}  // namespace velmora::Game::UI
