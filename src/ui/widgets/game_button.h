#pragma once

#include <string>

#include "ui/widgets/game_image.h"
#include "ui/widgets/game_text.h"

namespace velmora::Game::UI {

/// A button with a text. Clicks reach its callbacks only while it is interactable; their sound is asked for anyway.
class GameButton : public GameTextComponent {
 public:
  /// The name of the sprite that shows; a lazy image loads another one.
  std::string Image() const;
  void Image(const std::string& value);
  /// Whether it can be clicked.
  bool Enable() const { return button_ && button_->Interactable(); }
  void Enable(bool value);
  /// Gray, and cannot be clicked.
  bool GrayEnable() const { return !Enable(); }
  void GrayEnable(bool value);
  /// Only looks as if it could be clicked, or not.
  bool ShowEnable() const { return showEnable_; }
  void ShowEnable(bool value);
  /// The two standard colours have a gray sprite; all others turn gray by their material.
  void SetGray(bool gray) override;

  /// From then on the object's clicks are the button's alone.
  void AddClickCallBack(const VoidDelegate& func) override;
  void RemoveClickCallBack(const VoidDelegate& func) override { clickAction_ -= func; }
  bool PlaySound = false;
  std::string specialMusic;
  std::string SpriteName;  // as the layout has it
  std::string GraySpriteName = "n按钮-灰色.png";

  void OnInit() override;

 private:
  void OnClick(Ref<host::Node> go);

  Ref<host::Button> button_;
  Ref<host::Image> image_;
  Ref<LazyLoadImage> lazyImage_;
  bool showEnable_ = true;
  host::Control::Colours palette_;  // of the layout
  VoidDelegate clickAction_;
};

/// The badge with a number, on the controls "numkuang" and "num".
class NumberSign {
 public:
  void Make(GameUIComponent& widget);
  /// The number shows when it is above 0.
  void Show(bool show, int num) const;
  int Number() const;

 private:
  std::shared_ptr<GameImage> image_;
  std::shared_ptr<GameLabel> label_;
};

class GameIndicateButton : public GameButton {
 public:
  void ShowSign(bool show, int num) { sign_.Show(show, num); }
  /// -1 without one.
  int Number() const { return sign_.Number(); }
  void OnInit() override;

 private:
  NumberSign sign_;
};

/// A toggle with a text. What lies below its child "Background" shows only while it is off.
class GameCheckBox : public GameTextComponent {
 public:
  virtual bool Checked() const { return tog && tog->On(); }
  virtual void Checked(bool value);
  bool Enabled() const { return tog && tog->Interactable(); }
  void Enabled(bool value);
  bool Interactable() const { return Enabled(); }
  void Interactable(bool value) { Enabled(value); }
  bool Activated() const { return tog && tog->Component::Enabled(); }
  void Activated(bool value);
  void SetGroupNull() { SetGroupOn({}); }
  void SetGroupOn(Ref<host::ToggleGroup> group);

  // Held once.
  void AddChangeCallBack(const Delegate<void(bool)>& call);
  void RemoveChangeCallBack(const Delegate<void(bool)>& call);
  void AddClickCallBack(const VoidDelegate& func) override;
  void RemoveClickCallBack(const VoidDelegate& func) override;
  void SetClickSound(const std::string& name) { clickSound_ = name; }
  bool PlaySound = false;

  void OnInit() override;

 protected:
  /// A click switches it, before the callbacks that come later.
  void FlipOnClick();

  Ref<host::Toggle> tog;

 private:
  void OnClick(Ref<host::Node> go);
  void Flip(Ref<host::Node>);
  void ShowState(bool on);

  VoidDelegate clickAction_;
  std::vector<Ref<host::Node>> offNodes_;  // shown while it is off
  Ref<host::Node> onNode_;                 // shown while it is on
  std::string clickSound_;
};

class GameIndicateCheckBox : public GameCheckBox {
 public:
  void ShowSign(bool show, int num) { sign_.Show(show, num); }
  void OnInit() override;

 private:
  NumberSign sign_;
};

/// Shows one of the two images "Background" and "Checkmark".
class GameSpecialCheckBox : public GameIndicateCheckBox {
 public:
  using GameIndicateCheckBox::Checked;
  void Checked(bool value) override;
  void OnInit() override;

 private:
  void ShowImages(bool on);

  std::shared_ptr<GameImage> normalSprite_, selectSprite_;
};

class GameToggleButton : public GameCheckBox {
 public:
  void OnInit() override;
};

}  // namespace velmora::Game::UI
