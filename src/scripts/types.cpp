#include "scripts/types.h"

#include "scripts/board_logic.h"
#include "scripts/connection_notice.h"
#include "scripts/download_question.h"
#include "scripts/login_logic.h"
#include "scripts/login_module.h"
#include "scripts/name_plate.h"
#include "scripts/pc_login_module.h"
#include "scripts/screen_lock_logic.h"
#include "scripts/script_messages.h"
#include "scripts/stage_module.h"
#include "scripts/zorvik_game.h"

namespace velmora {

void DescribeScripts() {
  if (Types::Of(typeid(Game::ZorvikGame))) return;
  Game::ZorvikGame::Describe();
  Game::Message::MsgParser::Describe();
  Game::Login::LoginModule::Describe();
  Game::Stage::StageModule::Describe();
  Game::Login::PcLoginModule::Describe();
  Game::UI::CharacterItem::Describe();
  Game::UI::LoginLogic::Describe();
  Game::UI::NamePlate::Describe();
  Game::UI::ScreenLockLogic::Describe();
  Game::UI::ConnectionNotice::Describe();
  Game::UI::BoardLogic::Describe();
  Game::UI::DownloadQuestion::Describe();
}

}  // namespace velmora
