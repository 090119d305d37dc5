#include "engine/root/object_res.h"

#include "bundles_test.h"
#include "engine/root/root_core.h"

namespace velmora {
namespace {

/// Objects over packaged bundles, in the resource editor's mode: nothing is compared or downloaded.
class ObjectResTest : public BundlesTest {
 protected:
  ObjectResTest() {
    Package("creatures.bundle", {"wolf.prefab", "bear.prefab", "notes.txt"});
    RootCore::Start(host::Node::Create("main"), {}, true);
  }
  template <class T>
  std::shared_ptr<T> New(const std::string& name) {
    const auto object = std::make_shared<T>(name);
    object->OnResLoaded = [this] { ++loaded; };
    object->Load();
    return object;
  }
  bool Until(const ObjectRes& object, ResStatus status) {
    return StepUntil([&] { return object.ResStatus() == status; });
  }
  int loaded = 0;
};

TEST_F(ObjectResTest, LoadsItsAssetOnce) {
  const auto wolf = New<GameObjectRes>("wolf.prefab");
  EXPECT_EQ(wolf->ResStatus(), ResStatus::WAIT);
  wolf->Load();
  ASSERT_TRUE(Until(*wolf, ResStatus::OK));
  EXPECT_EQ(wolf->GameObject()->Name(), "wolf copy");
  EXPECT_EQ(wolf->Object(), wolf->GameObject());
  wolf->Load();
  Step(10);
  EXPECT_EQ(loaded, 1);

  const auto notes = New<ObjectRes>("notes.txt"), nameless = New<ObjectRes>("");
  EXPECT_TRUE(Until(*notes, ResStatus::OK));
  EXPECT_EQ(nameless->ResStatus(), ResStatus::NONE);
  EXPECT_TRUE(Until(*New<GameObjectRes>("notes.txt"), ResStatus::ERROR));  // no scene object
}

TEST_F(ObjectResTest, AnotherNameGivesTheAssetBack) {
  const auto wolf = New<GameObjectRes>("wolf.prefab");
  wolf->Name("bear.prefab");
  EXPECT_EQ(wolf->ResStatus(), ResStatus::NONE);
  Step(10);
  EXPECT_EQ(loaded, 0);
  wolf->Load();
  ASSERT_TRUE(Until(*wolf, ResStatus::OK));
  const Ref<host::Node> bear = wolf->GameObject();
  EXPECT_EQ(bear->Name(), "bear copy");
  wolf->Name("bear.prefab");
  EXPECT_EQ(wolf->GameObject(), bear);
  wolf->Name("wolf.prefab");
  EXPECT_FALSE(wolf->GameObject());
  EXPECT_FALSE(bear->Active());
  EXPECT_EQ(manager.AssetBundleGroup().Cache().GetAssetInCache("bear.prefab")->Reference(), 0);
}

TEST_F(ObjectResTest, NothingArrivesForOneThatIsGone) {
  const auto wolf = New<GameObjectRes>("wolf.prefab");
  const Ref<GameObjectRes> seen = wolf.get();
  wolf->Destroy();
  EXPECT_FALSE(seen);
  EXPECT_TRUE(Until(*New<GameObjectRes>("bear.prefab"), ResStatus::OK));
  EXPECT_EQ(wolf->ResStatus(), ResStatus::DESTROYED);
  EXPECT_EQ(loaded, 1);
  EXPECT_THROW(wolf->Load(), std::logic_error);
  EXPECT_THROW(wolf->Reload(), std::logic_error);
  EXPECT_THROW(wolf->Name("bear.prefab"), std::logic_error);
}

TEST_F(ObjectResTest, ALevelsEndTakesItsRequest) {
  const auto wolf = New<GameObjectRes>("wolf.prefab");
  wolf->OnLeaveScene();
  EXPECT_EQ(wolf->ResStatus(), ResStatus::NONE);
  Step(10);
  EXPECT_EQ(loaded, 0);
  wolf->Load();
  ASSERT_TRUE(Until(*wolf, ResStatus::OK));
  wolf->OnLeaveScene();
  EXPECT_EQ(wolf->ResStatus(), ResStatus::OK);
}

TEST_F(ObjectResTest, TakesAnObjectInPlaceOfLoadingOne) {
  const auto wolf = New<GameObjectRes>("wolf.prefab");
  const Ref<host::Node> own = host::Node::Create("own");
  wolf->GameObject(own);
  EXPECT_EQ(wolf->ResStatus(), ResStatus::OK);
  Step(20);
  EXPECT_EQ(wolf->GameObject(), own);
  EXPECT_FALSE(host::FindNode("wolf copy"));
}

}  // namespace
}  // namespace velmora
