/*
 * Collects string pairs in one dictionary and turns them into a request body. The two grouped
 * setters go through `Add`, so a later value for the same key wins, whichever setter wrote it.
 * `ToString` writes the dictionary as a JSON object, and `Build` copies that text into bytes.
 */
#include "app/post_data.h"

#include <nlohmann/json.hpp>

#include "base/json.h"

namespace velmora::Game {

WWWPostDataBuilder& WWWPostDataBuilder::Add(const std::string& key, const std::string& value) {
  dataDict[key] = value;
  return *this;
}

WWWPostDataBuilder& WWWPostDataBuilder::SetClientInfo(const std::string& pid, const std::string& channel) {
  return Add(PLATFORM_ID, pid).Add(CHANNEL, channel);
}

// The arguments are plain strings, so a swapped pair still compiles. `zone` is the one stored
// under "platformId", while `platform` goes under "platform".
WWWPostDataBuilder& WWWPostDataBuilder::SetServerListInfo(const std::string& account, const std::string& device,
                                                          const std::string& zone, const std::string& channel,
                                                          const std::string& versionTag, const std::string& platform,
                                                          const std::string& versionMode,
                                                          const std::string& identifier) {
  return Add(ACCOUNT, account)
      .Add(DEVICE, device)
      .Add(PLATFORM_ID, zone)
      .Add(CHANNEL, channel)
      .Add(VERSION_TAG, versionTag)
      .Add(PLATFORM, platform)
      .Add(VERSION_MODE, versionMode)
      .Add(APP_ID, identifier);
}

std::string WWWPostDataBuilder::ToString() const {
  // Starting from an object makes an empty builder give `{}` and not `null`.
  Json body = Json::object();
  for (const auto& [key, value] : dataDict) body[key] = value;
  return json::Write(body);
}

Bytes WWWPostDataBuilder::Build() const {
  const std::string text = ToString();
  return Bytes(text.begin(), text.end());
}

std::vector<std::pair<std::string, std::string>> WWWHeaderBuilder::GetJsonHeader() {
  return {{"Content-type", "application/json"}};
}

}  // namespace velmora::Game
