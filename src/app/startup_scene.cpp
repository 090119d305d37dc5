#include "app/startup_scene.h"

#include "app/common/game_config.h"
#include "app/entry_url.h"
#include "app/main.h"
#include "app/script/hotfix_loader.h"
#include "host/assets/build.h"
#include "host/draw/camera.h"
#include "host/media/sound.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "platform/zorvik_sdk_agent.h"
#include "render/nature_world.h"
#include "ui_content/ui_canvas_helper.h"

namespace velmora {

namespace {

using host::Node;

constexpr const char* loadingScreen = R"({"name": "UI-Loading",
  "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}],
  "children": [
    {"name": "BG", "components": [
      {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]}, {"$type": "Image"}]},
    {"name": "btnimage", "components": [
      {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]},
      {"$type": "RawImage"}, {"$type": "Game.UI.LazyResLoader", "RawImage": {"$node": "btnimage"}}]},
    {"name": "loadingPb", "components": [
      {"$type": "UIRect", "AnchorMin": [0.1, 0.1], "AnchorMax": [0.9, 0.12], "SizeDelta": [0, 0]},
      {"$type": "Slider"}]},
    {"name": "Content", "components": [
      {"$type": "UIRect", "AnchorMin": [0.1, 0.13], "AnchorMax": [0.9, 0.18], "SizeDelta": [0, 0]}, {"$type": "Text"}]},
    {"name": "DownContent", "components": [
      {"$type": "UIRect", "AnchorMin": [0.1, 0.13], "AnchorMax": [0.9, 0.18], "SizeDelta": [0, 0]}, {"$type": "Text"}]},
    {"name": "Percent", "components": [
      {"$type": "UIRect", "AnchorMin": [0.9, 0.09], "AnchorMax": [1, 0.13], "SizeDelta": [0, 0]}, {"$type": "Text"}]},
    {"name": "HintBox", "components": [
      {"$type": "UIRect", "AnchorMin": [0.1, 0.03], "AnchorMax": [0.9, 0.08], "SizeDelta": [0, 0]}], "children": [
      {"name": "Mask", "components": [
        {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]}], "children": [
        {"name": "titleImg", "components": [
          {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [0.1, 1], "SizeDelta": [0, 0]}, {"$type": "Image"}]},
        {"name": "Hint0", "components": [
          {"$type": "UIRect", "AnchorMin": [0.1, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]}, {"$type": "Text"}]}]}]},
    {"name": "QRCodeBox", "active": false, "components": [
      {"$type": "UIRect", "AnchorMin": [1, 1], "AnchorMax": [1, 1], "SizeDelta": [240, 240], "At": [-160, -160]}],
      "children": [{"name": "QRCode", "components": [
        {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]},
        {"$type": "RawImage"}, {"$type": "Game.UI.LazyResLoader", "RawImage": {"$node": "QRCodeBox/QRCode"}}]}]},
    {"name": "NetErrorAlert", "active": false, "children": [
      {"name": "Text", "components": [{"$type": "UIRect", "SizeDelta": [600, 120], "At": [0, 40]}, {"$type": "Text"}]},
      {"name": "BtnRetry", "components": [{"$type": "UIRect", "SizeDelta": [200, 80], "At": [-150, -100]},
        {"$type": "Image"}, {"$type": "Button"}]},
      {"name": "BtnCancel", "components": [{"$type": "UIRect", "SizeDelta": [200, 80], "At": [150, -100]},
        {"$type": "Image"}, {"$type": "Button"}]}]},
    {"name": "Alert2", "active": false, "children": [
      {"name": "Text", "components": [{"$type": "UIRect", "SizeDelta": [600, 120], "At": [0, 40]}, {"$type": "Text"}]},
      {"name": "Button-QueRen", "components": [{"$type": "UIRect", "SizeDelta": [200, 80], "At": [0, -100]},
        {"$type": "Image"}, {"$type": "Button"}]}]},
    {"name": "Alert3", "active": false, "children": [
      {"name": "Text", "components": [{"$type": "UIRect", "SizeDelta": [600, 120], "At": [0, 40]}, {"$type": "Text"}]},
      {"name": "Button-QueRen", "components": [{"$type": "UIRect", "SizeDelta": [200, 80], "At": [-150, -100]},
        {"$type": "Image"}, {"$type": "Button"}]},
      {"name": "Button-QuXiao", "components": [{"$type": "UIRect", "SizeDelta": [200, 80], "At": [150, -100]},
        {"$type": "Image"}, {"$type": "Button"}]}]}]})";

constexpr const char* sceneStill = R"({"name": "UI-CameraBackground",
  "components": [{"$type": "Canvas", "Order": -1000}, {"$type": "CameraBGControl"}],
  "children": [{"name": "BG", "scale": [0, 0, 0], "components": [
    {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]}, {"$type": "RawImage"}]}]})";

// Below all screens.
constexpr const char* headPanel = R"({"name": "UI-HeadUIPanel",
  "components": [{"$type": "UIRect"}, {"$type": "Canvas", "Order": -100}, {"$type": "CanvasScaler", "match": 1}],
  "children": [
    {"name": "PanelNode", "components": [
      {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]}], "children": [
      {"name": "Template", "components": [
        {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0]},
        {"$type": "Canvas"}, {"$type": "Raycaster"}]}]},
    {"name": "PoolContainer", "components": [{"$type": "UIRect"}], "children": [
      {"name": "Template", "components": [{"$type": "UIRect"}]}]}]})";

/// The loading screen and what else is shown before any bundle is there.
Ref<Node> AddTemporaryObjects() {
  Node::Create("TempCamera")->Add<host::Camera>();
  const Ref<Node> temporary = Node::Create("TempObject");
  BuildHeadUIPanel(temporary);
  host::Build(sceneStill, temporary);
  return BuildLoadingScreen(temporary);
}

void AddUserInterface(const Ref<Node>& parent) {
  const Ref<Node> root = Node::Create("UIRoot", parent);
  root->Active(false);  // the start-up component lets it loose
  const Ref<UICanvasHelper> helper = root->Add<UICanvasHelper>();
  helper->UICanvasScaler = root->Add<host::CanvasScaler>();
  helper->UICamera = Node::Create("UICamera", root)->Add<host::Camera>();
}

Ref<MainRT> AddMainPicture() {
  const Ref<Node> picture = Node::Create("MainRT");
  Node::Create("Picture", picture)->Add<host::RawImage>();
  return picture->Add<MainRT>();
}

}  // namespace

Ref<Node> BuildLoadingScreen(const Ref<Node>& parent) {
  return host::Build(loadingScreen, parent);
}

Ref<Node> BuildHeadUIPanel(const Ref<Node>& parent) {
  return host::Build(headPanel, parent);
}

Ref<Main> BuildStartupScene() {
  const Ref<Node> settings = Node::Create("GameConfig");
  settings->Add<GameConfig>();
  settings->Add<Game::EntryUrlClass>();
  settings->Add<Game::InitHotfixCLass>();
  const Ref<Node> device = Node::Create(ZorvikSdkAgent::nodeName);
  device->Add<ZorvikSdkAgent>();
  host::Keep(device);

  const Ref<Node> start = Node::Create("Main");
  start->Active(false);  // its hooks find everything in place
  AddUserInterface(start);
  start->Add<NatureWorld>();
  start->Add<host::AudioListener>();
  const Ref<Main> main = start->Add<Main>();
  main->SetScreenAtStart = true;
  main->_mainRT = AddMainPicture();
  main->LoadingObj = AddTemporaryObjects();
  main->AudioListener = start;
  main->BGMGroup = host::MixerGroup::Create("BGM");
  main->SkillFXGroup = host::MixerGroup::Create("SkillFX");
  main->VoiceGroup = host::MixerGroup::Create("Voice");
  main->AmbientGroup = host::MixerGroup::Create("Ambient");
  start->Active(true);
  return main;
}

}  // namespace velmora
