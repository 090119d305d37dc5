#include "app/script/hotfix_loader.h"

#include <sstream>

#include "app/main.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "engine/assets/i_project_resource.h"
#include "engine/root/root_core.h"
#include "engine/update/version_check.h"
#include "host/assets/bundle.h"
#include "host/script/domain.h"

namespace velmora::Game {

namespace {

host::Jit JitOf(int useJIT) {
  using host::Jit;
  for (const Jit mode : {Jit::None, Jit::OnDemand, Jit::Immediately, Jit::Never, Jit::ForceInline}) {
    if (static_cast<int>(mode) == useJIT) return mode;
  }
  D::error("There is no JIT mode {0}: the scripts run without", useJIT);
  return Jit::None;
}

/// Without scripts there is no game: the loading screen says so, and the player can only leave. The next start asks the
/// server for its bundle map, which may be better than the saved one.
void TellPlayer() {
  VersionCheck::ForgetVersion();
  Functions::Loading::ShowCDNAlert.SafeInvoke(VersionCheck::filesMissing);
}

}  // namespace

void InitHotfixCLass::VettoInitDynamicDLL() {
  IProjectResource& resources = *RootCore::ResMgr();
  resources.UseAssetBundleLoadFromFile(true);
  // Who asks for an asset waits until its bundle can be had; who asks for the bundle hears that it can't.
  const auto check = [](const std::string&, const Ref<host::Bundle>& bundle) {
    if (!bundle) TellPlayer();
  };
  resources.PreloadBundle("Hotfix.bytes", check, LoadPriority::MostPrior);
  resources.GetAsset("Hotfix.bytes", Bind<&InitHotfixCLass::VettoOnGetDLL>(this), LoadPriority::MostPrior);
}

void InitHotfixCLass::VettoOnGetDLL(const std::string& name, Ref<host::Object> asset) {
  const Ref<host::TextAsset> assembly = asset.As<host::TextAsset>();
  if (!assembly) {
    D::error("The script assembly cannot be loaded: {0}", name);
    return TellPlayer();
  }
  dll = assembly->Bytes();
  RootCore::ResMgr()->ReleaseAsset(name, asset);
  VettoFinishLoadDynamicDLL();
}

void InitHotfixCLass::VettoFinishLoadDynamicDLL() {
  Main& main = *Main::Inst;
  auto domain = std::make_unique<host::Domain>(JitOf(main.useJIT));
  std::istringstream assembly(std::string(AsText(std::exchange(dll, {}))));
  try {
    domain->Load(assembly);
  } catch (...) {
    TellPlayer();
    throw;
  }
  for (const Type* type : Types::All()) {
    if (type->script && !domain->Named(type->name)) D::warn("Hotfix.bytes doesn't name {0}", type->name);
  }
  main.appdomain = std::move(domain);
  main.VettoOnFinishLoadDynamicDLL();
}

}  // namespace velmora::Game
