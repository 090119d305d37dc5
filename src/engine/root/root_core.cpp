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
  _mSystem = root;
  root->_mbEditor = editor;
  root->_onEngineReady += onReady;
  root->Init();
}

IProjectResource* RootCore::ResMgr() {
  return ResMgrImp();
}
ProjectResource* RootCore::ResMgrImp() {
  return _mSystem ? _mSystem->_mResMgr.get() : nullptr;
}
IRealtime* RootCore::RealTime() {
  return _mSystem ? &_mSystem->_realTime : nullptr;
}
IAudioMgr* RootCore::AudioMgr() {
  return AudioMgrImp();
}
velmora::AudioMgr* RootCore::AudioMgrImp() {
  return _mSystem ? _mSystem->_audioMgr.get() : nullptr;
}
Ref<host::Node> RootCore::Context() {
  return _mSystem ? Ref<host::Node>(&_mSystem->Self()) : nullptr;
}
bool RootCore::IsResEditor() {
  return _mSystem && _mSystem->_mbEditor;
}
ILog& RootCore::GetLogger(const std::string& name) {
  return Logger::GetFile(name);
}

void RootCore::Init() {
  FrameNum = 0;
  Logger::Start(false);
  _mResMgr = std::make_unique<ProjectResource>();
  _mResMgr->Start();
  _audioMgr = std::make_unique<velmora::AudioMgr>();
  host::Scenes().Loaded += Bind<&RootCore::OnLevelLoaded>(this);
}

void RootCore::Update() {
  ++FrameNum;
  _realTime.Update();
  _mResMgr->Update();
  if (_onEngineReady && _mResMgr->IsReady()) std::exchange(_onEngineReady, {})();
  _audioMgr->Update(_realTime.DeltaTime());
}

void RootCore::Destroy() {
  _mResMgr.reset();
  Logger::Shutdown();
}

void RootCore::OnDestory() {
  host::Scenes().Loaded -= Bind<&RootCore::OnLevelLoaded>(this);
  Destroy();
  _mSystem = nullptr;
}

// --- From level to level. Its markers are errors, so that they reach the day log.

host::LevelLoad RootCore::BeginLoadSceneAsync(const std::string& name) {
  host::LogError("scenelog 05 LoadSceneAsync :{0}", name);
  _nextLevel = host::Scenes().Load(name, host::LoadMode::Single);
  ResourceMgr::Instance().IsLoadingAddtiveScene = static_cast<bool>(_nextLevel);
  if (_nextLevel) {
    Run(LoadSceneAsync(_nextLevel, name));
  } else {
    host::LogError("scenelog exception asyncLoad is null,check");
  }
  return _nextLevel;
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
  if (!load.Done() && !_nextLevel.Waiting()) ResourceMgr::Instance().IsLoadingAddtiveScene = false;
}

void RootCore::OnLevelLoaded(Ref<host::Level> level, host::LoadMode mode) {
  if (mode == host::LoadMode::Additive) return;  // it came on top of the present one
  if (level == _nextLevel.Made()) {
    host::LogError("scenelog  08 OnLevelLoaded:{0}", level->Name());
    Run(ActiveLoadedScene(_nextLevel));
    return;
  }
  ResourceMgr::Instance().IsLoadingAddtiveScene = _nextLevel.Waiting();
  OnSceneLoaded();
}

Routine RootCore::ActiveLoadedScene(host::LevelLoad load) {
  co_await EndOfFrame{};
  ResourceMgr::Instance().IsLoadingAddtiveScene = _nextLevel.Waiting();
  if (!load.Made() || load.Cancelled()) co_return;  // it has been unloaded again, or another one is wanted
  host::LogError("scenelog  09 Finish!! ActiveLoadedScene:{0}", load.Made()->Name());
  OnSceneLoaded();
}

}  // namespace velmora
