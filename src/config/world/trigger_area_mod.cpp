/*
 * Builds the areas of a stage on entering it, tests them on each update and carries out what the
 * self-acting ones do. OnEnterStage arms those with the static handlers at once; a Custom area
 * stays disabled until SetAreaDef brings the scripts' actions, target and parameters. A handler is
 * given just the parameter bag, so it finds its area and text there, through Called, and chooses
 * by subtype.
 */
#include "config/world/trigger_area_mod.h"

#include "base/text/split.h"
#include "core/hub.h"
#include "protocol/msg/dungeon.h"

namespace velmora::Game {

namespace {

using Areas = TriggerSubTypeConst;

constexpr int disposableScenario = 18;

/// The area that calls, and its text.
struct Called {
  explicit Called(const std::shared_ptr<TriggerParam>& param) {
    // A null bag and a bag without an area end alike in the exception, so past this point the
    // handlers can rely on the subtype and text.
    const auto* area = param ? param->getParam(TriggerAreaDef::AREA_DEF_KEY).As<TriggerAreaDef>() : nullptr;
    if (!area) throw BadValue("The parameters of an area are wanted");
    subType = area->TriggerSubType();
    text = param->getParam(TriggerAreaDef::PARAM_KEY).To<std::string>();
    // Optional because some subtypes carry words, not a number. Handlers that need the number do
    // nothing without it.
    number = ParseInt(text);
  }

  int subType;
  std::string text;
  std::optional<int> number;
};

void CreateMonsters() {
  Functions::Net::Send.SafeInvoke(std::make_shared<msg::CSCreateMonsterForTranscript>());
}
void ShowGuide(const Called& area) {
  if (area.number) Functions::UI::ShowUI("UI-ScenarioGuidePanel.prefab", *area.number);
}

}  // namespace

void TriggerAreaMod::OnInitEnterArea(std::shared_ptr<TriggerParam> param) {
  const Called area(param);
  // Of the subtypes that OnEnterArea serves, just the guide and the monsters also act on the
  // initial enter.
  if (area.subType == Areas::TriggerScenarioGuideUI) ShowGuide(area);
  if (area.subType != Areas::CreateMonsterForTranscript) return;
  CreateMonsters();
  D::error("Send create monster");
}

void TriggerAreaMod::OnEnterArea(std::shared_ptr<TriggerParam> param) {
  const Called area(param);
  switch (area.subType) {
    case Areas::ModifyMoveFlag:
      if (area.number) Functions::Scene::SetMoveFlag.SafeInvoke(*area.number);
      return;
    case Areas::CreateMonsterForTranscript:
      return CreateMonsters();
    case Areas::PlayAnimation: {
      const std::vector<std::string_view> names = Split(area.text, ",");
      // Needs exactly two parts: "door,open" plays the clip open on the object door, while "door"
      // alone does nothing.
      if (names.size() == 2) TriggerAnimation(std::string(names[0]), std::string(names[1]));
      return;
    }
    case Areas::TriggerScenario:
      if (area.number) Functions::Scenario::TriggerScenario.SafeInvoke(*area.number, {});
      return;
    case Areas::TriggerScenarioEvent:
      return Functions::Scenario::TriggerScenarioEvent.SafeInvoke(area.text);
    case Areas::TriggerScenarioGuideUI:
      return ShowGuide(area);
    default:
      return;
  }
}

void TriggerAreaMod::OnLeaveArea(std::shared_ptr<TriggerParam> param) {
  const Called area(param);
  // An empty number compares unequal, so text that is no number ends nothing. Leaving the area of
  // any other scenario doesn't dispose of it here.
  if (area.subType == Areas::TriggerScenario && area.number == disposableScenario) {
    Functions::Scenario::DisposeScenario.SafeInvoke(disposableScenario);
  }
}

void TriggerAreaMod::Start() {
  Events::Scene::OnEnterStage += Bind<&TriggerAreaMod::OnEnterStage>(this);
  Functions::TriggerArea::SetAreaDef += Bind<&TriggerAreaMod::SetAreaDef>(this);
}

void TriggerAreaMod::Dispose() {
  // Takes off exactly what Start added, so that stage changes and script calls no longer reach
  // this module.
  Events::Scene::OnEnterStage -= Bind<&TriggerAreaMod::OnEnterStage>(this);
  Functions::TriggerArea::SetAreaDef -= Bind<&TriggerAreaMod::SetAreaDef>(this);
}

void TriggerAreaMod::OnEnterStage(int newSn, int) {
  // Comes before the lookup, so a stage without a group ends up with no areas instead of keeping
  // the last stage's.
  areas_.clear();
  const auto group = Config::ConfTriggerAreaGroup::Get(newSn);
  if (!group) return;
  for (const int sn : group->areas) {
    const auto conf = Config::ConfTriggerArea::Get(sn);
    // A number listed twice in the group makes one area. GetAreaDef returns the first match, so a
    // second would be out of the scripts' reach.
    if (!conf || GetAreaDef(sn)) continue;
    const auto area = std::make_shared<TriggerAreaDef>(conf);
    areas_.push_back(area);
    if (conf->triggerSubType == Areas::Custom) continue;  // it waits for the scripts
    // The new bag may be empty: handing it over enters the area and its text, without which Called
    // would throw.
    area->Param(std::make_shared<TriggerParam>());
    area->InitEnterAction = Bind<&OnInitEnterArea>();
    area->EnterAction = Bind<&OnEnterArea>();
    area->InitLeaveAction = Bind<&OnInitLeaveArea>();
    area->LeaveAction = Bind<&OnLeaveArea>();
    area->Enable = true;
  }
}

void TriggerAreaMod::Update() {
  for (size_t i = 0; i < areas_.size(); ++i) {  // an action may lead into another stage
    // The copy keeps the area alive if its own action clears the list, and the index stays usable
    // where an iterator wouldn't. If the stage changes at index 2, the loop goes on at index 3 of
    // the new list, and the earlier ones wait for the next update.
    const std::shared_ptr<TriggerAreaDef> area = areas_[i];
    area->Update();
  }
}

std::shared_ptr<TriggerAreaDef> TriggerAreaMod::GetAreaDef(int areaId) const {
  for (const auto& area : areas_) {
    if (area->SN() == areaId) return area;
  }
  return nullptr;
}

void TriggerAreaMod::SetAreaDef(int areaId, std::shared_ptr<TriggerParam> param) {
  const std::shared_ptr<TriggerAreaDef> area = GetAreaDef(areaId);
  if (!area) return D::error("触发区域不存在：{0}", areaId);
  if (!param) return D::error("Trigger area {0} gets no parameters", areaId);
  // All of this is read from the bag before it is moved away below; afterwards param is null. A
  // later call replaces the earlier actions and target, even built-in ones.
  area->InitEnterAction = param->InitEnterAction;
  area->EnterAction = param->EnterAction;
  area->InitLeaveAction = param->InitLeaveAction;
  area->LeaveAction = param->LeaveAction;
  area->Target = param->Target;
  area->Param(std::move(param));
  area->Enable = true;
}

void TriggerAreaMod::TriggerAnimation(const std::string& objName, const std::string& aniName) {
  const Ref<host::Node> object = host::FindNode(objName);
  if (!object) return D::error("Obj not found:" + objName);
  PlayAnimation(object, aniName, 1);
}

host::Animation::State* TriggerAreaMod::PlayAnimation(const Ref<host::Node>& object, const std::string& aniName,
                                                      float speed) {
  const auto animation = object ? object->Get<host::Animation>() : nullptr;
  // A missing object, animation or clip all lead to the same null result, and nothing is played.
  host::Animation::State* state = animation ? animation->Named(aniName) : nullptr;
  if (!state) return nullptr;
  state->speed = speed;
  animation->Play(aniName);
  return state;
}

}  // namespace velmora::Game
