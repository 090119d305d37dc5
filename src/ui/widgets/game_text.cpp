/*
 * Wraps the engine's text controls: plain, coloured, editable and rich ones. Each OnInit runs the
 * inherited one first and then looks up the engine components its class works on. The setters and
 * getters pass through to these, so they have an effect only after OnInit; where a component was
 * not found, setters change nothing and getters answer with an empty text or a transparent colour.
 */
#include "ui/widgets/game_text.h"

#include "base/text/utf16.h"
#include "core/debug_log.h"
#include "host/draw/pixels.h"

namespace velmora::Game::UI {

void GameTextComponent::OnInit() {
  GameUIComponent::OnInit();
  label = GetComponent<host::Text>();
  layout_ = GetComponent<host::LayoutElement>();
  // The layout's own colour is kept, so SetGrayColor(false) has something to return to even when
  // Color was never called.
  if (label) colour_ = label->Colour();
}

void GameTextComponent::Text(const std::string& value) {
  if (!label) return;
  label->text(value);
  if (!layout_) return;
  layout_->Enabled(false);  // it measures the text again
  layout_->Enabled(true);
}

std::string GameTextComponent::Text() const {
  return label ? label->text() : std::string();
}

void GameTextComponent::FontSize(int value) {
  if (label) label->FontSize(value);
}

void GameTextComponent::Maskable(bool value) {
  if (label) label->Maskable(value);
}

void GameTextComponent::Color(Rgba value) {
  if (!label) return;
  label->Colour(value);
  colour_ = value;
}

void GameTextComponent::SetGrayColor(bool gray) {
  // Gray goes to the label only and leaves colour_ alone, or the way back would be lost. A Color
  // call in between shows at once and ends the gray look.
  if (label) label->Colour(gray ? Rgba{0.5f, 0.5f, 0.5f, 1} : colour_);
}

// --- Colours

void GameColorLabel::OnInit() {
  GameLabel::OnInit();
  outline = GetComponent<host::Outline>();
  gradient = GetComponent<Gradient>();
}

void GameColorLabel::OutlineColor(Rgba value) {
  outline ? outline->Colour(value) : D::error("Not Outline!");
}
void GameColorLabel::TopColor(Rgba value) {
  SetGradient(&Gradient::TopColor, value);
}
void GameColorLabel::BottomColor(Rgba value) {
  SetGradient(&Gradient::BottomColor, value);
}

Rgba GameColorLabel::OutlineColor() const {
  return outline ? outline->Colour() : Rgba{0, 0, 0, 0};
}
Rgba GameColorLabel::TopColor() const {
  return gradient ? host::ToRgba(gradient->TopColor()) : Rgba{0, 0, 0, 0};
}
Rgba GameColorLabel::BottomColor() const {
  return gradient ? host::ToRgba(gradient->BottomColor()) : Rgba{0, 0, 0, 0};
}

// `end` picks the setter, so both ends of the gradient share one null check and one conversion.
void GameColorLabel::SetGradient(void (Gradient::*end)(Rgba8), Rgba value) {
  if (!gradient) return D::error("Not Gradient");
  ((*gradient).*end)(host::ToRgba8(value));
}

// --- Input

void GameInputField::OnInit() {
  GameTextComponent::OnInit();
  input_ = GetComponent<host::InputField>();
  // Without an input field nothing is registered here, which is why Cut may use input_ unchecked.
  AddEndEditCallBack(Bind<&GameInputField::Cut>(this));
}

void GameInputField::Cut(std::string text) {
  // The test also keeps a negative limit from turning into a huge size_t. With a limit of 5,
  // "velmora" becomes "velmo".
  if (MaxCharNum > 0) input_->Content(Utf16Cut(text, 0, static_cast<size_t>(MaxCharNum)));
}

void GameInputField::Text(const std::string& value) {
  if (input_) input_->Content(value);
}

void GameInputField::Editable(bool value) {
  if (input_) input_->Interactable(value);
}

void GameInputField::MultipleLine(bool value) {
  if (input_) input_->multiLine = value;
}

void GameInputField::AddChangeCallBack(const TextDelegate& call) {
  RemoveChangeCallBack(call);
  if (input_) input_->Changed += call;
}

void GameInputField::RemoveChangeCallBack(const TextDelegate& call) {
  if (input_) input_->Changed -= call;
}

void GameInputField::AddEndEditCallBack(const TextDelegate& call) {
  if (!input_) return;
  input_->Ended -= call;
  input_->Ended += call;
}

// --- Links and pictures

void GameRichText::OnInit() {
  GameTextComponent::OnInit();
  richText_ = GetComponent<AdvancedText>();
}

void GameRichText::IgnoreVertexCache(bool value) {
  if (richText_) richText_->IgnoreVertexCache(value);
}

void GameRichText::OnClickAction(LinkDelegate value) {
  // Replaces the handlers that were there instead of adding to them.
  if (richText_) richText_->HrefClickEvent = std::move(value);
}

}  // namespace velmora::Game::UI
