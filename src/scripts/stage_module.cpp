#include "scripts/stage_module.h"

#include <algorithm>
#include <cmath>

#include "action/acts/engine_delegate.h"
#include "action/acts/i_entity_act.h"
#include "app/common/base_module.h"
#include "app/common/game_const.h"
#include "app/common/game_state.h"
#include "base/describe.h"
#include "base/text/format.h"
#include "config/conf.h"
#include "core/hub.h"
#include "core/services/vector_util.h"
#include "engine/assets/bundle_map.h"
#include "engine/assets/i_project_resource.h"
#include "engine/assets/scene_bundle_group.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/assets/build.h"
#include "host/device/preferences.h"
#include "platform/input_manager.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "scene/area/trigger_area.h"
#include "scene/level/i_game_scene.h"
#include "scene/root.h"
#include "scripts/login_module.h"
#include "scripts/name_plate.h"
#include "scripts/script.h"
#include "scripts/walk_report.h"
#include "ui/frames/ui_def.h"
#include "ui_content/guide_hight_light_mask.h"

namespace velmora::Game::Stage {

namespace {

constexpr const char* guide = R"({"name": "Guide", "components": [
  {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0], "Pivot": [0, 0]},
  {"$type": "GuideHightLightMask", "Colour": [0, 0, 0, 0.6]}]})";
constexpr const char* mainJoystick = "Main";
constexpr const char* downloadNotice = "UI-Download.prefab";

}  // namespace

void StageModule::Start() {
  Base<BaseModule>().Start();
  Register(true);
  EngineDelegateCore::NeedDynamicLinkedArea = true;  // the ground shows its details around him
}

void StageModule::Dispose() {
  Clear();
  Register(false);
  Base<BaseModule>().Dispose();
}

void StageModule::Register(bool on) {
  Hear<msg::SCInitData>(*this, "OnInitData", on);
  Hear<msg::SCStageSwitch>(*this, "OnStageSwitch", on);
  Hear<msg::SCStageEnterResult>(*this, "OnStageEnter", on);
  Wire(Functions::Scene::GetCurStageSN, *this, "GetCurStageSN", on);
  Wire(Functions::Scene::GetHeroPos, *this, "GetHeroPos", on);
  Wire(Functions::Scene::IsWaitingEnterResult, *this, "IsWaitingEnterResult", on);
  Wire(Functions::Common::IsHeroMoving, *this, "IsHeroMoving", on);
  const auto opensWays = Bind<&StageModule::OpenWays>(this);
  on ? host::Scenes().Loaded += opensWays : host::Scenes().Loaded -= opensWays;
  using Engine::EngineDelegate;
  using Place = Delegate<Vec3()>;
  using ActEvent = decltype(EngineDelegate::OnActEvent);
  EngineDelegateCore::GetHeroPos = on ? Callback<Place>(*this, "GetHeroPos") : Place();
  EngineDelegate::OnActEvent = on ? Callback<ActEvent>(*this, "OnActEvent") : ActEvent();
}

void StageModule::OnStateChange() {
  Base<BaseModule>().OnStateChange();
  if (GameState::CurrentState == States::NORMAL) {
    // The server needn't say who he is: he has chosen that.
    if (heroId_ == 0) heroId_ = ParseLong(host::Prefs().Text(GameConst::LOGIN_ROLE)).value_or(0);
    return AskForStage();
  }
  waits_ = false;
  heroId_ = next_ = stage_ = 0;
  Clear();
  Root::Scene()->RemoveBackgroundMusic();
}

void StageModule::AskForStage() {
  if (hero_) hero_->StopMove();
  waits_ = true;
  Functions::Net::Send.SafeInvoke(std::make_shared<msg::CSStageEnter>());
}

void StageModule::OnInitData(Value message) {
  const auto data = message.To<std::shared_ptr<msg::SCInitData>>();
  // What the server leaves out hasn't changed.
  if (data->human && data->human->id != 0) heroId_ = data->human->id;
  if (data->stage) next_ = data->stage->sn;
  if (!stay_ || waits_) return;
  // A broken connection may have swallowed where he was sent, where he has walked, or where he wants to go.
  if (next_ != stage_) return AskForStage();
  if (hero_) tellWalkAgain_();
  for (const Ref<TriggerArea>& area : host::FindAll<TriggerArea>()) {
    if (area->InArea(GetHeroPos())) OnWayOut(area->Param);
  }
}

void StageModule::OnWayOut(const std::string& key) {
  if (!hero_ || waits_) return;  // he is leaving already
  const auto wish = std::make_shared<msg::CSStageSwitch>();
  wish->areaSwitchKey = key;
  Functions::Net::Send.SafeInvoke(wish);
}

void StageModule::OnStageSwitch(Value message) {
  next_ = message.To<std::shared_ptr<msg::SCStageSwitch>>()->stageSn;
  AskForStage();
}

void StageModule::OnStageEnter(Value message) {
  waits_ = false;
  const bool isOnHisWay = hero_ != nullptr;
  Clear();
  for (const msg::DStageObject& seen : message.To<std::shared_ptr<msg::SCStageEnterResult>>()->obj) {
    if (seen.human && seen.pos) people_.push_back(seen);
  }
  const auto conf = Config::ConfScene::Get(next_);
  if (people_.empty() || !conf) return Login::LoginModule::Fail("This game doesn't know the place where you are.");
  std::stable_partition(people_.begin(), people_.end(), [this](const auto& who) { return who.objId == heroId_; });
  if (people_[0].objId != heroId_) D::error("SCStageEnterResult lacks the hero {0}, or his pos or human", heroId_);
  start_ = VectorUtil::V2toV3(*people_[0].pos);
  const int last = std::exchange(stage_, next_);
  stay_ = std::make_unique<Tracked>();
  host::Safely(Events::Scene::OnSwitchScene, stage_);
  FetchLevel(conf->asset, isOnHisWay);
  host::Safely(Events::Scene::OnEnterStage, stage_, last);  // the login waits for this answer, too
}

void StageModule::FetchLevel(const std::string& level, bool isOnHisWay) {
  namespace Download = Functions::BundleDownload;
  const BundleMapItem* bundle = RootCore::ResMgr()->GetBundleMapItem(SceneBundleGroup::BundleOf(level));
  const bool isLater =
      EngineDelegateCore::DynamicResource && bundle && bundle->Level > Download::GetCheckMaxBundleLevel.SafeInvoke();
  if (!isLater) return LoadLevel(level, isOnHisWay);
  Functions::UI::ShowUI(downloadNotice);
  const auto load = [this, level, isOnHisWay] { LoadLevel(level, isOnHisWay); };
  Download::DlByEnterScene.SafeInvoke(bundle->Level, While(stay_.get(), load));
}

void StageModule::LoadLevel(const std::string& level, bool isOnHisWay) {
  Functions::UI::HideUI(downloadNotice);
  // Some parts of a level come only where the hero is: he doesn't wait for them.
  Root::Scene()->OnEnterScene(While(stay_.get(), [this] { OnLevelLoaded(); }));
  // On his way he sees the last level until the next one is there.
  isOnHisWay ? Root::Scene()->LoadSceneAsync(level) : Root::Scene()->LoadScene(level);
  // The scene tells nobody that it cannot have its bundle; who asks for that, too, hears of it.
  const auto answer = [](const std::string&, const Ref<host::Bundle>& bundle) {
    if (!bundle) Login::LoginModule::Fail("The place where you are cannot be loaded.");
  };
  RootCore::ResMgr()->PreloadBundle(SceneBundleGroup::BundleOf(level), While(stay_.get(), answer),
                                    LoadPriority::MostPrior, true);
}

void StageModule::Clear() {
  stay_ = nullptr;
  for (const char* screen : {downloadNotice, UIDef::UI_CDNUpdateResPanel}) Functions::UI::HideUI(screen);
  for (const Ref<IActorEntity>& actor : std::exchange(actors_, {})) Root::Scene()->DelEntity(actor.As<IEntity>());
  people_.clear();
  host::Safely(Functions::UI::ReleaseAllHeadUI);
  hero_ = nullptr;
}

void StageModule::OnLevelLoaded() {
  IGameScene& scene = *Root::Scene();
  const std::string music = Config::ConfScene::Get(stage_)->music;
  music.empty() ? scene.RemoveBackgroundMusic() : scene.AddBackgroundMusic(music);
  Functions::UI::ShowUI(UIDef::UI_HEAD_UI_PANEL);
  for (const msg::DStageObject& who : people_) actors_.push_back(Enter(who));
  hero_ = actors_[0];
  hero_->ClientDetour(true);
  tellWalkAgain_ = ReportWalk(hero_, heroId_);
  hero_->OnLoadResource(hero_->OnLoadResource() + While(this, [this] { Walk(0); }));
  scene.SetHero(hero_.As<IEntity>());
  for (const Ref<IActorEntity>& actor : actors_) actor->Load();
}

/// Linked scenes, which come later, have some, too.
void StageModule::OpenWays(Ref<host::Level>, host::LoadMode) {
  for (const Ref<TriggerArea>& area : host::FindAll<TriggerArea>()) {
    area->EnterAction = While(this, [this](const auto& key) { OnWayOut(key); });
  }
}

/// Comes with his name when he is loaded.
Ref<IActorEntity> StageModule::Enter(const msg::DStageObject& who) {
  const Ref<IActorEntity> actor = Root::Scene()->AddActor("hero.prefab");
  actor->Position(VectorUtil::V2toV3(*who.pos));
  actor->OnLoadResource([actor, who] { UI::NamePlate::HangOver(actor->GameObject(), who); });
  return actor;
}

/// From child to child of the level's node "walk", until the player steers.
void StageModule::Walk(size_t leg) {
  if (!hero_ || InputManager::Inst().Joysticks().contains(mainJoystick)) return;
  const Ref<host::Node> places = host::FindNode("walk");
  if (places && leg < places->ChildCount()) {
    const Delegate<void()> next = While(this, [this, leg] { Walk(leg + 1); });
    hero_->OnCollision([next](const Ref<IEntity>&) { next(); });  // somebody stands in his way
    if (hero_->MoveTo(places->Child(leg)->Position(), next).empty()) next();
    return;
  }
  Greet();
  ShowJoystick();
}

void StageModule::Greet() {
  const Ref<Engine::IEntityAct> greeting = hero_->PlayAct("hero_greet.txt");
  for (const Ref<IActorEntity>& other : actors_) {
    if (other != hero_) greeting->AddTarget(other.As<IEntity>());
  }
}

void StageModule::ShowJoystick() {
  InputManager::Inst().Initialize();
  const std::shared_ptr<Joystick> joystick = InputManager::Inst().CreateJoystick(mainJoystick);
  joystick->OnJoystickMove += While(this, [this](Vec2 axis) { OnSteer(axis); });
  joystick->OnJoystickMoveEnd += While(this, [this] { OnLetGo(); });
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
  if (hero_ && !waits_) hero_->MoveDir(glm::degrees(std::atan2(axis.x, axis.y)));
}

void StageModule::OnLetGo() {
  if (hero_) hero_->StopMove();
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
      .Method("OnInitData", &StageModule::OnInitData)
      .Method("OnStageSwitch", &StageModule::OnStageSwitch)
      .Method("OnStageEnter", &StageModule::OnStageEnter)
      .Method("OnActEvent", &StageModule::OnActEvent)
      .Method("GetCurStageSN", &StageModule::GetCurStageSN)
      .Method("IsWaitingEnterResult", &StageModule::IsWaitingEnterResult)
      .Method("GetHeroPos", &StageModule::GetHeroPos)
      .Method("IsHeroMoving", &StageModule::IsHeroMoving);
}

}  // namespace velmora::Game::Stage
