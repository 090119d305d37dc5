#include "app/init_game_config.h"

#include "app/common/game_config.h"
#include "app/common/game_state.h"
#include "app/entry_url.h"
#include "engine/assets/www_util.h"

namespace velmora {

Routine InitGameConfig::startInit() {
  host::WebRequest request = WWWUtil::CreateWWW(GameConfig::CONFIG_FILE, true, true, false);
  co_await request;
  GameConfig::ParseConfig(request.Text());
  request.Dispose();
  Game::GameState::EnterState(Game::States::INIT);
  Game::EntryUrlClass::Instance->VettoCheckExamine();
}

}  // namespace velmora
