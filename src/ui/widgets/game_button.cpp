#include "ui/widgets/game_button.h"

#include "base/text/format.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/draw/sprite.h"

namespace velmora::Game::UI {

// --- Buttons

void GameButton::OnInit() {
  GameTextComponent::OnInit();
  button = GetComponent<host::Button>();
  image = GetComponent<host::Image>();
  showEnable = !button || button->Interactable();
  if (button) palette = button->Palette();
  lazyLoader = image.As<LazyLoadImage>();
  if (lazyLoader) SpriteName = lazyLoader->SpriteName();
}

std::string GameButton::Image() const {
  return image && image->Sprite() ? image->Sprite()->Name() : std::string();
}

void GameButton::Image(const std::string& value) {
  if (!lazyLoader || lazyLoader->SpriteName() == value) return;
  lazyLoader->SpriteName(value);
  lazyLoader->LoadSprite();
}

void GameButton::Enable(bool value) {
  if (button) button->Interactable(value);
}

void GameButton::GrayEnable(bool value) {
  Enable(!value);
  SetGray(value);
}

void GameButton::ShowEnable(bool value) {
  showEnable = value;
  if (!button) return;
  host::Control::Colours colours = button->Palette();
  colours.normal = value ? palette.normal : colours.disabled;
  colours.highlighted = palette.highlighted;
  colours.pressed = palette.pressed;
  button->Palette(colours);
}

void GameButton::SetGray(bool gray) {
  if (!image) return;
  if (SpriteName == "n按钮-高亮.png" || SpriteName == "n按钮-绿色.png") {
    Image(gray ? GraySpriteName : SpriteName);
  } else {
    image->Material(gray ? GrayMaterial() : nullptr);
  }
}

void GameButton::AddClickCallBack(const VoidDelegate& func) {
  const auto own = VoidDelegate::Bind<&GameButton::OnClick>(this);
  GameUIComponent::AddClickCallBack(own);  // logs it when there is no object
  if (!gameObject) return;
  EventTriggerListener::Get(gameObject).onClick = own;
  clickAction -= func;
  clickAction += func;
}

void GameButton::OnClick(Ref<host::Node> go) {
  if (!button) return;
  if (PlaySound) host::Safely(Functions::Common::GameButtonPlaySound, button->Self().Name(), specialMusic, SpriteName);
  if (button && button->Interactable()) clickAction(std::move(go));
}

// --- Badges

void NumberSign::Make(GameUIComponent& widget) {
  imgSign = widget.Make<GameImage>("numkuang");
  lbNum = widget.Make<GameLabel>("num");
  Show(false, 0);
}

void NumberSign::Show(bool show, int num) const {
  if (!imgSign) return;
  imgSign->Visible(show);
  lbNum->Visible(num > 0);
  lbNum->Text(std::to_string(num));
}

int NumberSign::Number() const {
  return lbNum ? ParseInt(lbNum->Text()).value_or(-1) : -1;
}

void GameIndicateButton::OnInit() {
  GameButton::OnInit();
  sign.Make(*this);
}

// --- Toggles

void GameCheckBox::OnInit() {
  GameTextComponent::OnInit();
  tog = GetComponent<host::Toggle>();
  if (!tog || !tog->check) return;
  graphic = &tog->check->Self();
  if (const Ref<host::Node> background = tog->Self().Find("Background")) objs = background->Children();
  tog->Changed += Bind<&GameCheckBox::ShowState>(this);
  ShowState(tog->On());
}

void GameCheckBox::ShowState(bool on) {
  for (const Ref<host::Node>& obj : objs) {
    if (obj) obj->Active(!on);
  }
  if (graphic) graphic->Active(on);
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
  clickAction -= func;
  clickAction += func;
}

void GameCheckBox::RemoveClickCallBack(const VoidDelegate& func) {
  clickAction -= func;
  if (!clickAction) GameUIComponent::RemoveClickCallBack(Bind<&GameCheckBox::OnClick>(this));
}

void GameCheckBox::OnClick(Ref<host::Node> go) {
  if (PlaySound && tog) host::Safely(Functions::Common::GameCheckBoxPlaySound, tog->Self().Name(), specialMusic);
  if (Enabled()) clickAction(std::move(go));
}

void GameCheckBox::FlipOnClick() {
  AddClickCallBack(Bind<&GameCheckBox::Flip>(this));
}

void GameCheckBox::Flip(Ref<host::Node> clicked) {
  const bool hasFlipped = tog->Running() && &tog->Self() == clicked.Get();  // then it has heard the click itself
  Checked(hasFlipped ? Checked() : !Checked());
}

void GameIndicateCheckBox::OnInit() {
  GameCheckBox::OnInit();
  sign.Make(*this);
}

void GameSpecialCheckBox::OnInit() {
  GameIndicateCheckBox::OnInit();
  normalSprite = Make<GameImage>("Background");
  selectSprite = Make<GameImage>("Checkmark");
  FlipOnClick();
}

void GameSpecialCheckBox::Checked(bool value) {
  GameIndicateCheckBox::Checked(value);
  if (!selectSprite) return;
  selectSprite->Visible(value);
  normalSprite->Visible(!value);
}

void GameToggleButton::OnInit() {
  GameCheckBox::OnInit();
  FlipOnClick();
}

}  // namespace velmora::Game::UI
