#include "scripts/stage_module.h"

#include <cmath>

#include "action/acts/engine_delegate.h"
#include "app/base_module.h"
#include "base/describe.h"
#include "config/conf.h"
#include "core/hub.h"
#include "core/vector_util.h"
#include "engine/root/engine_delegate_core.h"
#include "host/assets/build.h"
#include "net/msg_handler.h"
#include "platform/input_manager.h"
#include "protocol/msg/stage.h"
#include "scene/level/i_game_scene.h"
#include "scene/root.h"
#include "scripts/name_plate.h"
#include "scripts/script.h"
#include "ui/frames/ui_def.h"
#include "ui_content/guide_hight_light_mask.h"

namespace velmora::Game::Stage {

namespace {

constexpr int firstStage = 1;
constexpr const char* guide = R"({"name": "Guide", "components": [
  {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0], "Pivot": [0, 0]},
  {"$type": "GuideHightLightMask", "Colour": [0, 0, 0, 0.6]}]})";
constexpr Vec3 places[] = {{12, 0, 45}, {30, 0, 45}, {30, 0, 25}, {12, 0, 34}};  // around the house

}  // namespace

void StageModule::Start() {
  Base<BaseModule>().Start();
  MsgUtils::MsgHandler::RegIL(msg::SCStageEnterResult()._msgid(),
                              Callback<MsgUtils::ScriptMsgAction>(*this, "OnStageEnter"));
  Functions::Scene::GetCurStageSN += Callback<Delegate<int()>>(*this, "GetCurStageSN");
  Functions::Scene::GetHeroPos += Callback<Delegate<Vec3()>>(*this, "GetHeroPos");
  EngineDelegateCore::GetHeroPos = Callback<Delegate<Vec3()>>(*this, "GetHeroPos");
  EngineDelegateCore::NeedDynamicLinkedArea = true;  // the ground shows its details around him
  Functions::Common::IsHeroMoving += Callback<Delegate<bool()>>(*this, "IsHeroMoving");
  using Engine::EngineDelegate;
  EngineDelegate::OnActEvent = Callback<decltype(EngineDelegate::OnActEvent)>(*this, "OnActEvent");
}

void StageModule::OnStageEnter(Value message) {
  const auto result = message.Shared<msg::SCStageEnterResult>();
  const auto conf = Config::ConfScene::Get(firstStage);
  if (result->obj.empty() || !conf) return D::error("There is no stage to enter");
  people_ = result->obj;
  start_ = VectorUtil::V2toV3(*people_[0].pos);
  const int last = std::exchange(stage_, firstStage);
  Events::Scene::OnSwitchScene.SafeInvoke(stage_);
  Root::Scene()->OnDynamicLoadedOk(Callback<Delegate<void()>>(*this, "OnLevelLoaded"));
  Root::Scene()->LoadScene(conf->asset);
  Events::Scene::OnEnterStage.SafeInvoke(stage_, last);
}

void StageModule::OnLevelLoaded() {
  Functions::UI::ShowUI(UIDef::UI_HEAD_UI_PANEL);
  hero_ = Enter(people_[0]);
  hero_->ClientDetour(true);
  hero_->OnUserMoveTo(&StageModule::Tell);
  hero_->OnLoadResource(hero_->OnLoadResource() + Delegate<void()>::While(this, [this] { Walk(0); }));
  Root::Scene()->SetHero(hero_.As<IEntity>());
  hero_->Load();
  for (size_t i = 1; i < people_.size(); ++i) Enter(people_[i])->Load();
}

/// Comes with his name when he is loaded.
Ref<IActorEntity> StageModule::Enter(const msg::DStageObject& who) {
  const Ref<IActorEntity> actor = Root::Scene()->AddActor("hero.prefab");
  actor->Position(VectorUtil::V2toV3(*who.pos));
  actor->OnLoadResource([actor, who] { UI::NamePlate::HangOver(actor->GameObject(), who); });
  return actor;
}

void StageModule::Walk(size_t leg) {
  if (!hero_) return;
  if (leg == std::size(places)) {
    hero_->PlayAct("hero_greet.txt");
    ShowJoystick();
    return;
  }
  hero_->MoveTo(places[leg], Delegate<void()>::While(this, [this, leg] { Walk(leg + 1); }));
}

void StageModule::ShowJoystick() {
  InputManager::Inst().Initialize();
  const std::shared_ptr<Joystick> joystick = InputManager::Inst().CreateJoystick("Main");
  if (!joystick) return;  // from an earlier stage
  joystick->OnJoystickMove += Callback<Delegate<void(Vec2)>>(*this, "OnSteer");
  joystick->OnJoystickMoveEnd += Callback<Delegate<void()>>(*this, "OnLetGo");
  joystick->Visible(true);

  // Until he steers, only the joystick is lit.
  const host::Node& stick = joystick->EJoystick()->Self();
  guide_ = host::Build(guide, stick.Parent())->Get<GuideHightLightMask>();
  guide_->RayCastTarget(false);
  guide_->SetTexture(0);
  guide_->arrow = stick.Get<host::UIRect>();
}

void StageModule::OnSteer(Vec2 axis) {
  if (guide_) host::Destroy(&guide_->Self());
  if (hero_) hero_->MoveDir(glm::degrees(std::atan2(axis.x, axis.y)));
}

void StageModule::OnLetGo() {
  if (hero_) hero_->StopMove();
}

void StageModule::Tell(Vec3 from, Vec3 to) {
  const auto move = std::make_shared<msg::CSStageMove>();
  move->posBegin = VectorUtil::V3toV2(from);
  move->posEnd.push_back(VectorUtil::V3toV2(to));
  Functions::Net::Send.SafeInvoke(move);
}

void StageModule::OnActEvent(Ref<IEntity> entity, std::string name, std::string param, bool) {
  if (name == "Chat") D::log("{0} says: {1}", entity->Name(), param);
}

Vec3 StageModule::GetHeroPos() {
  return hero_ ? hero_->Position() : start_;
}

bool StageModule::IsHeroMoving() {
  return hero_ && hero_->IsMoving();
}

void StageModule::Describe() {
  velmora::Describe<StageModule>("Game.Stage.StageModule")
      .Script()
      .Extends<BaseModule>()
      .Method("Start", &StageModule::Start)
      .Method("OnStageEnter", &StageModule::OnStageEnter)
      .Method("OnLevelLoaded", &StageModule::OnLevelLoaded)
      .Method("OnSteer", &StageModule::OnSteer)
      .Method("OnLetGo", &StageModule::OnLetGo)
      .Method("OnActEvent", &StageModule::OnActEvent)
      .Method("GetCurStageSN", &StageModule::GetCurStageSN)
      .Method("GetHeroPos", &StageModule::GetHeroPos)
      .Method("IsHeroMoving", &StageModule::IsHeroMoving);
}

}  // namespace velmora::Game::Stage
