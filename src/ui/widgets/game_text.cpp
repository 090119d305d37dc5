#include "ui/widgets/game_text.h"

#include "base/text/utf16.h"
#include "core/debug_log.h"
#include "host/draw/pixels.h"

namespace velmora::Game::UI {

void GameTextComponent::OnInit() {
  GameUIComponent::OnInit();
  label = GetComponent<host::Text>();
  layout = GetComponent<host::LayoutElement>();
  if (label) cacheColor = label->Colour();
}

void GameTextComponent::Text(const std::string& value) {
  if (!label) return;
  label->text(value);
  if (!layout) return;
  layout->Enabled(false);  // it measures the text again
  layout->Enabled(true);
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
  cacheColor = value;
}

void GameTextComponent::SetGrayColor(bool gray) {
  if (label) label->Colour(gray ? Rgba{0.5f, 0.5f, 0.5f, 1} : cacheColor);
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

void GameColorLabel::SetGradient(void (Gradient::*end)(Rgba8), Rgba value) {
  if (!gradient) return D::error("Not Gradient");
  ((*gradient).*end)(host::ToRgba8(value));
}

// --- Input

void GameInputField::OnInit() {
  GameTextComponent::OnInit();
  input = GetComponent<host::InputField>();
  AddEndEditCallBack(Bind<&GameInputField::Cut>(this));
}

void GameInputField::Cut(std::string text) {
  if (MaxCharNum > 0) input->Content(Utf16Cut(text, 0, static_cast<size_t>(MaxCharNum)));
}

void GameInputField::Text(const std::string& value) {
  if (input) input->Content(value);
}

void GameInputField::Editable(bool value) {
  if (input) input->Interactable(value);
}

void GameInputField::MultipleLine(bool value) {
  if (input) input->multiLine = value;
}

void GameInputField::AddChangeCallBack(const TextDelegate& call) {
  RemoveChangeCallBack(call);
  if (input) input->Changed += call;
}

void GameInputField::RemoveChangeCallBack(const TextDelegate& call) {
  if (input) input->Changed -= call;
}

void GameInputField::AddEndEditCallBack(const TextDelegate& call) {
  if (!input) return;
  input->Ended -= call;
  input->Ended += call;
}

// --- Links and pictures

void GameRichText::OnInit() {
  GameTextComponent::OnInit();
  richText = GetComponent<AdvancedText>();
}

void GameRichText::IgnoreVertexCache(bool value) {
  if (richText) richText->IgnoreVertexCache(value);
}

void GameRichText::OnClickAction(LinkDelegate value) {
  if (richText) richText->HrefClickEvent = std::move(value);
}

}  // namespace velmora::Game::UI
