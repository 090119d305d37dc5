/*
 * Sets up a small world for the client to run against. The sample content is packed twice, once
 * for the web host to serve and once as the program's own files; then the web host is told how to
 * answer the entry, report and server list requests. The web host and the game server are members,
 * so both exist before the constructor's body asks for their ports.
 */
#include "world/sample_world.h"

#include <filesystem>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "app/common/game_config.h"
#include "host/device/files.h"
#include "world/resource_site.h"

namespace velmora {

SampleWorld::SampleWorld(const std::string& folder, const std::map<std::string, std::string>& switches,
                         const std::function<void(const std::string&)>& change)
    : web(folder + "/served") {
  const std::string source = VELMORA_SAMPLE;
  std::string bundles = source + "/bundles";
  if (change) {
    std::filesystem::copy(bundles, folder + "/bundles", std::filesystem::copy_options::recursive);
    // Only the copy is changed, and `bundles` names it from here on for Read.
    change(bundles = folder + "/bundles");
  }
  ResourceSite resources;
  resources.Read(bundles);
  resources.Publish(folder + "/served");
  resources.Package(folder + "/packaged");

  std::optional<std::string> config = host::ReadTextFile(source + "/" + GameConfig::CONFIG_FILE);
  if (!config) throw std::runtime_error("There is no sample in " + source);
  *config += "URL_ENTRY = " + web.Url() + "/entry\n";
  host::WriteFile(folder + "/packaged/" + GameConfig::CONFIG_FILE, AsBytes(*config));
  std::filesystem::copy(source + "/ExtraRes", folder + "/packaged/ExtraRes",
                        std::filesystem::copy_options::overwrite_existing);  // of the loading screen

  nlohmann::json extra = {{"ExamineFinish", "1"}, {"GAME_RES_LEVEL", "2"}, {"BI_URL", web.Url() + "/report?"}};
  // Comes after the defaults, so a switch of the same name replaces its default.
  for (const auto& [name, value] : switches) extra[name] = value;
  // "extConf" is a string that holds JSON, not a nested object.
  const nlohmann::json entry = {{"resAddr", web.Url() + "/"},
                                {"srvAddr", web.Url() + "/servers?account={0}&device={1}"},
                                {"extConf", extra.dump()}};
  web.Answer("/entry", [text = entry.dump()](const host::HttpCall&) { return text; });
  web.Answer("/report", [](const host::HttpCall&) { return ""; });
  const nlohmann::json servers = {{{"name", "Loopback"}, {"ip", "127.0.0.1"}, {"port", game.Port()}}};
  web.Answer("/servers", [text = servers.dump()](const host::HttpCall&) { return text; });
}

}  // namespace velmora
