#include "support/screens.h"

#include "app/common/game_state.h"
#include "core/module.h"
#include "core/next_frame_queue.h"
#include "core/services/countdown_mod.h"
#include "core/services/timer_mod.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/root_core.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/camera.h"
#include "ui/frames/frame_mgr.h"

namespace velmora {

namespace {

/// Drives the modules of the interface as the client does, in its order.
class MainLoop : public host::Component {
 public:
  void Update() override {
    nextFrame_.Run();
    modules.Update();
  }
  void LateUpdate() override { modules.LateUpdate(); }

  Utils::ModuleMgr modules;

 private:
  NextFrameQueue nextFrame_;
};

}  // namespace

Screens::Screens() : root(host::Node::Create("UIRoot")) {
  const Ref<host::Camera> camera = host::Node::Create("UICamera", root)->Add<host::Camera>();
  camera->Flat(true);
  const Ref<host::Node> engine = host::Node::Create("Root");
  if (!RootCore::IsRunning()) RootCore::Start(engine, {});
  Game::UI::FrameMgr::ResetUIRootForScreen(root);
  Game::GameState::CurrentState = Game::States::LOGIN;  // countdowns run from here on
  Utils::ModuleMgr& modules = engine->Add<MainLoop>()->modules;
  modules.AddModule(std::make_shared<CountdownMod>(), true);
  modules.AddModule(Game::UI::FrameMgr::Instance(), true, true);
  modules.AddModule(TimerMod::Instance(), true);
  modules.Start();
}

void Screens::AddLayout(const std::string& name, std::string_view tree) {
  host::ContainerWriter file;
  file.Add(host::AssetKind::Template, name, tree);
  RootCore::ResMgr()->RegisterAsset(name, host::Bundle::FromBytes(file.Take())->LoadNow(name));
}

void Screens::Package(const std::string& asset, host::AssetKind kind, const Bytes& content) {
  host::ContainerWriter file;
  file.Add(kind, asset, content);
  host::WriteFile(host::Places().packaged + "/" + asset + ".bundle", file.Take());
  ResourceMgr::Instance().UseAssetBundleLoadFromFile = true;
  ResourceMgr::Instance().RegisterBundleIdx(asset, asset + ".bundle", 1000);
}

}  // namespace velmora
