#pragma once

#include <map>
#include <set>
#include <string>

namespace velmora {

/// The stages of a bundle request, for tools. Nothing reports them.
struct ABProEvent {
  static constexpr int Start = 1;
  static constexpr int WWStart = 2;
  static constexpr int WWFinish = 3;
  static constexpr int ResourceReady = 4;
  static constexpr int AssetLoadStart = 5;
  static constexpr int AssetLoadFinish = 6;
  static constexpr int End = 7;
};

/// Room for tools that count what is asked for. Nothing fills the tables, and the marks do nothing.
struct BundleDebugger {
  static inline std::map<std::string, int> assetDic, bundleDic;
  static inline std::set<std::string> assetBundles;

  static void MarkGetAsset(const std::string& /*assetName*/, const std::string& /*bundleName*/) {}
  static void MarkGetBundle(const std::string& /*bundleName*/) {}
};

}  // namespace velmora
