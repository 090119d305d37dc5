#pragma once

namespace velmora {

/// The layouts that native code opens.
struct UIDef {
  static constexpr const char* UI_GM = "UI-GMTips.prefab";
  static constexpr const char* UI_NewGM = "UI-GMTips2.prefab";
  static constexpr const char* UI_LOADING = "UI-Loading.prefab";
  static constexpr const char* UI_HEAD_UI_PANEL = "UI-HeadUIPanel.prefab";
  static constexpr const char* UI_RECONNECT = "UI-Reconnect.prefab";
  static constexpr const char* _UI_MAIN = "UI-Main2.prefab";            // NOLINT(bugprone-reserved-identifier)
  static constexpr const char* _UI_MAIN_Exam = "UI-Main2_Exam.prefab";  // NOLINT(bugprone-reserved-identifier)
  static constexpr const char* UI_ChangeJobSucceed = "UI-ChangeJobSucceed.prefab";
  static constexpr const char* UI_QuestPanel = "UI-QuestPanel.prefab";
  static constexpr const char* UI_DIALOGUE = "UI-Dialogue.prefab";
  static constexpr const char* UI_SCENARIO_GUIDE_PANEL = "UI-ScenarioGuidePanel.prefab";
  static constexpr const char* UI_ScreenLock = "UI-ScreenLock.prefab";
  static constexpr const char* UI_KickPanel = "UI-KickPanel.prefab";
  static constexpr const char* UI_CDNUpdateResPanel = "UI-CDNUpdateResPanel.prefab";
  static constexpr const char* UI_BAGPAGE = "UI-BagPage.prefab";
  static constexpr const char* UI_SKILL = "UI-Skill.prefab";

  static const char* UI_MAIN() { return _UI_MAIN; }
};

}  // namespace velmora
