#include "ui/frames/frame.h"

#include "core/hub.h"
#include "engine/root/engine_log.h"
#include "engine/root/root_core.h"
#include "host/app/app.h"
#include "host/app/log.h"
#include "host/media/sound.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "render/layer_def.h"
#include "scene/entity/game_object_util.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/lazy_load_image.h"
#include "ui/frames/lazy_load_reference.h"
#include "ui/frames/lazy_res_loader.h"
#include "ui/frames/ui_logic_base.h"

// What a frame calls may close or destroy it: frame and logic last until the end of the program's frame, and whoever
// calls looks again. A mistake in the logic keeps no screen from opening or closing.
namespace velmora::Game::UI {

namespace {

using host::Safely;

constexpr Vec2 aside{-20000, -20000};
constexpr float gateInterval = 0.03f;

void Hang(const Ref<host::Node>& object, Ref<host::Node> parent, Vec3 angles, float scale) {
  if (!object) return;
  object->Parent(std::move(parent), false);
  object->LocalPosition(Vec3());
  object->LocalAngles(angles);
  object->Scale(Vec3(scale));
}

}  // namespace

void Frame::Load() {
  if (ResStatus != velmora::ResStatus::NONE) return;
  ResStatus = velmora::ResStatus::WAIT;
  Request();
}

void Frame::Request() {
  IProjectResource* resources = RootCore::ResMgr();
  if (!resources) return;
  const AssetCallback answer = [self = weak_from_this()](const std::string& name, const Ref<host::Object>& asset) {
    const std::shared_ptr<Frame> frame = self.lock();
    if (frame && frame->ResStatus == velmora::ResStatus::WAIT) return frame->OnLoad(asset.As<host::Node>());
    if (IProjectResource* present = RootCore::ResMgr()) present->ReleaseAsset(name, asset);
  };
  // Nobody knows the layout: it may be known later, so nothing is kept of this attempt.
  const Delegate<void()> unknown = While(this, [this] { FrameMgr::Instance()->HideFrame(ResName, {}, true, true, 0); });
  resources->GetAsset(ResName, answer, LoadPriority::HighPrior, unknown);
}

void Frame::OnLoad(Ref<host::Node> obj) {
  if (!obj) {
    Logger::GetFile(LogFile::Gui)
        .LogWarning("Donot have the ResName set in GUIConfig called " + ResName + " " +
                    RootCore::ResMgr()->GetBundleName(ResName));
    obj = host::Node::Create(ResName);
    host::Keep(obj);
  }
  ResStatus = velmora::ResStatus::OK;
  GameObject(std::move(obj));
  OnLoadRes();
}

void Frame::OnLoadRes() {
  EnableAudioListener(false);
  if (const Ref<host::Canvas> panel = UIPanel()) panel->Camera(FrameMgr::UICamera());
  GameObjectUtil::SetLayer(mGameObject, LayerDef::UI);
  const size_t ending = ResName.rfind(".prefab");
  mGameObject->Name(ResName.substr(0, ending));
  uiTweens_.Collect(mGameObject);
  uiTweens_.Stop();
  OnLoadFrame();
  Safely(Events::UI::OnUIResLoad, LogicHandler);
  if (IsOpen()) checkMainRes();
}

// The gate.

void Frame::checkMainRes() {
  if (!findMainRes()) return PlayOpening();
  EnableUIPanel(false);
  polling_.Repeat(Bind<&Frame::loop_CheckMainRes>(this), gateInterval, true);
}

bool Frame::findMainRes() {
  if (!std::exchange(knowsLazyParts_, true)) {
    lazyReference_ = mGameObject->Get<LazyLoadReference>();
    for (const Ref<host::Node>& object : lazyReference_ ? lazyReference_->Refs : std::vector<Ref<host::Node>>()) {
      if (!object || !object->ActiveInTree()) continue;
      if (const auto image = object->Get<LazyLoadImage>()) lazyImages_.push_back(image);
      if (const auto loader = object->Get<LazyResLoader>()) lazyLoaders_.push_back(loader);
    }
  }
  const auto isMissing = [](const auto& lazy) { return lazy && !lazy->IsResOk(); };
  return (lazyReference_ && !lazyReference_->EffectLoadOver) ||
         std::any_of(lazyImages_.begin(), lazyImages_.end(), isMissing) ||
         std::any_of(lazyLoaders_.begin(), lazyLoaders_.end(), isMissing);
}

void Frame::loop_CheckMainRes() {
  if (findMainRes()) return;
  polling_.Cancel();
  EnableUIPanel(true);
  PlayOpening();
}

void Frame::PlayOpening() {
  const std::shared_ptr<UILogicBase> logic = LogicHandler;
  const float seconds = uiTweens_.PlayShow();
  if (!logic) return;
  if (logic->OnShowTweenFinished) shown_.Set(logic->OnShowTweenFinished, seconds, false);
  if (IsOpen()) Safely([&] { logic->OnFrameOpen(); });
}

// Showing and hiding.

void Frame::CancelClose() {
  closing_.Cancel();
  IsClosing = false;
}

void Frame::LoadShow(const Value& param) {
  CancelClose();
  Visible(true);
  const std::shared_ptr<UILogicBase> logic = LogicHandler;
  if (logic) Safely([&] { logic->OnShow(param); });
}

void Frame::Show(const Value& param) {
  const std::shared_ptr<UILogicBase> logic = LogicHandler;
  const bool wasVisible = LocalVisible();
  const bool wasOpen = wasVisible && !IsClosing && !polling_.IsSet();
  CancelClose();
  polling_.Cancel();  // who asks for it again sees it, whatever images are still missing
  EnableUIPanel(true);
  Visible(true);
  const float seconds = wasOpen ? 0 : uiTweens_.PlayShow();
  if (logic) Safely([&] { wasVisible ? logic->OnShowRefresh(param) : logic->OnShow(param); });
  if (!logic || !IsOpen()) return;
  Safely([&] { logic->OnFrameOpen(); });
  if (!wasOpen && IsOpen() && logic->OnShowTweenFinished) shown_.Set(logic->OnShowTweenFinished, seconds, false);
}

float Frame::Hide(const Value& returnValue) {
  const std::shared_ptr<UILogicBase> logic = LogicHandler;
  IsClosing = true;
  HideReturnValue = returnValue;
  shown_.Cancel();
  polling_.Cancel();
  if (logic) Safely([&] { logic->OnHide(); });
  if (!IsClosing) return 0;  // the logic has shown it again
  const float seconds = uiTweens_.PlayHide();
  closing_.Set(Bind<&Frame::setClose>(this), seconds, false);
  return seconds;
}

void Frame::setClose() {
  IsClosing = false;
  Visible(false);
  if (mGameObject) mGameObject->Scale(Vec3(1));
  Safely(Events::UI::OnFrameClose, ResName);
  std::exchange(OnClosed, {})(*this);
}

void Frame::OnDestroy() {
  ResStatus = velmora::ResStatus::DESTROYED;
  for (Alarm* alarm : {&closing_, &shown_, &polling_, &waitForDestory}) alarm->Cancel();
  if (const std::shared_ptr<UILogicBase> logic = std::exchange(LogicHandler, nullptr)) {
    Safely([&] { logic->Dispose(); });
    logic->EndLife();
    host::App::FreeAfterFrame(logic);  // its own call may have led here
  }
  Window::OnDestroy();
  EndLife();
  host::App::FreeAfterFrame(weak_from_this().lock());
}

// The object.

Ref<host::Canvas> Frame::UIPanel() {
  if (!canvas_ && mGameObject) canvas_ = mGameObject->Get<host::Canvas>();
  return canvas_;
}

void Frame::EnableUIPanel(bool value) {
  const Ref<host::Canvas> panel = UIPanel();
  const Ref<host::UIRect> rect = mGameObject ? mGameObject->Get<host::UIRect>() : nullptr;
  if (!panel || !rect || value != oldPos_.has_value()) return;
  if (value) {
    rect->At(*std::exchange(oldPos_, std::nullopt));
    panel->Mode(host::CanvasMode::Camera);
  } else {
    panel->Mode(host::CanvasMode::World);
    oldPos_ = rect->At();
    rect->At(aside);
  }
}

void Frame::setParentDoNothing(Ref<host::Node> ts) {
  Hang(mGameObject, std::move(ts), Vec3(), 1);
}

void Frame::setParent(Ref<host::Node> ts) {
  Hang(mGameObject, std::move(ts), {90, 90, 0}, 0.03f);
}

void Frame::EnableAudioListener(bool bEnable) {
  if (const auto listener = mGameObject ? mGameObject->GetBelow<host::AudioListener>(false) : nullptr) {
    listener->Enabled(bEnable);
  }
}

void Frame::DisableUICamera() {
  const Ref<host::Node> camera = GetCtrl("Camera");
  for (const Ref<host::Component>& part :
       camera ? camera->GetAll<host::Component>() : std::vector<Ref<host::Component>>()) {
    part->Enabled(false);
  }
}

std::optional<std::string> Frame::OpenByFrame() const {
  return FrameMgr::Instance()->FrameOpenByParam()[ResName];
}

void Frame::OpenByFrame(std::optional<std::string> opener) {
  FrameMgr::Instance()->FrameOpenByParam()[ResName] = std::move(opener);
}

std::shared_ptr<ValueList> Frame::OpenByParams() const {
  return FrameMgr::Instance()->FrameOpenByParams()[ResName];
}

void Frame::OpenByParams(std::shared_ptr<ValueList> params) {
  FrameMgr::Instance()->FrameOpenByParams()[ResName] = std::move(params);
}

}  // namespace velmora::Game::UI
