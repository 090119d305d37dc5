/*
 * Runs two separate idle clocks on each update: one raises the main quest hint, the other has the
 * scripts continue a quest. Both need MainMod with its data in, and take their parameters from the
 * config on first need, keeping them in fields. Moving, casting or a stage of another type starts
 * a clock anew, so an interval has to pass without a break.
 */
#include "config/world/quest_mod.h"

#include "app/common/game_state.h"
#include "config/conf.h"
#include "config/world/main_mod.h"
#include "core/hub.h"
#include "host/app/time.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game {

namespace {

namespace Common = Functions::Common;

/// False, and nothing changes, when the parameter is missing or no number.
template <class N>
bool Read(const char* key, N& field) {
  const std::optional<N> number = Config::ParamNumber<N>(key);
  if (number) field = *number;
  return number.has_value();
}

/// On stages of these types the player goes his own way.
bool OnOrdinaryStage() {
  return MainMod::Instance->CurStageType == 0 || MainMod::Instance->CurStageType == 1;
}
bool HeroActs() {
  return Common::IsHeroMoving.SafeInvoke() || Common::IsHeroCastingSkill.SafeInvoke();
}
bool Shows(const char* frameName) {
  const auto frame = UI::FrameMgr::Instance()->GetFrame(frameName);
  return frame && frame->Visible();
}

/// A clock that starts with its first look and anew whenever it is held: true, and started anew, when it has run out.
bool RunsOut(float& since, float seconds, bool held) {
  const float now = host::Time().Real();
  if (since < 0 || held) since = now;
  // The interval must be exceeded, not just met: started at 100 with 30 seconds, it is false at
  // 130 and true at 130.5, which is then the new start.
  if (held || now - since <= seconds) return false;
  since = now;
  return true;
}

}  // namespace

bool QuestMod::EnableInCurrentState() {
  return GameState::CurrentState == States::NORMAL;
}

void QuestMod::Update() {
  if (!MainMod::Instance || !MainMod::Instance->IsDataInitd) return;
  TryUpdateMainQuestHint();
  CheckAutoQuest();
}

void QuestMod::TryUpdateMainQuestHint() {
  // A negative field means not read yet. A parameter that can't be read ends the check here and is
  // tried again on the next update.
  if (mainQuestHintMaxLevel_ < 0 && !Read("MainQuestHintMaxLv", mainQuestHintMaxLevel_)) return;
  if (mainQuestHintMinLevel_ < 0 && !Read("MainQuestHintMinLv", mainQuestHintMinLevel_)) return;
  const int level = MainMod::Instance->Level;
  if (level > mainQuestHintMaxLevel_ || level < mainQuestHintMinLevel_) return;
  if (mainQuestHintInterval_ < 0 && !Read("MainQuestHintIntervalTime", mainQuestHintInterval_)) return;
  if (RunsOut(mainQuestHintTime_, mainQuestHintInterval_, !OnOrdinaryStage() || HeroActs())) {
    Events::Quest::OnTriggerHint.SafeInvoke();
  }
}

bool QuestMod::ReadAutoQuestParameters() {
  // The split level is read first and marks the reading as begun. An interval not read keeps the
  // largest float, which the clock doesn't reach.
  return autoQuestSplitLevel_ != 0 ||
         (Read("AutoQuestLv", autoQuestSplitLevel_) && Read("AutoQuestInterval", autoQuestAfterInterval_) &&
          Read("AutoQuestFrontInterval", autoQuestFrontInterval_));
}

void QuestMod::CheckAutoQuest() {
  const MainMod& main = *MainMod::Instance;
  if (main.IsCreatingRole || main.IsShowLoading || !ReadAutoQuestParameters()) return;
  // A level equal to the split still takes the front interval.
  const float interval = main.Level > autoQuestSplitLevel_ ? autoQuestAfterInterval_ : autoQuestFrontInterval_;
  const bool held = !OnOrdinaryStage() || Common::GetDisableAutoQuest.SafeInvoke() || HeroActs() ||
                    Common::IsForceGuide.SafeInvoke() || Common::IsScenarioWorking.SafeInvoke();
  if (!RunsOut(autoQuestStartTime_, interval, held)) return;
  // The clock has already started anew, so a visible dialogue or quest panel costs this turn and
  // the next comes a full interval later.
  if (!Shows("UI-Dialogue.prefab") && !Shows("UI-QuestPanel.prefab")) {
    Functions::Quest::ContinueQuestByClass.SafeInvoke(1);
  }
}

}  // namespace velmora::Game
