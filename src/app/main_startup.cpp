#include <algorithm>

#include "app/common/game_config.h"
#include "app/init_game_config.h"
#include "app/main.h"
#include "app/module_fact.h"
#include "app/script/hotfix_loader.h"
#include "config/sqlite_helper.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/services/timer_mod.h"
#include "core/texts/locale_mod.h"
#include "engine/cache/res_config.h"
#include "engine/levels/bundle_mod.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/loading_data.h"
#include "host/app/app.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/input/gestures.h"
#include "host/media/sound.h"
#include "host/script/domain.h"
#include "host/ui/graphic.h"
#include "platform/platform_sdk.h"
#include "render/nature_world.h"
#include "scene/root.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/frames/ui_tools.h"
#include "ui_content/camera_bg_control.h"
#include "ui_content/graphics/image_font.h"
#include "ui_content/loading_ui_logic.h"

namespace velmora {

using namespace Game;

namespace {

namespace Loading = Functions::Loading;
namespace BundleDownload = Functions::BundleDownload;
using Settings = EngineDelegateCore;

/// An object that carries an image font is used as loaded, not copied.
bool IsUsedAsLoaded(Ref<host::Node> asset) {
  return asset && asset->Get<ImageFont>();
}

template <class Slot, class... A>
auto Forward(Slot& slot) {
  return [&slot](auto... a) { slot.SafeInvoke(a...); };
}

}  // namespace

Main::Main() = default;
Main::~Main() = default;

void MainRT::Created() {
  host::Keep(&Self());
  if (!_rawImg) _rawImg = Self().GetBelow<host::RawImage>();
  Instance = this;
}

void Main::VettoSetScreen() {
  host::ScreenState& screen = host::Screen();
  const host::DeviceState& device = host::Device();
  screen.autoTurn = true;
  for (const host::Turned way :
       {host::Turned::Portrait, host::Turned::UpsideDown, host::Turned::LandscapeLeft, host::Turned::LandscapeRight}) {
    screen.allowed[static_cast<int>(way)] = way == host::Turned::LandscapeLeft || way == host::Turned::LandscapeRight;
  }
  screen.neverSleeps = true;
  const auto width = static_cast<float>(screen.Width()), height = static_cast<float>(screen.Height());
  realScreenWidth_ = renderScreenWidth_ = width;
  realScreenHeight_ = renderScreenHeight_ = height;
  if (!device.Phone() || !SetScreenAtStart) return;

  const bool weak = device.system == host::System::Android &&
                    (device.shaderLevel < 40 || device.graphics.find("ES 2") != std::string::npos);
  const bool small = device.memory <= 3500 || weak;
  const float fit = std::min((small ? 1280 : 1920) / width, (small ? 800 : 1080) / height);
  if (fit >= 1) return;
  realScreenWidth_ = renderScreenWidth_ = width * fit;
  realScreenHeight_ = renderScreenHeight_ = height * fit;
  screen.Resolution(static_cast<int>(realScreenWidth_), static_cast<int>(realScreenHeight_), true);
}

void Main::Start() {
  if (CloseLog) host::Log().On(false);
  ::operator delete(::operator new(12'582'912));  // from now on the heap keeps so much, and needn't grow again
  Inst = this;
  natureWorld = Self().Get<NatureWorld>();
  Enabled(false);
  D::InitLogCallback();

  const Ref<host::Node> uiRoot = Self().Child(0);
  if (uiRoot) {
    uiRoot->Active(true);
    uiRoot->Parent({});
  }
  UI::FrameMgr::ResetUIRootForScreen(uiRoot);
  host::App::Current().Rate(30);
  D::error("------------------------------------帧率 175 = " + std::to_string(host::App::Current().Rate()));
  UITools::GetRawResByKey = Bind<&GameConfig::GetExtraResName>();

  loadingLogic = std::make_shared<LoadingUILogic>();
  loadingLogic->Init(LoadingObj);
  Run(InitGameConfig::startInit());
  Enabled(true);
  if (const Ref<host::Node> temporary = host::FindNode("TempObject/UI-CameraBackground")) {
    cameraBG = temporary->Get<CameraBGControl>();
  }
  Functions::Common::ExitBatterySaveMode += Bind<&Main::VettoSetActive>(this);
}

void Main::VettoinitEngine() {
  if (natureWorld) natureWorld->Init(300);
  VettoshowLoading(GameConfig::GetStr("717046"), 0.02f);
  host::Device().boneWeights = 4;
  FillEngineSettings();
  bundleMod = std::make_shared<BundleMod>();
  bundleMod->Start();
  D::bilog(200);
  PlatformSDK::Instance().TWReportEvent("startDownload");
  Root::Start(&Self(), Bind<&Main::VettoOnEngineReady>(this), false);
  host::Destroy(Self().Get<host::AudioListener>());  // the scripts place their own
  Events::Common::NextFrameExecute += Bind<&Main::VettoinitLoading>(this);
}

void Main::FillEngineSettings() {
  Settings::NeedCompress = !host::ListFiles(host::Places().packaged + "/compress", "*.zip", true).empty();
  Settings::DefaultMoveSpeed = 5;
  Settings::DefaultEffectSpatialBlend = 1;
  Settings::DefaultBGMMixerGroup = BGMGroup;
  Settings::DefaultEffectMixerGroup = SkillFXGroup;
  Settings::Default3DAudioMinDistance = 3;
  Settings::Default3DAudioMaxDistance = 12;

  Settings::PrefabUnInstantiateRule += Bind<&IsUsedAsLoaded>();
  Settings::StartOrEndDownload += Forward(BundleDownload::SetStartDownload);
  Settings::FinishLoadingData += [](LoadingData& data) { BundleDownload::FinishDownloadBundle.SafeInvoke(&data); };
  Settings::SetMaxBundleLevelFromServer += Forward(BundleDownload::SetMaxBundleLevelFromServer);
  Settings::SetLocalBundleLevelFormResourceMgr += Forward(BundleDownload::SetLocalBundleLevel);
  Settings::OnUpdateResource += Bind<&Main::VettoOnUpdateRes>(this);
  Settings::OnUpdateDepress += Bind<&Main::VettoonUpdateDepress>(this);
  Settings::ShowCDNAlert += Forward(Loading::ShowCDNAlert);
  Settings::ShowCDNConfirm += Bind<&Main::VettoShowCDNConfirm>(this);
  Settings::OnNativeCopyFileStart += Bind<&Main::VettoOnNativeCopyFileStart>(this);
}

void Main::VettoinitLoading() {
  // Frames of these names use the objects that the start-up scene brought.
  const Ref<host::Node> temporary = host::FindNode("TempObject");
  for (const char* name : {"UI-Loading", "UI-HeadUIPanel"}) {
    const Ref<host::Node> present = temporary ? temporary->Find(name) : nullptr;
    if (present) RootCore::ResMgr()->RegisterAsset(std::string(name) + ".prefab", present);
  }
  host::Keep(temporary);

  LoadingCfg cfg;
  const std::string hints = GameConfig::GetStr("LOADING_HINT");
  for (size_t start = 0; start <= hints.size();) {
    const size_t end = std::min(hints.find('|', start), hints.size());
    cfg.hints.push_back(hints.substr(start, end - start));
    start = end + 1;
  }
  cfg.content = GameConfig::GetStr("717048");
  if (loadingLogic) loadingLogic->Show(cfg);
  host::LogError("loadingLogic.Show(cfg)");
  Events::Common::NextFrameExecute += [] { host::Destroy(host::FindNode("TempCamera")); };
  UI::FrameMgr::UINeedsGC.insert({"UI-BagPage.prefab", "UI-Skill.prefab"});
  TimerMod::SetTimeout([] { PlatformSDK::Instance().Init(); }, 1);
}

void Main::VettoOnEngineReady() {
  Settings::ExtraUpdateResList.clear();
  PlatformSDK::Instance().TWReportEvent("endDownload");
  VettoshowLoading(GameConfig::GetStr("717048"), 0.08f);
  InitHotfixCLass::Instance->VettoInitDynamicDLL();
}

void Main::VettoOnFinishLoadDynamicDLL() {
  ResConfig::GotAssetAction = Bind<&Main::VettoGetAsset>();
  TuneResourceCache();
  host::Device().diskCache = 134'217'728;
  moduleMgr_ = &Utils::ModuleMgr::Inst();
  UI::UILogicFact::VettoInitialize();
  StartScripts();
  ModuleFact::VettoCreateModules();
  PlatformSDK::Instance().GetDeviceInfo();
  RootCore::ResMgr()->SetLowAsyncLoadPriority(false);
  Root::QualityMgr().SetProj(ELodProj::Zorvik);
  if (!GameConfig::IsCurVersionInExamine) return VettogotoPreload();

  if (loadingLogic) loadingLogic->ClearDelegate();
  RootCore::ResMgr()->PreloadBundle(GameConfig::GAME_CONF_BUNDLE_NAME, Bind<&Main::VettoOnLoadConfigBundle>(this));
}

void Main::TuneResourceCache() {
  const struct {
    int memory;  // MB, at least
    int cache;   // bytes
    float regular, scene;
  } steps[] = {{2500, 73'400'320, 0.75f, 0.75f}, {1500, 57'671'680, 0.7f, 0.7f}, {0, 47'185'920, 0.6f, 0}};
  const auto& step =
      *std::find_if(std::begin(steps), std::end(steps), [](auto& s) { return host::Device().memory >= s.memory; });
  IProjectResource& service = *RootCore::ResMgr();
  service.UseAssetBundleLoadFromFile(true);
  service.SetPreferedCacheSize(step.cache);
  service.RegularGCFactor(step.regular);
  service.SceneGCFactor(step.scene);
  service.ScenePoolCount(0);
  service.MaximalInstantiationPerFrame(2);
}

void Main::StartScripts() {
  try {
    VettoInitScriptRuntime(*appdomain);
    UI::UILogicFact::VettoInitializeScriptRuntime(*appdomain);
    moduleMgr_->Disposed = While(this, [this] { appdomain->Call("Game.ZorvikGame", "DisposeModule"); });
    const Value manager[] = {Value(static_cast<Tracked*>(moduleMgr_))};
    appdomain->Call("Game.ZorvikGame", "Initialize", manager);
  } catch (const std::exception& error) {
    D::error(error.what());  // the client goes on without what is missing
  }
}

void Main::VettoOnLoadConfigBundle(const std::string&, Ref<host::Bundle>) {
  SQLiteLoad::LoadSQLite();
  moduleMgr_->Start();
  VettogotoPreload();
}

void Main::VettoOnLoadConfig(const std::string&, const std::string& text) {
  GameConfig::ParseConfig(text);
}

void Main::VettoGetAsset(std::string name, AssetCallback callback, int priority) {
  RootCore::ResMgr()->GetAsset(name, std::move(callback), static_cast<LoadPriority>(priority));
}

void Main::VettoshowLoading(const std::string& text, float progress) {
  if (loadingLogic) loadingLogic->Show(progress, text);
}

void Main::ClearLoading() {
  const std::shared_ptr<LoadingUILogic> screen = std::exchange(loadingLogic, nullptr);
  if (!screen) return;
  if (screen->RootObj()) screen->RootObj()->Active(false);
  screen->Dispose();
  host::App::FreeAfterFrame(screen);  // its own call may have led here
}

void Main::VettoNotifyILChangeState(States state) {
  const Value argument[] = {Value::From(state)};
  appdomain->Call("Game.ZorvikGame", "EnterState", argument);
}

void Main::VettoModuleStart() {
  if (appdomain) appdomain->Call("Game.ZorvikGame", "ModuleStart");
}

void Main::CurrentRTRatio(float value) {
  currentRTRatio_ = value;
  host::Gestures::ratio = value;  // touches follow the scale of the picture
}

void Main::onQuit() {
  SQLiteHelper::Instance().CloseSql();
  host::App::Current().Quit();
}

void Main::VettoOnUpdateRes(const std::vector<std::string>& bundles) {
  IProjectResource& service = *RootCore::ResMgr();
  const std::shared_ptr<BundleDlInfo> info = BundleDownload::GetCurBundleDlInfo.SafeInvoke();
  if (info && info->InBackGround) return service.SetDownProgress(bundles, {});
  const std::string text = GameConfig::GetStr("717047") + LocaleMod::BytesChange(service.GetLoadingData().TotalSize);
  if (info) return Loading::ShowNoDelay.SafeInvoke(info->LoadingText, text, bundles);
  Loading::SetDownProgressAndContent.SafeInvoke(0, text);
  service.SetDownProgress(bundles, Loading::SetDownProgress.Act());
}

void Main::VettoShowCDNConfirm(int num, int size, Delegate<void(const Value&)> action, const Value& data) {
  const Delegate<void(Value)> answer = [action](const Value& value) { action(value); };
  if (data.IsNone()) return Loading::ShowCDNConfirm.SafeInvoke(num, size, answer, data);
  const auto parameters = std::make_shared<ValueList>(
      ValueList{Value(std::to_string(num)), Value(std::to_string(size)), Value::Box(answer), data});
  Functions::UI::ShowUI("UI-CDNUpdateResPanel.prefab", Value(parameters));
}

void Main::VettoOnNativeCopyFileStart() {
  VettoshowLoading(GameConfig::GetStr("780006"), 0.05f);
}

}  // namespace velmora
