/*
 * Checks how packaged bundles are chosen and copied into the player's own folder. Names are queued
 * first, then one call starts the copy, and stepping the host completes it and makes the resource
 * service ready; after that a further copy is refused.
 */
#include "engine/update/native_bundles.h"

#include <gmock/gmock.h>

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/device/files.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class NativeBundlesTest : public HostTest {
 protected:
  const std::string packaged = host::Places().packaged + "/", persistent = host::Places().persistent + "/";
  NativeBundles& bundles = ResourceMgr::Instance().NativeBundles();
};

TEST_F(NativeBundlesTest, ListsWhatTheServerStillUsesAndThePlayerLacks) {
  OrderedMap<std::string, BundleMapItem> here, server;
  // Of the five names just a passes: b has another final name on the server, c has none, d is
  // stored already and "none" is unknown to the server.
  for (const char* name : {"a", "b", "c", "d"}) here[name].FinalName = server[name].FinalName = name;
  here["none"].FinalName = "none";
  server["b"].FinalName = "b_2";
  here["c"].FinalName = server["c"].FinalName = "";
  host::WriteFile(persistent + "d", {});
  EXPECT_THAT(NativeBundles::GetCheckNativeList(here, server), ElementsAre(packaged + "a"));
}

TEST_F(NativeBundlesTest, TheCopyMakesTheServiceReady) {
  EngineDelegateCore::iOSDecryptKey = 9;
  Bytes scrambled = {'a', 'b', 'c'};
  Scramble(scrambled, 9);
  host::WriteFile(packaged + "deep/a_1.bundle", scrambled);
  host::WriteFile(persistent + "there.bundle", {});
  int started = 0;
  EngineDelegateCore::OnNativeCopyFileStart = [&] { ++started; };

  // The target exists already, so nothing is queued and the copy does not start.
  bundles.AddCheckNativeList("there.bundle", "a_1.bundle");
  EXPECT_FALSE(bundles.DoNativeFileCopy());
  bundles.AddCheckNativeList("b.bundle", "b_1.bundle");
  bundles.AddCheckNativeList("../a.bundle", "a_1.bundle");
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("no key:b_1.bundle", "This is no file name: ../a.bundle"));
  // The source lies in a subfolder but is found by its file name alone, and it is stored as
  // a.bundle, unscrambled with key 9 to "abc".
  bundles.AddCheckNativeList("a.bundle", "a_1.bundle");
  ASSERT_TRUE(bundles.DoNativeFileCopy());
  // Starting the copy is not enough: the service becomes ready in a later step.
  EXPECT_FALSE(ResourceMgr::Instance().HasInitialized);
  EXPECT_TRUE(StepUntil([] { return ResourceMgr::Instance().HasInitialized; }));
  EXPECT_EQ(host::ReadTextFile(persistent + "a.bundle"), "abc");
  EXPECT_EQ(started, 1);
  bundles.AddCheckNativeList("c.bundle", "a_1.bundle");
  EXPECT_FALSE(bundles.DoNativeFileCopy());  // too late
}

}  // namespace
}  // namespace velmora
