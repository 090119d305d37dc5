#pragma once

#include "ui/widgets/game_button.h"

namespace velmora {

/// The entry service cannot be reached: try again, or leave.
class NetErrorAlert : public Game::UI::GameUIComponent {
 public:
  void ShowError(const std::string& content) { lbContent->Text(content); }
  void OnInit() override;

  std::shared_ptr<Game::UI::GameLabel> lbContent;
  std::shared_ptr<Game::UI::GameButton> btnRetry, btnCancel;
};

/// Bundle maps that cannot be read: the game ends.
class CDNBundleMapAlert : public Game::UI::GameUIComponent {
 public:
  void SetCDNInfo(int cdnCode);
  void OnInit() override;

  std::shared_ptr<Game::UI::GameButton> btnConfirm;
  std::shared_ptr<Game::UI::GameLabel> lbText;
};

/// Asks before a download.
class CDNUpdateResAlert : public Game::UI::GameUIComponent {
 public:
  void SetUIInfo(int num, int size, Delegate<void(Value)> act, Value data);
  void OnInit() override;

  std::shared_ptr<Game::UI::GameButton> btnConfirm, btnCancel;
  std::shared_ptr<Game::UI::GameLabel> lbText;

 private:
  void Confirm(Ref<host::Node> go);

  Delegate<void(Value)> confirmAction_;
  Value confirmData_;
};

}  // namespace velmora
