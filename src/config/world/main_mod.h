#pragma once

#include <map>
#include <string>
#include <vector>

#include "app/common/base_module.h"

namespace velmora::Game {

/// What everybody wants to know without asking the scripts: where the player is, his level, which screens are up.
class MainMod : public BaseModule {
 public:
  static inline Ref<MainMod> Instance;  // from its start on

  void Start() override;
  bool EnableInCurrentState() override;

  void OnEnterStage(int curSN, int lastSN);
  void ClearData() { IsDataInitd = false; }
  void SetLevel(int lv) { Level = lv; }
  // The scripts call these; the hub's slots of the same names are not connected.
  void SetIsCreatingRole(bool bCreating) { IsCreatingRole = bCreating; }
  void SetIsShowLoading(bool bShow) { IsShowLoading = bShow; }

  bool IsDataInitd = false;  // the player's data is complete; the scripts set it
  int Level = 0;
  int CurStageSN = 0, CurStageType = 0;
  bool IsCreatingRole = false, IsShowLoading = false;
  /// The frames whose lazy pictures fade in, each with the widgets concerned; none named: all of them.
  std::map<std::string, std::vector<std::string>, std::less<>> UIFadeoutDic;
};

}  // namespace velmora::Game
