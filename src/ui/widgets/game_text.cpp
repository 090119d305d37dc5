#include "ui/widgets/game_text.h"

#include "base/text/utf16.h"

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
  if (label) label->Colour(gray ? Rgba(0.5f, 0.5f, 0.5f, 1) : cacheColor);
}

// --- Input

void GameInputField::OnInit() {
  GameTextComponent::OnInit();
  input = GetComponent<host::InputField>();
  AddEndEditCallBack(TextDelegate::Bind<&GameInputField::Cut>(this));
}

void GameInputField::Cut(std::string text) {
  const std::u16string units = ToUtf16(text);
  if (MaxCharNum > 0 && units.size() > static_cast<size_t>(MaxCharNum)) {
    input->Content(ToUtf8(std::u16string_view(units).substr(0, static_cast<size_t>(MaxCharNum))));
  }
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

}  // namespace velmora::Game::UI
