#include "ui/frames/window.h"

#include <algorithm>

#include "core/sys_util.h"
#include "engine/root/root_core.h"
#include "host/physics/physics.h"
#include "scene/entity/game_object_util.h"

namespace velmora::Game::UI {

std::string Window::Name() const {
  if (name_.empty() && mGameObject) name_ = mGameObject->Name();
  return name_;
}

void Window::Name(const std::string& value) {
  if (mGameObject) mGameObject->Name(value);
}

bool Window::Visible() const {
  return mGameObject && mGameObject->ActiveInTree();
}

bool Window::LocalVisible() const {
  return mGameObject && mGameObject->Active();
}

bool Window::SetVisible(bool bVisible) {
  if (!mGameObject || mGameObject->Active() == bVisible) return false;
  mGameObject->Active(bVisible);
  return true;
}

void Window::SetEnable(bool bEnable) {
  if (isEnabled_ == bEnable) return;
  isEnabled_ = bEnable;
  if (!mGameObject) return;
  for (const Ref<host::BoxCollider>& collider : mGameObject->GetAllBelow<host::BoxCollider>()) {
    collider->Enabled(bEnable);
  }
}

void Window::AddChild(std::shared_ptr<Window> child) {
  SysUtil::Assert(!GetChildWindow(child->Name()), "Already has child using name " + child->Name() + " !");
  child->ParentWindow(this);
  childWindows_.push_back(std::move(child));
}

std::shared_ptr<Window> Window::GetChildWindow(const std::string& childName) const {
  const auto named = [&childName](const auto& child) { return child->Name() == childName; };
  const auto found = std::find_if(childWindows_.begin(), childWindows_.end(), named);
  return found == childWindows_.end() ? nullptr : *found;
}

std::shared_ptr<Window> Window::GetChildWindow(int index) const {
  return index >= 0 && index < static_cast<int>(ChildCount()) ? childWindows_[static_cast<size_t>(index)] : nullptr;
}

void Window::RemoveChild(const std::string& childName) {
  RemoveChild(GetChildWindow(childName));
}

void Window::RemoveChild(int index) {
  RemoveChild(GetChildWindow(index));
}

void Window::RemoveChild(std::shared_ptr<Window> child) {
  if (!child) return;
  child->OnDestroy();
  std::erase(childWindows_, child);
}

void Window::ClearAllChildren() {
  for (const std::shared_ptr<Window>& child : std::exchange(childWindows_, {})) {
    child->SetVisible(false);
    child->OnDestroy();
  }
}

Ref<host::Node> Window::GetCtrl(std::string_view ctrlName, const Window* parentWindow) const {
  return GameObjectUtil::GetGameObjectByName((parentWindow ? parentWindow : this)->mGameObject, ctrlName);
}

Ref<host::Node> Window::GetCtrl(Ref<host::Node> obj, std::string_view names) {
  while (obj && !names.empty()) {
    const std::string_view first = names.substr(0, names.find(','));
    names.remove_prefix(std::min(first.size() + 1, names.size()));
    obj = GameObjectUtil::GetGameObjectByName(obj, first);
  }
  return obj;
}

void Window::Destroy(const std::shared_ptr<Window>& window) {
  if (!window) return;
  const Ref<Window> parent = window->ParentWindow();
  parent ? parent->RemoveChild(window->Name()) : window->OnDestroy();
}

Ref<Window> Window::FocusWindow() {
  return mFocusWindowStack.empty() ? nullptr : mFocusWindowStack.top();
}

bool Window::HasFocusWindow() {
  const Ref<Window> top = FocusWindow();
  return top && top->Visible();
}

void Window::OnDestroy() {
  if (const Ref<host::Node> object = std::exchange(mGameObject, {})) {
    if (IProjectResource* resources = RootCore::ResMgr()) resources->ReleaseAsset(ResName, object);
    host::Destroy(object);
  }
  ClearAllChildren();
}

}  // namespace velmora::Game::UI
