/*
 * Gives the asset tests real bundle files and a way to wait for what is in them. A test packages
 * bundles, requests assets through the shared ResourceMgr and runs frames until the callbacks have
 * filled answers. Each frame steps the host and then updates the manager.
 */
#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "engine/assets/resource_mgr.h"
#include "engine/cache/asset_bundle_group.h"
#include "engine/cache/loader_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/assets/container.h"
#include "host/device/files.h"
#include "support/host_test.h"

namespace velmora {

/// Packages bundles and requests what is in them.
class BundlesTest : public HostTest {
 protected:
  BundlesTest() { manager.UseAssetBundleLoadFromFile = true; }

  /// The ending decides what an asset is: ".prefab" a template, ".level" a level, else a text that holds its own name.
  void Package(const std::string& name, const std::vector<std::string>& assets,
               const std::vector<std::string>& needs = {}, int size = 1000) {
    host::ContainerWriter file;
    for (const std::string& asset : assets) {
      if (asset.ends_with(".prefab")) {
        file.Add(host::AssetKind::Template, asset, "{}");
      } else if (asset.ends_with(".level")) {
        file.Add(host::AssetKind::Level, asset, R"({"nodes": [{"name": "terrain"}]})");
      } else {
        file.Add(host::AssetKind::Text, asset, asset);
      }
      // Registering makes the bundle known, so it has to come before GetBundle(name) below. A new
      // bundle with needs must therefore have at least one asset.
      manager.RegisterBundleIdx(asset, name, size);
    }
    for (const std::string& needed : needs) manager.GetBundle(name)->DependsOn().Add(needed);
    host::WriteFile(host::Places().packaged + "/" + name, file.Take());
  }

  void Update(int frames = 1) {
    for (int i = 0; i < frames; ++i) {
      Step();
      manager.Update();
    }
  }
  bool UpdateUntil(const std::function<bool()>& done) {
    return StepUntil([&] {
      manager.Update();
      return done();
    });
  }

  /// Notes what arrives as "name" or "name missing".
  AssetCallback Note() {
    return [this](const std::string& name, const Ref<host::Object>& asset) {
      // A missing asset adds an entry to both lists too, so answers[i] and objects[i] belong
      // together as long as only this callback writes to them.
      answers.push_back(name + (asset ? "" : " missing"));
      objects.push_back(asset);
    };
  }
  void Get(const std::string& name, LoadPriority priority = LoadPriority::Default) {
    bundles.GetAsset(name, Note(), priority);
  }
  // Counts from the start of the test, not from the last call: after two answers, Answered(3)
  // waits for one more.
  bool Answered(size_t count) {
    return UpdateUntil([&] { return answers.size() >= count; });
  }

  ResourceMgr& manager = ResourceMgr::Instance();
  AssetBundleGroup& bundles = manager.AssetBundleGroup();
  std::vector<std::string> answers;
  std::vector<Ref<host::Object>> objects;
};

}  // namespace velmora
