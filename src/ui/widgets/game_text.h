#pragma once

#include <string>

#include "host/ui/controls.h"
#include "host/ui/text.h"
#include "ui/effects/graphic_helpers.h"
#include "ui/widgets/game_ui_component.h"
#include "ui_content/graphics/advanced_text.h"

namespace velmora::Game::UI {

/// A widget with a text on it. Without a text component it keeps nothing and reads empty.
class GameTextComponent : public GameUIComponent {
 public:
  virtual void Text(const std::string& value);
  virtual std::string Text() const;

  int FontSize() const { return label ? label->FontSize() : 0; }
  void FontSize(int value);
  bool Maskable() const { return label && label->Maskable(); }
  void Maskable(bool value);
  Rgba Color() const { return label ? label->Colour() : Rgba{0, 0, 0, 0}; }
  /// The gray look returns to it.
  void Color(Rgba value);
  void setColor(Rgba c) { Color(c); }
  void SetGrayColor(bool gray);

  void OnInit() override;

 protected:
  Ref<host::Text> label;

 private:
  Ref<host::LayoutElement> layout_;
  Rgba colour_{1, 1, 1, 1};
};

class GameLabel : public GameTextComponent {};

/// With an outline, and a gradient from top to bottom that the next drawing of the text takes over.
class GameColorLabel : public GameLabel {
 public:
  virtual void OutlineColor(Rgba value);
  virtual Rgba OutlineColor() const;
  virtual void TopColor(Rgba value);
  virtual Rgba TopColor() const;
  virtual void BottomColor(Rgba value);
  virtual Rgba BottomColor() const;
  virtual bool IsOutline() const { return static_cast<bool>(outline); }

  void OnInit() override;

 protected:
  Ref<host::Outline> outline;
  Ref<Gradient> gradient;

 private:
  void SetGradient(void (Gradient::*end)(Rgba8), Rgba value);
};

/// Takes a text from the player.
class GameInputField : public GameTextComponent {
 public:
  using TextDelegate = Delegate<void(std::string text)>;

  void Text(const std::string& value) override;
  std::string Text() const override { return input_ ? input_->Content() : std::string(); }
  /// The text is cut to so many UTF-16 units when the player has finished; 0: never.
  int MaxCharNum = 0;
  bool Editable() const { return input_ && input_->Interactable(); }
  void Editable(bool value);
  bool MultipleLine() const { return input_ && input_->multiLine; }
  void MultipleLine(bool value);
  const Ref<host::InputField>& EngineInputField() const { return input_; }

  // Each callback is held once.
  void AddChangeCallBack(const TextDelegate& call);
  void RemoveChangeCallBack(const TextDelegate& call);
  void AddEndEditCallBack(const TextDelegate& call);

  void OnInit() override;

 private:
  void Cut(std::string text);

  Ref<host::InputField> input_;
};

/// A text with links and pictures.
class GameRichText : public GameTextComponent {
 public:
  using LinkDelegate = decltype(AdvancedText::HrefClickEvent);

  bool IgnoreVertexCache() const { return richText_ && richText_->IgnoreVertexCache(); }
  void IgnoreVertexCache(bool value);
  /// The handlers of clicks on links.
  LinkDelegate OnClickAction() const { return richText_ ? richText_->HrefClickEvent : LinkDelegate(); }
  void OnClickAction(LinkDelegate value);

  // For the scripts that make room for it.
  bool autoResize = false;
  int maxWidth = 100;

  void OnInit() override;

 private:
  Ref<AdvancedText> richText_;
};

}  // namespace velmora::Game::UI
