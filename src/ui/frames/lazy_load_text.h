#pragma once

#include <string>

#include "host/ui/text.h"
#include "ui/frames/lazy_asset.h"

namespace velmora::Game::UI {

/// A text whose font is loaded by name when its object is first shown.
class LazyLoadText : public host::Text {
 public:
  LazyLoadText();

  const std::string& FontName() const { return font_.Name(); }
  /// Gives back the old font; the new one comes with the next level, or when the object is first shown.
  void FontName(const std::string& value);

  void SwitchedOn() override;
  void Removed() override;
  static void Describe();

 private:
  void CheckResources();

  LazyAsset font_;
  bool isInitialized_ = false;
};

}  // namespace velmora::Game::UI
