#include "ui/widgets/game_button.h"

#include "base/text/format.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/draw/sprite.h"

namespace velmora::Game::UI {

// --- Buttons

void GameButton::OnInit() {
  GameTextComponent::OnInit();
  button_ = GetComponent<host::Button>();
  image_ = GetComponent<host::Image>();
  showEnable_ = !button_ || button_->Interactable();
  if (button_) palette_ = button_->Palette();
  lazyImage_ = image_.As<LazyLoadImage>();
  if (lazyImage_) SpriteName = lazyImage_->SpriteName();
}

std::string GameButton::Image() const {
  return image_ && image_->Sprite() ? image_->Sprite()->Name() : std::string();
}

void GameButton::Image(const std::string& value) {
  if (!lazyImage_ || lazyImage_->SpriteName() == value) return;
  lazyImage_->SpriteName(value);
  lazyImage_->LoadSprite();
}

void GameButton::Enable(bool value) {
  if (button_) button_->Interactable(value);
}

void GameButton::GrayEnable(bool value) {
  Enable(!value);
  SetGray(value);
}

void GameButton::ShowEnable(bool value) {
  showEnable_ = value;
  if (!button_) return;
  host::Control::Colours colours = button_->Palette();
  colours.normal = value ? palette_.normal : colours.disabled;
  colours.highlighted = palette_.highlighted;
  colours.pressed = palette_.pressed;
  button_->Palette(colours);
}

void GameButton::SetGray(bool gray) {
  if (!image_) return;
  if (SpriteName == "n按钮-高亮.png" || SpriteName == "n按钮-绿色.png") {
    Image(gray ? GraySpriteName : SpriteName);
  } else {
    image_->Material(gray ? GrayMaterial() : nullptr);
  }
}

void GameButton::AddClickCallBack(const VoidDelegate& func) {
  const auto own = VoidDelegate::Bind<&GameButton::OnClick>(this);
  GameUIComponent::AddClickCallBack(own);  // logs it when there is no object
  if (!gameObject) return;
  EventTriggerListener::Get(gameObject).onClick = own;
  clickAction_ -= func;
  clickAction_ += func;
}

void GameButton::OnClick(Ref<host::Node> go) {
  if (!button_) return;
  if (PlaySound) host::Safely(Functions::Common::GameButtonPlaySound, button_->Self().Name(), specialMusic, SpriteName);
  if (button_ && button_->Interactable()) clickAction_(std::move(go));
}

// --- Badges

void NumberSign::Make(GameUIComponent& widget) {
  image_ = widget.Make<GameImage>("numkuang");
  label_ = widget.Make<GameLabel>("num");
  Show(false, 0);
}

void NumberSign::Show(bool show, int num) const {
  if (!image_) return;
  image_->Visible(show);
  label_->Visible(num > 0);
  label_->Text(std::to_string(num));
}

int NumberSign::Number() const {
  return label_ ? ParseInt(label_->Text()).value_or(-1) : -1;
}

void GameIndicateButton::OnInit() {
  GameButton::OnInit();
  sign_.Make(*this);
}

// --- Toggles

void GameCheckBox::OnInit() {
  GameTextComponent::OnInit();
  tog = GetComponent<host::Toggle>();
  if (!tog || !tog->check) return;
  onNode_ = &tog->check->Self();
  if (const Ref<host::Node> background = tog->Self().Find("Background")) offNodes_ = background->Children();
  tog->Changed += Bind<&GameCheckBox::ShowState>(this);
  ShowState(tog->On());
}

void GameCheckBox::ShowState(bool on) {
  for (const Ref<host::Node>& obj : offNodes_) {
    if (obj) obj->Active(!on);
  }
  if (onNode_) onNode_->Active(on);
}

void GameCheckBox::Checked(bool value) {
  if (tog) tog->On(value);
}
void GameCheckBox::Enabled(bool value) {
  if (tog) tog->Interactable(value);
}
void GameCheckBox::Activated(bool value) {
  if (tog) tog->Component::Enabled(value);
}
void GameCheckBox::SetGroupOn(Ref<host::ToggleGroup> group) {
  if (tog) tog->Group(std::move(group));
}

void GameCheckBox::AddChangeCallBack(const Delegate<void(bool)>& call) {
  RemoveChangeCallBack(call);
  if (tog) tog->Changed += call;
}
void GameCheckBox::RemoveChangeCallBack(const Delegate<void(bool)>& call) {
  if (tog) tog->Changed -= call;
}

void GameCheckBox::AddClickCallBack(const VoidDelegate& func) {
  GameUIComponent::AddClickCallBack(Bind<&GameCheckBox::OnClick>(this));
  if (!gameObject) return;
  clickAction_ -= func;
  clickAction_ += func;
}

void GameCheckBox::RemoveClickCallBack(const VoidDelegate& func) {
  clickAction_ -= func;
  if (!clickAction_) GameUIComponent::RemoveClickCallBack(Bind<&GameCheckBox::OnClick>(this));
}

void GameCheckBox::OnClick(Ref<host::Node> go) {
  if (PlaySound && tog) host::Safely(Functions::Common::GameCheckBoxPlaySound, tog->Self().Name(), clickSound_);
  if (Enabled()) clickAction_(std::move(go));
}

void GameCheckBox::FlipOnClick() {
  AddClickCallBack(Bind<&GameCheckBox::Flip>(this));
}

void GameCheckBox::Flip(Ref<host::Node> clicked) {
  const bool hasFlipped = tog->Running() && &tog->Self() == clicked.Get();  // it has heard the click itself
  if (!hasFlipped) tog->Flip();
}

void GameIndicateCheckBox::OnInit() {
  GameCheckBox::OnInit();
  sign_.Make(*this);
}

void GameSpecialCheckBox::OnInit() {
  GameIndicateCheckBox::OnInit();
  normalSprite_ = Make<GameImage>("Background");
  selectSprite_ = Make<GameImage>("Checkmark");
  AddChangeCallBack(Bind<&GameSpecialCheckBox::ShowImages>(this));
  FlipOnClick();
}

void GameSpecialCheckBox::Checked(bool value) {
  GameIndicateCheckBox::Checked(value);
  ShowImages(tog ? tog->On() : value);  // a callback may have switched it back
}

void GameSpecialCheckBox::ShowImages(bool on) {
  if (!selectSprite_) return;
  selectSprite_->Visible(on);
  normalSprite_->Visible(!on);
}

void GameToggleButton::OnInit() {
  GameCheckBox::OnInit();
  FlipOnClick();
}

}  // namespace velmora::Game::UI
