#include "engine/root/root_core.h"

#include "engine/assets/project_resource.h"
#include "engine/audio/audio_mgr.h"
#include "engine/root/engine_log.h"
#include "engine/root/json_util.h"
#include "host/app/log.h"
#include "host/tree/node.h"

namespace velmora {

RootCore::RootCore() = default;
RootCore::~RootCore() = default;

void RootCore::Start(Ref<host::Node> context, Delegate<void()> onReady, bool editor) {
  Begin(context->Add<RootCore>(), std::move(onReady), editor);
}

void RootCore::Begin(Ref<RootCore> root, Delegate<void()> onReady, bool editor) {
  JsonUtil::InitJson();
  host::Node& context = root->Self();
  host::Keep(&context);
  if (!context.Get<host::AudioListener>()) context.Add<host::AudioListener>();
  instance_ = root;
  root->isEditor_ = editor;
  root->onEngineReady_ += onReady;
  root->Init();
}

IProjectResource* RootCore::ResMgr() {
  return ResMgrImp();
}
ProjectResource* RootCore::ResMgrImp() {
  return instance_ ? instance_->resMgr_.get() : nullptr;
}
IRealtime* RootCore::RealTime() {
  return instance_ ? &instance_->realTime_ : nullptr;
}
IAudioMgr* RootCore::AudioMgr() {
  return AudioMgrImp();
}
velmora::AudioMgr* RootCore::AudioMgrImp() {
  return instance_ ? instance_->audioMgr_.get() : nullptr;
}
Ref<host::Node> RootCore::Context() {
  return instance_ ? Ref<host::Node>(&instance_->Self()) : nullptr;
}
bool RootCore::IsResEditor() {
  return instance_ && instance_->isEditor_;
}
ILog& RootCore::GetLogger(const std::string& name) {
  return Logger::GetFile(name);
}

void RootCore::Init() {
  FrameNum = 0;
  Logger::Start(false);
  resMgr_ = std::make_unique<ProjectResource>();
  resMgr_->Start();
  audioMgr_ = std::make_unique<velmora::AudioMgr>();
  host::Scenes().Loaded += Bind<&RootCore::OnLevelLoaded>(this);
}

void RootCore::Update() {
  ++FrameNum;
  realTime_.Update();
  resMgr_->Update();
  if (onEngineReady_ && resMgr_->IsReady()) std::exchange(onEngineReady_, {})();
  audioMgr_->Update(realTime_.DeltaTime());
}

void RootCore::Destroy() {
  resMgr_.reset();
  Logger::Shutdown();
}

void RootCore::OnDestory() {
  host::Scenes().Loaded -= Bind<&RootCore::OnLevelLoaded>(this);
  Destroy();
  instance_ = nullptr;
}

// --- From level to level. Its markers are errors, so that they reach the day log.

host::LevelLoad RootCore::BeginLoadSceneAsync(const std::string& name) {
  host::LogError("scenelog 05 LoadSceneAsync :{0}", name);
  nextLevel_ = host::Scenes().Load(name, host::LoadMode::Single);
  ResourceMgr::Instance().IsLoadingAddtiveScene = static_cast<bool>(nextLevel_);
  if (nextLevel_) {
    Run(LoadSceneAsync(nextLevel_, name));
  } else {
    host::LogError("scenelog exception asyncLoad is null,check");
  }
  return nextLevel_;
}

Routine RootCore::LoadSceneAsync(host::LevelLoad load, std::string name) {
  if (load.Done()) host::LogError("scenelog exception asyncLoad.isDone !!!");
  load.MayStart(false);
  while (load.Waiting() && load.Progress() < 0.9f) co_await NextFrame{};
  if (load.Waiting()) {
    host::LogError("scenelog 06 LoadSceneAsync done :{0}", name);
    co_await Seconds{0.05f};
    load.MayStart(true);
    host::LogError("scenelog 07 ActiveScene");
    host::LogError("scenelog Unload:{0}", host::Scenes().Active()->Name());
  }
  while (load.Waiting()) co_await NextFrame{};
  if (!load.Done() && !nextLevel_.Waiting()) ResourceMgr::Instance().IsLoadingAddtiveScene = false;
}

void RootCore::OnLevelLoaded(Ref<host::Level> level, host::LoadMode mode) {
  if (mode == host::LoadMode::Additive) return;  // it came on top of the present one
  if (level == nextLevel_.Made()) {
    host::LogError("scenelog  08 OnLevelLoaded:{0}", level->Name());
    Run(ActiveLoadedScene(nextLevel_));
    return;
  }
  ResourceMgr::Instance().IsLoadingAddtiveScene = nextLevel_.Waiting();
  OnSceneLoaded();
}

Routine RootCore::ActiveLoadedScene(host::LevelLoad load) {
  co_await EndOfFrame{};
  ResourceMgr::Instance().IsLoadingAddtiveScene = nextLevel_.Waiting();
  if (!load.Made() || load.Cancelled()) co_return;  // it has been unloaded again, or another one is wanted
  host::LogError("scenelog  09 Finish!! ActiveLoadedScene:{0}", load.Made()->Name());
  OnSceneLoaded();
}

}  // namespace velmora
