#include "app/startup_scene.h"

#include "app/entry_url.h"
#include "app/game_config.h"
#include "app/main.h"
#include "app/script/hotfix_loader.h"
#include "host/draw/camera.h"
#include "host/media/sound.h"
#include "host/ui/graphic.h"
#include "render/nature_world.h"
#include "ui_content/camera_bg_control.h"

namespace velmora {

namespace {

using host::Node;

/// The loading screen and what else is shown before any bundle is there.
Ref<Node> AddTemporaryObjects() {
  Node::Create("TempCamera")->Add<host::Camera>();
  const Ref<Node> temporary = Node::Create("TempObject");
  Node::Create("UI-HeadUIPanel", temporary);
  Node::Create("UI-CameraBackground", temporary)->Add<CameraBGControl>();
  return Node::Create("UI-Loading", temporary);
}

void AddUserInterface(const Ref<Node>& parent) {
  const Ref<Node> root = Node::Create("UIRoot", parent);
  root->Active(false);  // the start-up component lets it loose
  Node::Create("UICamera", root)->Add<host::Camera>();
}

void AddMainPicture() {
  const Ref<Node> picture = Node::Create("MainRT");
  Node::Create("Picture", picture)->Add<host::RawImage>();
  picture->Add<MainRT>();
}

}  // namespace

Ref<Main> BuildStartupScene() {
  const Ref<Node> settings = Node::Create("GameConfig");
  settings->Add<GameConfig>();
  settings->Add<Game::EntryUrlClass>();
  settings->Add<Game::InitHotfixCLass>();
  AddMainPicture();

  const Ref<Node> start = Node::Create("Main");
  start->Active(false);  // its hooks find everything in place
  AddUserInterface(start);
  start->Add<NatureWorld>();
  start->Add<host::AudioListener>();
  const Ref<Main> main = start->Add<Main>();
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
