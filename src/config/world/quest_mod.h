#pragma once

#include <limits>

#include "app/common/base_module.h"

namespace velmora::Game {

/// Nudges a player who stands idle: a hint to the main quest, and after a while the quest goes on by itself.
class QuestMod : public BaseModule {
 public:
  static inline Ref<QuestMod> Instance;  // from its start on

  void Start() override { Instance = this; }
  void Update() override;
  bool EnableInCurrentState() override;

  // The two looks of an update.
  void TryUpdateMainQuestHint();
  void CheckAutoQuest();
  // A new stage or account changes nothing: the clocks go on.
  void ClearData() {}
  void OnEnterStage(int, int) {}

 private:
  bool ReadAutoQuestParameters();

  // Real times in seconds. -1: not set or not read yet.
  float mainQuestHintTime_ = -1, mainQuestHintInterval_ = -1;
  int mainQuestHintMinLevel_ = -1, mainQuestHintMaxLevel_ = -1;
  int autoQuestSplitLevel_ = 0;                                       // 0: not read yet
  float autoQuestFrontInterval_ = std::numeric_limits<float>::max();  // up to that level
  float autoQuestAfterInterval_ = std::numeric_limits<float>::max();
  float autoQuestStartTime_ = -1;
};

}  // namespace velmora::Game
