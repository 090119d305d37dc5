#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "app/common/base_module.h"
#include "config/conf.h"
#include "host/math.h"

namespace velmora::Game {

namespace UI {
class ClientGmObject;
}

/// What `IsNPCValid` answers.
struct NPCValid {
  static constexpr int TooFarToHide = 0;  // closed, out of range, or for scenarios only
  static constexpr int NeedShow = 1;
  static constexpr int Dispose = 2;  // nothing lets it appear
};

/// The characters of one stage, in the order of the table.
struct SceneNpcInfo {
  using Npcs = std::vector<std::shared_ptr<Config::ConfNpc>>;
  Npcs allList, mobileList, voiceList;
  std::vector<std::shared_ptr<Config::ConfNPCBehaviour>> behaviourList;
};

/// Decides which characters of the stage are there, who of them the hero hears, and whose behaviour runs. The scripts
/// make them and bring them to life, by `Game::Functions::NPC`.
class NPCMod : public BaseModule {
 public:
  static inline Ref<NPCMod> Instance;  // from its start on

  void Start() override;
  void Update() override;
  void Dispose() override;
  bool EnableInCurrentState() override;

  void OnEnterStage(int curSN, int lastSN);
  void OnSwitchScene(int sn);
  /// Looks anew at who is to be there.
  void UpdateNpcInScene();
  /// `noIngoreDis`: only in sight of the hero.
  int IsNPCValid(int npcSN, bool noIngoreDis);
  // Neither asks who the character is.
  /// Whether a quest of the range "a-b" is in progress.
  bool IsHasQuestInArea(const std::string& scope, int npcSn) const;
  /// Whether, of "a-b", a is completed and b isn't.
  bool IsAccpetQuestInArea(const std::string& scope, int npcSn) const;
  /// Looks anew at whose behaviour is to run.
  void AutoNpcBehaviour();
  /// The server shows or hides characters.
  void OnSCNpcStatus(Value obj);
  void onClientGmObject(std::shared_ptr<UI::ClientGmObject> obj);

  /// The quests whose beginning, and whose end, lets characters come or go: for the scripts.
  std::vector<int> QuestAcceptListForUpdate, QuestSubmitListForUpdate;
  bool ShowNPCSN = false;      // for developers
  float ShowTalkDistance = 5;  // where behaviours start

 private:
  void Register(bool on);
  void AddNpc(const std::shared_ptr<Config::ConfNpc>& npc);
  void FileQuests(int appearType, const std::string& param);
  bool Appears(const Config::ConfNpc& npc, size_t condition) const;
  void UpdateVoices(Vec3 hero) const;
  bool Created(int npcSN) const;

  std::map<int, SceneNpcInfo> npcs_;         // by stage
  std::unordered_map<int, Vec3> npcPlaces_;  // where they stand
  static inline const SceneNpcInfo deserted_;
  const SceneNpcInfo* stage_ = &deserted_;                         // the present one
  std::vector<int> createdNpcs_;                                   // those who are there, in the order of their coming
  std::map<int, bool> shownByServer_;                              // what the server shows and hides
  std::shared_ptr<const std::set<int>> quests_, completedQuests_;  // the scripts' own: they change as quests go on
  Vec3 lastHeroPos_, lastHeroPosForTrigger_;
};

}  // namespace velmora::Game
