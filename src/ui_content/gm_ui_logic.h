#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/frames/ui_logic_base.h"
#include "ui/widgets/game_text.h"

namespace velmora {

class Member;
class Type;

namespace Game::UI {

class GameButton;
class GameTile;

/// One command in the list. Those that are not selected are gray.
class GMItem : public GameLabel {
 public:
  std::string GMName() const { return Text(); }
  void GMName(const std::string& name) { Text(name); }
  bool Selected() const { return selected_; }
  void Selected(bool value);

  int Index = 0;

 private:
  bool selected_ = false;
};

/// One value of the selected command: its name, and what the developer types for it.
class GMField : public GameLabel {
 public:
  std::string Name() const { return Text(); }
  void Name(const std::string& name) { Text(name); }
  std::string GetValue() const { return valueLbl->Text(); }
  void OnInit() override;

  const Member* Field = nullptr;
  std::shared_ptr<GameInputField> valueLbl;
};

/// The developers' screen. Lists every GM request of the protocol (classes named "CSGm...") and every switch of the
/// client (classes derived from `ClientGmObject`) that the type registry holds, and sends or raises the selected one
/// with the values that were typed. A value that doesn't fit is logged, and nothing happens.
class GMUILogic : public UILogicBase {
 public:
  void OnInit() override;

  /// Whether the scripts have carried out the command themselves.
  static bool DealClientGM(const std::string& text);
  /// Asks the scripts for the item of every skill.
  static void OpenAllSkill();

  static void Describe();

 private:
  void InitGms();
  void onGMSelect(Ref<host::Node> go);
  void onSend(Ref<host::Node> go);

  static constexpr const char* tip_ = "请选择命令并添加合适的参数";
  std::vector<const Type*> gmTypes_;
  std::shared_ptr<GameTile> requestList_, fieldList_;
  std::shared_ptr<GameButton> sendButton_;
  std::shared_ptr<GMItem> currentItem_;
  const Type* currentType_ = nullptr;
};

}  // namespace Game::UI
}  // namespace velmora
