#include "support/client_test.h"

#include <algorithm>

#include "app/types.h"
#include "core/hub.h"
#include "host/ui/text.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "scripts/types.h"
#include "ui/frames/frame.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game {
namespace {

constexpr const char* screenLock = "UI-ScreenLock.prefab";  // it comes by itself
constexpr const char* notices[] = {"UI-KickPanel.prefab", "UI-Reconnect.prefab"};

bool IsOpen(const char* screen) {
  return UI::FrameMgr::Instance()->IsVisible(screen);
}

}  // namespace

ClientTest::ClientTest() {
  DescribeAll();
  DescribeScripts();
}

bool ClientTest::Reaches(States state) {
  return StepUntil([state] { return GameState::CurrentState == state; });
}

bool ClientTest::IsInTheWorld() {
  if (GameState::CurrentState != States::NORMAL || IsOpen("UI-Login.prefab") || std::ranges::any_of(notices, IsOpen)) {
    return false;
  }
  const GameScene& scene = *Root::SceneImp();
  const int people = scene.EntityContainer().GetEntityCount();
  return scene.Hero && scene.Hero->GameObject() && Functions::UI::GetTotalHeadUICount.SafeInvoke() == people;
}

bool ClientTest::StaysInTheWorld() {
  Step(40, 1);
  return IsInTheWorld();
}

std::string ClientTest::OpenNotice() {
  for (const char* name : notices) {
    const auto panel = UI::FrameMgr::Instance()->GetFrame(name);
    if (!panel || !panel->LogicHandler || !IsOpen(name)) continue;
    if (panel->GameObject()->Find("Login")->Active())
      return panel->GameObject()->Find("Text")->Get<host::Text>()->text();
  }
  return {};
}

std::string ClientTest::Notice(float seconds) {
  StepUntil([] { return !OpenNotice().empty(); }, seconds);
  return OpenNotice();
}

void ClientTest::LogInAgain() {
  if (IsOpen(screenLock)) Tap({960, 540});
  Tap({960, 540 - 100});
}

}  // namespace velmora::Game
