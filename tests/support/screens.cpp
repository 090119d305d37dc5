#include "support/screens.h"

#include "engine/root/root_core.h"
#include "engine/service/resource_mgr.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/camera.h"
#include "ui/frames/frame_mgr.h"

namespace velmora {

Screens::Screens() : root(host::Node::Create("UIRoot")) {
  const Ref<host::Camera> camera = host::Node::Create("UICamera", root)->Add<host::Camera>();
  camera->Flat(true);
  RootCore::Start(host::Node::Create("Root"), {});
  Game::UI::FrameMgr::ResetUIRootForScreen(root);
  Game::UI::FrameMgr::Instance()->Start();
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
