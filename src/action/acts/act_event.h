#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>

#include "action/acts/act_component.h"

namespace velmora::Engine::Implement {

/// Tells the game that something is due: see `EngineDelegate::OnActEvent`.
class ActEvent : public ActComponent {
 public:
  // The act's text.
  std::string EventName, EventParam;
  /// The game also hears of the end, with `fired` false: three times when it never was due, else twice.
  bool DestoryRun = false;

  /// What the game understands, with descriptions for the editor of acts.
  static constexpr std::array<std::pair<std::string_view, std::string_view>, 14> arrayEvent{{
      {"ActEvent", "ActEvent"},
      {"GeneralEvent", "GeneralEvent"},
      {"ChainSkillEvent", "触发下一个连续技"},
      {"Chat", "对话气泡"},
      {"Pause", "暂停战斗"},
      {"BossCamera", "切换到Boss视角"},
      {"HideWeapon", "隐藏武器"},
      {"ShowWeapon", "显示武器"},
      {"LensDistortionBlur", "镜头模糊"},
      {"ChromaticAberration", "镜头色差"},
      {"CameraPathAnimation", "技能大招镜头"},
      {"CameraShake", "大招震屏"},
      {"HideMainUI", "隐藏MainUI"},
      {"HideHero", "隐藏主角"},
  }};

  Engine::ActType ActType() const override { return Engine::ActType::Event; }
  void OnTrigger() override;
  static void Describe();

 private:
  void TellEnd() override;
};

}  // namespace velmora::Engine::Implement
