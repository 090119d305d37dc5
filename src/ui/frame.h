#pragma once

#include <memory>
#include <string>

#include "ui/ui_logic_base.h"

namespace velmora::Game::UI {

/// One frame of the user interface, named after its layout asset.
class Frame : public Tracked {
 public:
  explicit Frame(std::string name) : Name(std::move(name)) {}
  bool Visible() const { return visible; }

  const std::string Name;
  Value Param;                         // what it was shown with
  Value OpenByParam;                   // who opened it
  std::shared_ptr<UILogicBase> Logic;  // none when no class serves the layout

 private:
  friend class FrameMgr;
  bool visible = false;
};

}  // namespace velmora::Game::UI
