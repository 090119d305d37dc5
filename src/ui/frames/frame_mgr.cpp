#include "ui/frames/frame_mgr.h"

#include <algorithm>
#include <cmath>

#include "app/common/game_state.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/services/timer_mod.h"
#include "core/sys_util.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/input/input.h"
#include "host/ui/canvas.h"
#include "scene/root.h"
#include "ui/frames/ui_def.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/frames/ui_tools.h"

namespace velmora::Game::UI {

namespace {

constexpr float defaultDestroyDelay = 30;
constexpr double secondsBetweenCleanUps = 20;
constexpr float gravityFilterK = 0.8f;

void RequestAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority,
                  const Delegate<void()>& error) {
  if (IProjectResource* resources = RootCore::ResMgr()) resources->GetAsset(name, callback, priority, error);
}

void ReleaseAsset(const std::string& name, const Ref<host::Object>& object) {
  if (IProjectResource* resources = RootCore::ResMgr()) resources->ReleaseAsset(name, object);
}

void CleanUpResources() {
  if (IProjectResource* resources = RootCore::ResMgr()) resources->TryGCCache();
}

/// Which side of the layouts keeps its length on a screen of that shape.
float MatchFor(int width, int height, int defaultWidth, int defaultHeight) {
  return static_cast<float>(width) / static_cast<float>(height) <
                 static_cast<float>(defaultWidth) / static_cast<float>(defaultHeight)
             ? 0
             : 1;
}

}  // namespace

const std::shared_ptr<FrameMgr>& FrameMgr::Instance() {
  static const auto instance = std::make_shared<FrameMgr>();
  return instance;
}

void FrameMgr::ResetUIRootForScreen(Ref<host::Node> root) {
  root3d_ = std::move(root);
  uiCamera_ = root3d_ ? root3d_->GetBelow<host::Camera>(false) : nullptr;
  UITools::UICamera = uiCamera_;
  lastScreenWidth_ = host::Screen().Width();
  lastScreenHeight_ = host::Screen().Height();
  matchWidthOrHeight_ = MatchFor(lastScreenWidth_, lastScreenHeight_, defaultWidth_, defaultHeight_);
}

void FrameMgr::ShowUI(bool value) {
  if (root3d_ && root3d_->Active() != value) root3d_->Active(value);
}

void FrameMgr::Start() {
  Connect(true);
  defaultAspectRatio_ = static_cast<float>(defaultWidth_) / defaultHeight_;
  screenAspectRatio_ = static_cast<float>(host::Screen().Width()) / static_cast<float>(host::Screen().Height());
  uiEffectScaleFactor_ = std::min(1.f, screenAspectRatio_ / defaultAspectRatio_);
  host::Keep(root3d_);
  host::Scenes().Loaded += Bind<&FrameMgr::OnLevelLoaded>(this);
  UITools::GetAssetAction = Bind<&RequestAsset>();
  UITools::ReleaseAssetAction = Bind<&ReleaseAsset>();
  Enable(true);
}

void FrameMgr::Dispose() {
  Connect(false);
  host::Scenes().Loaded -= Bind<&FrameMgr::OnLevelLoaded>(this);
}

void FrameMgr::Connect(bool on) {
  Utils::Wire<&FrameMgr::GetFrame>(Functions::UI::GetFrame, this, on);
  Utils::Wire<&FrameMgr::GetVisibleFrames>(Functions::UI::GetVisibleFrames, this, on);
}

/// Answers that come twice go back.
void FrameMgr::OnLevelLoaded(Ref<host::Level>, host::LoadMode) {
  for (const auto& [name, frame] : OrderedMap(frames_)) {
    if (frame->ResStatus == ResStatus::WAIT) frame->Request();
  }
}

// Showing.

std::shared_ptr<UILogicBase> FrameMgr::ShowFrame(const std::string& name, const Value& param, bool withBack,
                                                 const Value& openByParam) {
  const FramePtr frame = showFrameImp(name, param);
  frame->HasBlackBg = withBack && name != BLACK_BACKGROUND;

  const auto* opener = openByParam.If<std::string>();
  std::shared_ptr<ValueList> chain = openByParam.List();
  if (const auto array = openByParam.Array()) chain = std::make_shared<ValueList>(array->items);
  frame->OpenByFrame(opener && !opener->empty() ? std::optional(*opener) : std::nullopt);
  frame->OpenByParams(chain);
  if (!opener && !chain && !openByParam.IsNone()) {
    D::error(name + " ShowFrame OpenByParams type must be List<object> or Array openByParam");
  }

  setBlackBg();
  return frame->LogicHandler;
}

FrameMgr::FramePtr FrameMgr::showFrameImp(const std::string& name, const Value& param) {
  FramePtr frame = GetFrame(name);
  const bool known = static_cast<bool>(frame);
  if (!known) {
    frame = std::make_shared<Frame>();
    frame->ResName = name;
    frames_.Add(name, frame);
  }
  frame->waitForDestory.Cancel();
  frame->OnClosed -= Bind<&FrameMgr::setOnClose>(this);  // it does not close after all
  visibleFrames_->Add(name);

  if (!known) {
    frame->showParam_ = param;
    frame->OnLoaded += While(this, [this, loading = frame.get()] { OnFrameLoaded(*loading); });
    if (IProjectResource* resources = RootCore::ResMgr()) resources->SetLowAsyncLoadPriority(false);
    frame->Load();
  } else if (frame->IsResOK()) {
    setFramesByDepth(*frame);
    if (!IsVisible(frame->ResName)) return frame;  // the screen that had to go has closed this one
    frame->Show(param);
    if (UINeedsGC.contains(frame->ResName)) DelayGC();
  } else if (std::exchange(frame->IsClosing, false)) {
    frame->showParam_ = param;  // it was closed while loading, and is opened anew
  }
  return frame;
}

void FrameMgr::OnFrameLoaded(Frame& frame) {
  try {
    UILogicFact::MakeUILogic(frame);
  } catch (...) {
    host::LogCaught();
    // With half a logic it might never close again. Whoever asks for it later gets it made anew.
    frame.Visible(false);
    return HideFrame(frame.ResName, {}, true, true, 0);
  }
  if (IsVisible(frame.ResName)) setFramesByDepth(frame);
  frame.setParentDoNothing(root3d_);
  if (const std::shared_ptr<UILogicBase> logic = frame.LogicHandler) {
    if (logic->NeedUpdateByFrame) updateFrames_.push_back(logic);
    if (logic->NeedLateUpdateByFrame) lateUpdateFrames_.push_back(logic);
  }
  if (IProjectResource* resources = RootCore::ResMgr(); resources && GameState::CurrentState == States::NORMAL) {
    resources->SetLowAsyncLoadPriority(true);
  }
  if (!IsVisible(frame.ResName)) {  // it was closed while it loaded, or just now by a logic
    frame.Visible(false);
    return;
  }
  frame.LoadShow(std::exchange(frame.showParam_, {}));
  if (UINeedsGC.contains(frame.ResName)) DelayGC();
}

void FrameMgr::setFramesByDepth(Frame& current) {
  const Ref<host::Canvas> canvas = current.UIPanel();
  if (!canvas) return;
  for (const std::string& name : *visibleFrames_) {
    const FramePtr other = GetFrame(name);
    const Ref<host::Canvas> panel = other && other.get() != &current ? other->UIPanel() : nullptr;
    if (!panel || panel->Order() != canvas->Order()) continue;
    D::error("Error !!!!!! {0} {1}层级相同 {0}被强制关闭了", name, current.ResName);
    hideFrameImp(other->ResName, {}, false, false, defaultDestroyDelay);  // `name` leaves the set there
    return;
  }
}

void FrameMgr::setBlackBg() {
  for (const std::string& name : *visibleFrames_) {
    const FramePtr frame = GetFrame(name);
    if (!frame || !frame->HasBlackBg) continue;
    showFrameImp(BLACK_BACKGROUND, {});
    return;
  }
  hideFrameImp(BLACK_BACKGROUND, {}, false, false, defaultDestroyDelay);
}

void FrameMgr::DelayGC() {
  const DateTime now = Clock::Main().Utc();
  if ((now - lastCleanUpTime_).TotalSeconds() <= secondsBetweenCleanUps) return;
  lastCleanUpTime_ = now;
  TimerMod::SetTimeout(Bind<&CleanUpResources>(), 1);
}

// Hiding.

void FrameMgr::HideFrame(const std::string& name, const Value& returnValue, bool destroy, bool clearOpenBy,
                         float destroyDelay) {
  const FramePtr frame = GetFrame(name);
  if (!frame || (frame->IsClosing && frame->LocalVisible())) return;
  if (!hideFrameImp(name, returnValue, destroy, true, destroyDelay)) return;
  if (clearOpenBy) {
    frame->OpenByFrame(std::nullopt);
    frame->OpenByParams(nullptr);
  }
  if (!frame->LocalVisible()) setOnClose(*frame);
}

bool FrameMgr::hideFrameImp(const std::string& name, const Value& returnValue, bool destroy, bool byUser,
                            float destroyDelay) {
  const FramePtr frame = GetFrame(name);
  if (!frame) return true;
  visibleFrames_->Remove(name);
  const bool wasVisible = frame->LocalVisible();
  if (!wasVisible) {
    frame->IsClosing = true;
  } else if (!frame->IsClosing && frame->Hide(returnValue) > 0 && byUser) {
    frame->OnClosed += Bind<&FrameMgr::setOnClose>(this);
  }

  const bool keepsNothing = !Root::QualityMgr().CanCacheObject();
  if (destroy || (keepsNothing && frame->LogicHandler && frame->LogicHandler->AutoDestroy)) {
    DestroyLater(frame, destroyDelay);
  }
  if (frame->HasBlackBg) setBlackBg();
  return wasVisible;
}

void FrameMgr::DestroyLater(const FramePtr& frame, float destroyDelay) {
  const int* longDelay = longDestroyDelays_.Find(frame->ResName);
  const float delay = destroyDelay > 0 && longDelay ? static_cast<float>(*longDelay) : destroyDelay;
  const Delegate<void()> destroy = While(this, [this, gone = std::weak_ptr(frame)] {
    if (const FramePtr window = gone.lock()) destoryFrame(window);
  });
  frame->waitForDestory.Set(destroy, delay, true);
}

void FrameMgr::destoryFrame(const FramePtr& window) {
  if (window->LocalVisible()) return;
  visibleFrames_->Remove(window->ResName);
  frames_.Remove(window->ResName);
  const std::shared_ptr<UILogicBase> logic = window->LogicHandler;
  for (auto* updated : {&updateFrames_, &lateUpdateFrames_}) {
    std::erase_if(*updated, [&logic](const auto& other) { return other.expired() || other.lock() == logic; });
  }
  window->OnDestroy();
}

void FrameMgr::setOnClose(Frame& window) {
  const std::optional<std::string> opener = window.OpenByFrame();
  const std::shared_ptr<ValueList> chain = window.OpenByParams();
  if (opener) {
    showFrameImp(*opener, window.HideReturnValue);
  } else if (chain) {
    const ValueList items = *chain;
    for (size_t i = 0; i + 1 < items.size(); i += 2) {
      if (const auto* name = items[i].If<std::string>()) {
        showFrameImp(*name, items[i + 1]);
      } else {
        D::error(window.ResName + " is opened by something that is no frame name");
      }
    }
  } else {
    return;
  }
  setBlackBg();
}

void FrameMgr::ForgetOpeners(const std::set<std::string>& except) {
  for (const auto& [name, frame] : OrderedMap(frames_)) {
    if (except.contains(name) || except.contains(frame->OpenByFrame().value_or(""))) continue;
    const std::shared_ptr<ValueList> chain = frame->OpenByParams();
    const auto stays = [&except](const Value& item) {
      const auto* opener = item.If<std::string>();
      return opener && except.contains(*opener);
    };
    if (chain && std::any_of(chain->begin(), chain->end(), stays)) continue;
    frame->OnClosed -= Bind<&FrameMgr::setOnClose>(this);
  }
}

void FrameMgr::HideFramesExcept(const std::set<std::string>& except, bool destroy) {
  ForgetOpeners(except);
  for (const std::string& name : OrderedSet(*visibleFrames_)) {
    if (!except.contains(name)) hideFrameImp(name, {}, destroy, false, defaultDestroyDelay);
  }
  setBlackBg();  // those that stay may want it
}

void FrameMgr::HideAllFrames(bool destroy, const std::set<std::string>& excludes) {
  ForgetOpeners(excludes);
  for (const auto& [name, frame] : OrderedMap(frames_)) {
    if (!excludes.contains(name)) hideFrameImp(name, {}, destroy, false, defaultDestroyDelay);
  }
  setBlackBg();  // those that stay may want it
}

void FrameMgr::DestroyAllHiddenFrames() {
  for (const auto& [name, frame] : OrderedMap(frames_)) {
    const bool isWanted = IsVisible(name) || frame->LocalVisible();  // it may still be loading, or closing
    const bool stays = isWanted || name == UIDef::UI_LOADING || name == UIDef::UI_MAIN();
    if (!stays) hideFrameImp(name, {}, true, false, 0);
  }
}

std::shared_ptr<Frame> FrameMgr::GetFrame(std::string name) {
  const FramePtr* frame = frames_.Find(name);
  return frame ? *frame : nullptr;
}

// Every frame.

void FrameMgr::Update() {
  UpdateLogics();
  UpdateRatio();
  UpdateUIParallaxEffect();
}

void FrameMgr::UpdateLogics() {
  const float now = host::Time().Real();
  for (size_t i = 0; i < updateFrames_.size(); ++i) {  // an update may open and destroy screens
    const std::shared_ptr<UILogicBase> logic = updateFrames_[i].lock();
    if (!logic || !logic->NeedUpdateByFrame || !logic->Frame || !logic->Frame->Visible()) continue;
    if (now - logic->LastUpdateTime <= logic->UpdateInterval()) continue;
    logic->LastUpdateTime = now;
    try {
      logic->Update();
    } catch (const std::exception& error) {
      D::except(error.what());
    }
  }
}

void FrameMgr::LateUpdate() {
  for (size_t i = 0; i < lateUpdateFrames_.size(); ++i) {
    const std::shared_ptr<UILogicBase> logic = lateUpdateFrames_[i].lock();
    if (!logic || !logic->NeedLateUpdateByFrame || !logic->Frame || !logic->Frame->Visible()) continue;
    try {
      logic->LateUpdate();
    } catch (const std::exception& error) {
      D::except(error.what());
    }
  }
}

void FrameMgr::UpdateRatio() {
  const int width = host::Screen().Width(), height = host::Screen().Height();
  if (height >= width || (width == lastScreenWidth_ && height == lastScreenHeight_)) return;
  lastScreenWidth_ = width;
  lastScreenHeight_ = height;
  matchWidthOrHeight_ = MatchFor(width, height, defaultWidth_, defaultHeight_);
  D::error("matchWidthOrHeight={0}", matchWidthOrHeight_);
  Events::Common::NextFrameExecute += Bind<&FrameMgr::SendRatioChangeEvent>(this);
}

void FrameMgr::SendRatioChangeEvent() {
  host::Safely(Events::UI::OnScreenRatioChanged, matchWidthOrHeight_);  // others are queued behind
}

void FrameMgr::UpdateUIParallaxEffect() {
  lastGravity_ = lastGravity_ * gravityFilterK + host::Input().Acceleration() * (1 - gravityFilterK);
  const Vec3 g = Normalized(lastGravity_);
  const float across = std::hypot(g.x, g.z);
  const Vec2 rotation(glm::degrees(std::atan2(g.x, g.z)), across == 0 ? 0 : glm::degrees(std::atan2(g.y, across)));
  const Vec2 shift = rotation - lastRotation_;
  lastRotation_ = rotation;
  // Where yaw means nothing, and where an angle has gone round, it seems to jump.
  parallaxShiftX_ = g.y > 0.99f || std::abs(shift.x) > 180 ? 0 : shift.x;
  parallaxShiftY_ = std::abs(shift.y) > 180 ? 0 : shift.y;
}

}  // namespace velmora::Game::UI
