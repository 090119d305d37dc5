#include "config/world/npc_mod.h"

#include <algorithm>
#include <limits>

#include "app/common/game_state.h"
#include "base/text/split.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "net/gm_toggles.h"
#include "net/msg_handler.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/stage.h"

namespace velmora::Game {

namespace {

namespace Npc = Functions::NPC;
using Numbers = std::shared_ptr<std::vector<int>>;

constexpr float visibleRange = 30, animationRange = 15;
constexpr float refreshDistance = 10, behaviourDistance = 4;  // how far the hero has to go
constexpr int updateFrames = 5, mobileFrames = 30;
constexpr int mobileFunction = 9, voiceFunction = 25;

/// When a character appears.
enum Appear { QuestRuns = 1, ServerShows = 2, QuestInRange = 3, BetweenQuests = 4, QuestCompleted = 5 };

void AddOnce(std::vector<int>& list, int number) {
  if (std::find(list.begin(), list.end(), number) == list.end()) list.push_back(number);
}
void Add(Numbers& list, int number) {
  if (!list) list = std::make_shared<std::vector<int>>();
  list->push_back(number);
}
Numbers Listed(std::vector<int> list) {
  return std::make_shared<std::vector<int>>(std::move(list));
}

/// The numbers of "a-b"; none for any other text.
std::optional<std::pair<int, int>> Range(const std::string& text) {
  const std::vector<std::string_view> parts = Split(text, "-");
  if (parts.size() != 2) return std::nullopt;
  const auto from = ParseInt(parts[0]), to = ParseInt(parts[1]);
  return from && to ? std::optional(std::pair(*from, *to)) : std::nullopt;
}

/// Whether the first number that isn't below `from` exists and isn't above `to`.
bool HoldsAny(const std::shared_ptr<const std::set<int>>& numbers, int from, int to) {
  if (!numbers) return false;
  const auto first = numbers->lower_bound(from);
  return first != numbers->end() && *first <= to;
}
bool Holds(const std::shared_ptr<const std::set<int>>& numbers, int number) {
  return HoldsAny(numbers, number, number);
}

}  // namespace

bool NPCMod::EnableInCurrentState() {
  return GameState::CurrentState == States::NORMAL;
}

void NPCMod::Register(bool on) {
  Wire<&NPCMod::OnEnterStage>(Events::Scene::OnEnterStage, this, on);
  Wire<&NPCMod::OnSwitchScene>(Events::Scene::OnSwitchScene, this, on);
  Wire<&NPCMod::onClientGmObject>(Events::Common::OnClientGmObject, this, on);
  const auto status = Bind<&NPCMod::OnSCNpcStatus>(this);
  (on ? MsgUtils::MsgHandler::RegIL : MsgUtils::MsgHandler::UnRegIL)(msg::MsgDef::SCNpcStatus, status);
}

void NPCMod::Start() {
  Instance = this;
  Register(true);
  Wire<&NPCMod::UpdateNpcInScene>(Npc::UpdateNPCInScene, this, true);
  Wire<&NPCMod::IsNPCValid>(Npc::IsNPCValid, this, true);
  for (const auto& row : Config::ConfNpc::array()) AddNpc(row);
}

void NPCMod::Dispose() {
  Register(false);
}

void NPCMod::AddNpc(const std::shared_ptr<Config::ConfNpc>& npc) {
  SceneNpcInfo& info = npcs_[npc->stageSn];
  if (npc->birthPoint.size() >= 3) {
    npcPlaces_[npc->sn] = {npc->birthPoint[0], npc->birthPoint[1], npc->birthPoint[2]};
  }
  info.allList.push_back(npc);
  if (npc->funcId == voiceFunction) info.voiceList.push_back(npc);
  if (npc->funcId == mobileFunction) info.mobileList.push_back(npc);
  if (const auto behaviour = Config::ConfNPCBehaviour::Get(npc->sn)) info.behaviourList.push_back(behaviour);
  for (size_t i = 0; i < std::min(npc->appearType.size(), npc->appearParam.size()); ++i) {
    FileQuests(npc->appearType[i], npc->appearParam[i]);
  }
}

void NPCMod::FileQuests(int appearType, const std::string& param) {
  if (appearType == QuestRuns || appearType == QuestCompleted) {
    const auto quest = ParseInt(param);
    if (quest) AddOnce(appearType == QuestRuns ? QuestAcceptListForUpdate : QuestSubmitListForUpdate, *quest);
  } else if (appearType == QuestInRange || appearType == BetweenQuests) {
    const auto range = Range(param);
    if (!range) return;
    const auto [first, last] = appearType == QuestInRange ? *range : std::pair(range->second, range->first);
    AddOnce(QuestAcceptListForUpdate, first);
    AddOnce(QuestSubmitListForUpdate, last);
  }
}

// --- Who is there

void NPCMod::OnEnterStage(int curSN, int) {
  Enable(true);
  createdNpcs_.clear();
  shownByServer_.clear();
  const auto found = npcs_.find(curSN);
  stage_ = found == npcs_.end() ? &deserted_ : &found->second;
  if (stage_ == &deserted_) return Enable(false);
  try {
    quests_ = Functions::Quest::GetAllQuestSN.SafeInvoke();
    completedQuests_ = Functions::Quest::GetCompleteQuestSN.SafeInvoke();
    UpdateNpcInScene();
  } catch (const std::exception& error) {
    D::except(error.what());
  }
}

void NPCMod::OnSwitchScene(int) {
  Enable(false);
  lastHeroPos_ = {0, std::numeric_limits<float>::max(), 0};  // far from everywhere: the next look is due
}

bool NPCMod::Created(int npcSN) const {
  return std::find(createdNpcs_.begin(), createdNpcs_.end(), npcSN) != createdNpcs_.end();
}

void NPCMod::UpdateNpcInScene() {
  if (stage_ == &deserted_ || Functions::Scene::IsLoading.SafeInvoke()) return;
  std::vector<int> added, removed;
  for (const int sn : std::vector(createdNpcs_)) {
    if (IsNPCValid(sn, true) == NPCValid::NeedShow) continue;
    std::erase(createdNpcs_, sn);
    removed.push_back(sn);
  }
  for (const auto& npc : stage_->allList) {
    if (Created(npc->sn) || IsNPCValid(npc->sn, true) != NPCValid::NeedShow) continue;
    createdNpcs_.push_back(npc->sn);
    added.push_back(npc->sn);
  }
  Npc::UpdateNPC.SafeInvoke(Listed(createdNpcs_), Listed(std::move(added)), Listed(std::move(removed)));
}

int NPCMod::IsNPCValid(int npcSN, bool noIngoreDis) {
  const auto npc = Config::ConfNpc::Get(npcSN);
  if (!npc) return NPCValid::TooFarToHide;
  if (!npc->appearType.empty() && npc->appearType.size() != npc->appearParam.size()) {
    D::error("NPC-{0}出现条件配置错误", npc->name);
    return NPCValid::Dispose;
  }
  if (!npc->Open || npc->scenarioOnly) return NPCValid::TooFarToHide;
  if (noIngoreDis && npc->birthPoint.size() >= 3) {
    const Vec3 place(npc->birthPoint[0], lastHeroPos_.y, npc->birthPoint[2]);
    if (glm::distance(lastHeroPos_, place) > visibleRange) return NPCValid::TooFarToHide;
  }
  if (npc->appearType.empty()) return NPCValid::NeedShow;
  for (size_t i = 0; i < npc->appearType.size(); ++i) {
    if (Appears(*npc, i)) return NPCValid::NeedShow;
  }
  return NPCValid::Dispose;
}

bool NPCMod::Appears(const Config::ConfNpc& npc, size_t condition) const {
  const std::string& param = npc.appearParam[condition];
  const auto quest = ParseInt(param);
  switch (npc.appearType[condition]) {
    case QuestRuns:
      return quest && Holds(quests_, *quest);
    case ServerShows: {
      const auto told = shownByServer_.find(npc.sn);
      return told != shownByServer_.end() && told->second;
    }
    case QuestInRange:
      return IsHasQuestInArea(param, npc.sn);
    case BetweenQuests:
      return IsAccpetQuestInArea(param, npc.sn);
    case QuestCompleted:
      return quest && Holds(completedQuests_, *quest);
    default:
      return false;
  }
}

bool NPCMod::IsHasQuestInArea(const std::string& scope, int) const {
  const auto range = Range(scope);
  return range && HoldsAny(quests_, range->first, range->second);
}

bool NPCMod::IsAccpetQuestInArea(const std::string& scope, int) const {
  const auto range = Range(scope);
  return range && Holds(completedQuests_, range->first) && !Holds(completedQuests_, range->second);
}

void NPCMod::OnSCNpcStatus(Value obj) {
  const auto* status = obj.As<msg::SCNpcStatus>();
  if (!status) return;
  for (const int sn : status->npcSnList) shownByServer_[sn] = status->show;
  UpdateNpcInScene();
}

void NPCMod::onClientGmObject(std::shared_ptr<UI::ClientGmObject> obj) {
  if (const auto* toggle = dynamic_cast<const SetShowNPCSN*>(obj.get())) ShowNPCSN = toggle->ShouldShow;
}

// --- What they do

void NPCMod::Update() {
  const uint64_t frame = host::Time().Frame();
  if (frame % updateFrames != 0) return;
  const Vec3 hero = Functions::Scene::GetHeroPos.SafeInvoke();
  UpdateVoices(hero);
  if (frame % mobileFrames == 0) {
    Numbers mobile;
    for (const auto& npc : stage_->mobileList) {
      if (Created(npc->sn)) Add(mobile, npc->sn);
    }
    if (mobile) host::Safely(Npc::UpdateMobileNPC, mobile);
  }
  if (glm::distance(hero, lastHeroPos_) > refreshDistance) {
    lastHeroPos_ = hero;
    UpdateNpcInScene();
  }
  if (glm::distance(hero, lastHeroPosForTrigger_) > behaviourDistance) {
    lastHeroPosForTrigger_ = hero;
    AutoNpcBehaviour();
  }
}

void NPCMod::UpdateVoices(Vec3 hero) const {
  Numbers near, far;
  for (const auto& npc : stage_->voiceList) {
    const auto place = npcPlaces_.find(npc->sn);
    if (place == npcPlaces_.end() || !Created(npc->sn)) continue;
    Add(glm::distance(place->second, hero) < npc->autoTriggerRange ? near : far, npc->sn);
  }
  if (near || far) host::Safely(Npc::UpdateVoiceNPC, near, far);
}

void NPCMod::AutoNpcBehaviour() {
  const Numbers answer = Npc::GetAllBehaviourNPC.SafeInvoke();
  std::vector<int> running = answer ? *answer : std::vector<int>();
  Numbers started, stopped;
  const auto distance = [this](int sn) {
    const auto place = npcPlaces_.find(sn);
    return place == npcPlaces_.end() ? std::nullopt
                                     : std::optional(glm::distance(place->second, lastHeroPosForTrigger_));
  };
  std::erase_if(running, [&](int sn) {
    const auto behaviour = Config::ConfNPCBehaviour::Get(sn);
    const std::optional<float> away = distance(sn);
    if (!behaviour || !away || behaviour->type < 0 || behaviour->type > 1) return false;
    if (*away <= (behaviour->type == 1 ? animationRange : visibleRange)) return false;
    Add(stopped, sn);
    return true;
  });
  for (const auto& behaviour : stage_->behaviourList) {
    const bool runs = std::find(running.begin(), running.end(), behaviour->sn) != running.end();
    const std::optional<float> away = distance(behaviour->sn);
    if (!runs && away && *away < ShowTalkDistance) Add(started, behaviour->sn);
  }
  if (started || stopped) Npc::UpdateBehaviourNPC.SafeInvoke(started, stopped);
}

}  // namespace velmora::Game
