/*
 * Declares a chainable builder for request bodies made of string pairs, and the header that goes
 * with them. The adding methods return the builder itself, so calls can be strung together before
 * `ToString` or `Build` reads the result.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "base/bytes.h"
#include "base/ordered.h"

namespace velmora::Game {

/// Builds the JSON body of a request to the entry and server-list services.
class WWWPostDataBuilder {
 public:
  static constexpr const char* PLATFORM_ID = "platformId";
  static constexpr const char* CHANNEL = "channel";
  static constexpr const char* ACCOUNT = "account";
  static constexpr const char* DEVICE = "device";
  static constexpr const char* VERSION_TAG = "versiontag";
  static constexpr const char* PLATFORM = "platform";
  static constexpr const char* VERSION_MODE = "versionmode";
  static constexpr const char* APP_ID = "appId";
  // Neither setter writes this key; it gets into the body only through `Add` or `dataDict`.
  static constexpr const char* AREA = "area";

  /// A repeated key replaces its value.
  WWWPostDataBuilder& Add(const std::string& key, const std::string& value);
  // Shares the keys "platformId" and "channel" with `SetServerListInfo`; with both on one builder,
  // the later call decides these two.
  WWWPostDataBuilder& SetClientInfo(const std::string& pid, const std::string& channel);
  WWWPostDataBuilder& SetServerListInfo(const std::string& account, const std::string& device, const std::string& zone,
                                        const std::string& channel, const std::string& versionTag,
                                        const std::string& platform, const std::string& versionMode,
                                        const std::string& identifier);

  std::string ToString() const;
  Bytes Build() const;

  // Reading the result doesn't empty it, so a builder used again still carries its earlier pairs.
  OrderedMap<std::string, std::string> dataDict;
};

struct WWWHeaderBuilder {
  static std::vector<std::pair<std::string, std::string>> GetJsonHeader();
};

}  // namespace velmora::Game
