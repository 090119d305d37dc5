#include "platform/input_manager.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "host/assets/bundle.h"
#include "host/draw/camera.h"
#include "host/tree/node.h"

namespace velmora {

using host::Gestures;
using host::Node;

namespace {

constexpr const char* joystickLayout = "VirtualJoystick";
constexpr const char* mainJoystick = "Main";

constexpr std::pair<Gestures::Event Gestures::*, InputManager::TouchEventHandler InputManager::*> republished[] = {
    {&Gestures::SimpleTap, &InputManager::OnSimpleTap},
    {&Gestures::DoubleTap, &InputManager::OnDoubleTap},
    {&Gestures::LongTap, &InputManager::OnLongTap},
    {&Gestures::LongTapStart, &InputManager::OnLongTapStart},
    {&Gestures::LongTapEnd, &InputManager::OnLongTapEnd},
    {&Gestures::DragStart, &InputManager::OnDragStart},
    {&Gestures::Drag, &InputManager::OnDrag},
    {&Gestures::DragEnd, &InputManager::OnDragEnd},
    {&Gestures::SwipeStart, &InputManager::OnSwipeStart},
    {&Gestures::Swipe, &InputManager::OnSwipe},
    {&Gestures::SwipeEnd, &InputManager::OnSwipeEnd},
    {&Gestures::Twist, &InputManager::OnTwist},
    {&Gestures::TwistEnd, &InputManager::OnTwistEnd},
    {&Gestures::PinchIn, &InputManager::OnPinchIn},
    {&Gestures::PinchOut, &InputManager::OnPinchOut},
    {&Gestures::PinchEnd, &InputManager::OnPinchEnd},
    {&Gestures::UIElementTouchUp, &InputManager::OnUIElementTouchUp},
};

}  // namespace

InputManager& InputManager::Inst() {
  static InputManager manager;
  return manager;
}

void InputManager::Initialize() {
  if (isInitialized_) return;
  gesturesNode_ = Node::Create("Gestures");
  host::Keep(gesturesNode_);
  gestures_ = gesturesNode_->Add<Gestures>();
  gestures_->picks = true;
  for (const auto& [event, own] : republished) {
    (*gestures_).*event = While(this, [this, own = own](const host::Gesture& g) { (this->*own)(g); });
  }
  isInitialized_ = true;
}

void InputManager::Destroy() {
  host::DestroyNow(gesturesNode_);  // and with it what listens to its events
  for (const auto& [name, joystick] : std::exchange(joysticks_, {})) joystick->Destroy();
  isInitialized_ = false;
}

void InputManager::PickableLayers(int layers) {
  if (gestures_) gestures_->pickLayers = layers;
}

void InputManager::SetPickCamera(Ref<host::Camera> cam) {
  if (gestures_ && std::ranges::find(gestures_->cameras, cam) == gestures_->cameras.end())
    gestures_->cameras.push_back(cam);
}

void InputManager::RemovePickCamera(const Ref<host::Camera>& cam) {
  if (gestures_) std::erase(gestures_->cameras, cam);
}

void InputManager::SetupUICameras(std::vector<Ref<host::Camera>> uiCameras, int uiLayers) {
  if (!gestures_) return;
  gestures_->uiCameras = std::move(uiCameras);
  gestures_->uiLayers = uiLayers;
}

std::shared_ptr<Joystick> InputManager::CreateJoystick(const std::string& name, float x, float y) {
  if (!isInitialized_) throw std::logic_error("Please initialize the input manager first");
  if (name.empty()) throw std::invalid_argument("You must specify a name to create joystick");
  if (joysticks_.contains(name)) return nullptr;

  const Ref<Node> layout = host::BuiltIn(joystickLayout).As<Node>();
  if (!layout) throw std::runtime_error("There is no layout for joysticks");
  const Ref<Node> root = layout->Copy();
  host::Keep(root);
  const Ref<VirtualJoystick> stick = root->GetBelow<VirtualJoystick>();
  if (!stick) {
    host::Destroy(root);
    throw std::runtime_error("The layout for joysticks holds none");
  }
  const auto joystick = std::make_shared<Joystick>(stick);
  stick->Self().LocalPosition({x, y, 0});
  joystick->RootObject = root;
  joystick->Name = name;
  joysticks_.emplace(name, joystick);
  return joystick;
}

std::shared_ptr<Joystick> InputManager::Main() const {
  const auto main = joysticks_.find(mainJoystick);
  return main != joysticks_.end() && main->second->EJoystick() ? main->second : nullptr;
}

void InputManager::SetActivated(bool v) {
  if (const auto main = Main()) main->SetActivated(v);
}

bool InputManager::IsJoyStickEnable() const {
  const auto main = Main();
  return main && main->Enable();
}

void InputManager::SetMainJoyStickVisible(bool visible) {
  if (const auto main = Main()) main->Visible(visible);
}

void InputManager::SetMainJoyStickEnable(bool enabled) {
  if (const auto main = Main()) main->Enable(enabled);
}

}  // namespace velmora
