#include <set>

#include "app/common/game_config.h"
#include "app/main.h"
#include "core/debug_log.h"
#include "host/device/device.h"
#include "host/web/web.h"
#include "platform/platform_sdk.h"

namespace velmora {

namespace {

Routine SendReport(std::string address) {
  const host::WebRequest answer = co_await host::Web().Get(address);
  if (!answer.Error().empty()) D::error(answer.Error());
}

}  // namespace

void D::bilog(int step) {
  static std::set<int> biStepSet;
  if (!biStepSet.insert(step).second || GameConfig::BIUrl.empty()) return;  // not every game has such a service
  const host::DeviceState& device = host::Device();
  std::string address =
      Format("{0}step={1}&deviceId={2}&deviceType={3}&clientChannel={4}&clientVersion={5}&account={6}&serverId={7}",
             GameConfig::BIUrl, step, device.id, device.model, GameConfig::Channel, device.version,
             PlatformSDK::Instance().Uid(), GameConfig::serverID);
  std::erase(address, ' ');
  Main::Inst->Run(SendReport(std::move(address)));
}

}  // namespace velmora
