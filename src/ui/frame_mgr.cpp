#include "ui/frame_mgr.h"

#include "core/hub.h"
#include "host/draw/camera.h"
#include "ui/ui_logic_fact.h"
#include "ui/ui_tools.h"

namespace velmora::Game::UI {

const std::shared_ptr<FrameMgr>& FrameMgr::Instance() {
  static const auto instance = std::make_shared<FrameMgr>();
  return instance;
}

std::shared_ptr<UILogicBase> FrameMgr::ShowFrame(const std::string& name, const Value& param, bool,
                                                 const Value& openByParam) {
  std::shared_ptr<Frame>& frame = frames[name];
  if (!frame) {
    frame = std::make_shared<Frame>(name);
    frame->Logic = UILogicFact::MakeUILogic(name);
    if (frame->Logic) frame->Logic->OnInit();
  }
  const std::shared_ptr<Frame> shown = frame;
  shown->Param = param;
  shown->OpenByParam = openByParam;
  const bool already = std::exchange(shown->visible, true);
  _visibleFrames->Add(name);
  if (shown->Logic) already ? shown->Logic->OnShowRefresh(param) : shown->Logic->OnShow(param);
  return shown->Logic;
}

void FrameMgr::HideFrame(const std::string& name, const Value&, bool destroy, bool clearOpenBy, float) {
  const std::shared_ptr<Frame> frame = GetFrame(name);
  if (!frame || !std::exchange(frame->visible, false)) return;
  _visibleFrames->Remove(name);
  if (clearOpenBy) frame->OpenByParam = {};
  if (frame->Logic) frame->Logic->OnHide();
  if (destroy) frames.Remove(name);
}

std::shared_ptr<Frame> FrameMgr::GetFrame(std::string name) {
  const std::shared_ptr<Frame>* frame = frames.Find(name);
  return frame ? *frame : nullptr;
}

void FrameMgr::ResetUIRootForScreen(Ref<host::Node> uiRoot) {
  root = uiRoot;
  UITools::UICamera = uiRoot ? uiRoot->GetBelow<host::Camera>() : nullptr;
}

void FrameMgr::Start() {
  Functions::UI::GetFrame += decltype(Functions::UI::GetFrame)::Handler::Bind<&FrameMgr::GetFrame>(this);
  Functions::UI::GetVisibleFrames +=
      decltype(Functions::UI::GetVisibleFrames)::Handler::Bind<&FrameMgr::GetVisibleFrames>(this);
  Enable(true);
}

void FrameMgr::Update() {
  for (const std::string& name : OrderedSet<std::string>(*_visibleFrames)) {
    const std::shared_ptr<Frame> frame = GetFrame(name);
    if (frame && frame->visible && frame->Logic) frame->Logic->Update();
  }
}

void FrameMgr::Dispose() {
  Functions::UI::GetFrame -= decltype(Functions::UI::GetFrame)::Handler::Bind<&FrameMgr::GetFrame>(this);
  Functions::UI::GetVisibleFrames -=
      decltype(Functions::UI::GetVisibleFrames)::Handler::Bind<&FrameMgr::GetVisibleFrames>(this);
  frames.Clear();
  _visibleFrames->Clear();
}

}  // namespace velmora::Game::UI
