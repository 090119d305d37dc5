#include "host/scene/levels.h"
#include "core/services/vector_util.h"
#include "engine/audio/audio_mgr.h"
#include "engine/cache/asset.h"
#include "engine/root/engine_delegate_core.h"
#include "host/draw/camera.h"
#include "host/media/sound.h"
#include "protocol/msg/common.h"
#include "render/light/environment_area.h"
#include "render/light/light_face_effect.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/terrain/terrain_behaviour.h"
#include "scene/level/scene_config.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class SceneLevelsTest : public SceneTest {
 protected:
  SceneLevelsTest() {
    Scene().OnEnterScene([this] { events.push_back("enter " + host::Scenes().Active()->Name()); });
    Scene().OnDynamicLoadedOk([this] { events.push_back("complete"); });
    Scene().OnLeaveScene([this] { events.push_back("leave"); });
  }
  std::vector<std::string> events;
};

TEST_F(SceneLevelsTest, OneLevelFollowsTheOther) {
  ASSERT_TRUE(EnterLevel("village"));
  EXPECT_EQ(Scene().Terrain()->Name(), "terrain");
  EXPECT_EQ(Scene().GetHeight(1, 1, 20), 0);
  ASSERT_TRUE(EnterLevel("cave"));
  EXPECT_EQ(Scene().GetHeight(1, 1, 20), 5);
  Scene().leaveScene();
  EXPECT_FALSE(Scene().Terrain());
  EXPECT_THAT(events, ElementsAre("leave", "enter village", "complete", "leave", "enter cave", "complete", "leave"));
}

TEST_F(SceneLevelsTest, ListenersThatFailDontStopTheChange) {
  Scene().OnLeaveScene([] { throw std::runtime_error("no farewell"); });
  Scene().OnEnterScene([] { throw std::runtime_error("no guide"); });
  Scene().OnDynamicLoadedOk([this] {
    events.push_back("complete");
    throw std::runtime_error("no curtain");
  });
  for (const bool beside : {false, true}) {
    beside ? Scene().LoadSceneAsync("village") : Scene().LoadScene("village");
    events.clear();
    EXPECT_TRUE(StepUntil([&] { return !events.empty(); }));
    EXPECT_THAT(TakeLog(host::LogKind::Exception),
                ElementsAre(HasSubstr("no farewell"), HasSubstr("no guide"), HasSubstr("no curtain")));
  }
}

TEST_F(SceneLevelsTest, TheViewStaysUntilTheNextLevelIsThere) {
  ASSERT_TRUE(EnterLevel("cave"));
  ASSERT_TRUE(StepUntil([] { return static_cast<bool>(host::FindNode("hills")); }));
  Scene().LoadSceneAsync("village");
  EXPECT_TRUE(StepUntil([] { return host::Scenes().Active()->Name() == "village" || !host::FindNode("hills"); }));
  EXPECT_EQ(host::Scenes().Active()->Name(), "village");
}

TEST_F(SceneLevelsTest, TheNavigationMeshIsGivenBackOnceTheGroundIsMadeOfIt) {
  Scene().LoadScene("village");
  ASSERT_TRUE(StepUntil([&] { return static_cast<bool>(Scene().Terrain()); }));
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains("scenelog 03 OnNavmeshLoaded"));
  const Asset* mesh = RootCore::ResMgr()->GetAssetDirect("navmesh_village.bytes");
  EXPECT_TRUE(!mesh || mesh->HasNoReference());
}

TEST_F(SceneLevelsTest, ALevelThatLoadsBesideTheOtherTellsItsSteps) {
  ASSERT_TRUE(EnterLevel("village"));
  TakeLog(host::LogKind::Error);
  events.clear();
  Scene().LoadSceneAsync("cave", true, false);
  ASSERT_TRUE(StepUntil([&] { return !events.empty(); }));
  Step();
  EXPECT_EQ(host::Scenes().Count(), 1);
  EXPECT_EQ(Scene().GetHeight(1, 1, 20), 5);
  EXPECT_THAT(events, ElementsAre("enter cave", "complete"));
  const std::vector<std::string> lines = TakeLog(host::LogKind::Error);
  EXPECT_EQ(lines.front(), "scenelog 01 GoGetAsset :cave  navmesh is:__navmesh_cave.bytes");
  EXPECT_THAT(lines, Contains("scenelog 03 OnNavmeshLoaded"));
}

TEST_F(SceneLevelsTest, TheLastOrderedLevelIsTheOneThatStays) {
  ASSERT_TRUE(EnterLevel("village"));
  const auto isOnlyLevel = [](const std::string& name) {
    const host::Levels& levels = host::Scenes();
    return levels.At(0)->Name() == name && (levels.Count() == 1 || levels.At(1)->Name() == name + "_LOD_1");
  };
  const auto settles = [&](const std::string& name) {
    EXPECT_TRUE(StepUntil(
        [&] { return isOnlyLevel(name) && Scene().Terrain() && !RootCore::ResMgr()->IsLoadingAddtiveScene(); }));
    Step(8);
    EXPECT_TRUE(isOnlyLevel(name) && Scene().Terrain());
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("enter " + name, "complete"));
    EXPECT_EQ(Scene().GetHeight(1, 1, 20), name == "cave" ? 5 : 0);
  };
  Scene().LoadSceneAsync("village");
  events.clear();
  settles("village");  // anew

  // Each order in each stage of the one before.
  for (int frames = 0; frames < 12; ++frames) {
    for (const bool first : {true, false}) {
      SCOPED_TRACE(std::to_string(frames) + (first ? " frames after one beside" : " frames after another"));
      first ? Scene().LoadSceneAsync("cave") : Scene().LoadScene("cave");
      Step(frames);
      Root::QualityMgr().MidQuality();  // the distance of the level that is left isn't loaded any more
      first ? Scene().LoadScene("village") : Scene().LoadSceneAsync("village");
      events.clear();
      settles("village");
      Scene().LoadSceneAsync("village");
      Step(frames);
      Scene().LoadSceneAsync("cave");
      events.clear();
      settles("cave");
    }
  }
}

TEST_F(SceneLevelsTest, EntitiesGoWithTheGameFromLevelToLevel) {
  ASSERT_TRUE(EnterLevel("village"));
  const Ref<Entity> wolf = NewEntity("wolf.prefab"), late = NewEntity("wolf.prefab"), torch = NewEntity("spark.prefab");
  ASSERT_TRUE(Load(*wolf));
  ASSERT_TRUE(Load(*torch));
  torch->Parent(Scene().Terrain());
  torch->Parent(nullptr);
  late->Load();
  const Ref<IEntity> spark = Scene().AddEffect("spark_low.prefab", {}, Quat(), 1, 0.5f);
  spark->Load();
  Scene().LoadScene("cave", false);
  EXPECT_EQ(late->ResStatus(), ResStatus::NONE);  // its request went with the level
  ASSERT_TRUE(StepUntil([&] { return static_cast<bool>(Scene().Terrain()); }));
  EXPECT_TRUE(wolf->GameObject());
  EXPECT_TRUE(torch->GameObject());
  EXPECT_FALSE(spark) << "its time would never begin";
  EXPECT_EQ(Scene().EffectCount(), 0);
  EXPECT_TRUE(Load(*late));
}

TEST_F(SceneLevelsTest, ALevelWithoutGroundIsNotEntered) {
  host::AddLevel("void", [] {});
  host::Scenes().Load("void", host::LoadMode::Single);
  Step(2);
  EXPECT_FALSE(Scene().Terrain());
  EXPECT_THAT(events, ElementsAre());
}

TEST_F(SceneLevelsTest, PartsThatTheLevelLoadsByItselfAreWaitedFor) {
  const auto enter = [this](const char* name, bool hasCells) {
    host::AddLevel(name, [hasCells] {
      host::Node::Create("terrain");
      const Ref<host::Node> ground = host::Node::Create("TerrainX");
      if (hasCells) ground->Add<TerrainBehaviour>();
    });
    host::Scenes().Load(name, host::LoadMode::Single);
    Step(2);
  };
  enter("mine_pack", true);
  EXPECT_THAT(events, ElementsAre("enter mine_pack"));
  Scene().NotifyLoadDynamicFinished();
  EXPECT_THAT(events, ElementsAre("enter mine_pack", "complete"));
  enter("shaft_pack", false);  // there is nobody to wait for
  EXPECT_THAT(events, ElementsAre("enter mine_pack", "complete", "enter shaft_pack", "complete"));
}

TEST_F(SceneLevelsTest, LinkedScenesAreWaitedFor) {
  host::AddLevel("coast", [] {
    const Ref<host::Node> terrain = host::Node::Create("terrain");
    for (const char* name : {"bay", "reef"}) host::Node::Create(name, terrain)->Add<DynamicLinkedArea>();
  });
  host::Scenes().Load("coast", host::LoadMode::Single);
  Step(2);
  Scene().NotifyLoadDynamicFinished();
  EXPECT_THAT(events, ElementsAre("enter coast"));
  Scene().NotifyLoadDynamicFinished();
  EXPECT_THAT(events, ElementsAre("enter coast", "complete"));
}

TEST_F(SceneLevelsTest, TheQualityGoesToTheLightingAndTheDistance) {
  ASSERT_TRUE(EnterLevel("cave"));
  ASSERT_TRUE(StepUntil([] { return static_cast<bool>(host::FindNode("hills")); }));
  const Ref<host::Node> hills = host::FindNode("hills");
  const Ref<LightFaceEffect> light = host::Camera::Main()->Self().Add<LightFaceEffect>();
  Root::QualityMgr().LowQuality();
  Root::QualityMgr().SetLODQuality(TerrainQualityLevel::Mid);
  EXPECT_EQ(Root::QualityMgr().CurQualityType(), QualityType::Low);
  EXPECT_EQ(light->mRenderQuality, TerrainQualityLevel::Low);
  EXPECT_EQ(light->mLODQuality, TerrainQualityLevel::Mid);
  EXPECT_TRUE(StepUntil([&] { return host::FindNode("hills") && !hills; }));
  EXPECT_EQ(Scene().GetHeight(1, 1, 20), 5);
  for (int change = 0; change < 8; ++change) {  // in every stage of the load before
    Root::QualityMgr().LowQuality();
    Step(change / 2);
  }
  EXPECT_TRUE(StepUntil([&] { return static_cast<bool>(host::FindNode("hills")); }));
  Step(8);
  EXPECT_EQ(host::Scenes().Count(), 2);

  Scene().LightBrightness(0.5f);
  EXPECT_EQ(light->curLight, 0.5f);
}

TEST_F(SceneLevelsTest, TheLevelLooksToTheHero) {
  ASSERT_TRUE(EnterLevel("village"));
  const Ref<LightFaceEffect> light = host::Camera::Main()->Self().Add<LightFaceEffect>();
  EngineDelegateCore::NeedDynamicLinkedArea = true;
  const Ref<TerrainBehaviour> ground = Scene().Terrain()->Add<TerrainBehaviour>();
  const Ref<DynamicLinkedArea> area = Scene().Terrain()->Add<DynamicLinkedArea>();
  const Ref<EnvironmentArea> mist = Scene().Terrain()->Add<EnvironmentArea>();
  std::vector<Ref<host::Node>> told;
  Scene().SetHeroGameObj([&](const Ref<host::Node>& hero) {
    told.push_back(hero);
    if (told.size() == 1) throw std::runtime_error("no guide");
  });

  const Ref<Entity> wolf = NewEntity("wolf.prefab"), spark = NewEntity("spark.prefab");
  Scene().SetHero(wolf);
  Scene().SetHero(wolf);
  EXPECT_TRUE(told.empty());
  ASSERT_TRUE(Load(*wolf));
  EXPECT_THAT(told, ElementsAre(wolf->GameObject()));
  EXPECT_EQ(light->LookAtTarget(), wolf->GameObject());
  EXPECT_EQ(ground->Hero(), wolf->GameObject());
  EXPECT_EQ(area->Hero, wolf->GameObject());
  EXPECT_THAT(TakeLog(host::LogKind::Exception), ElementsAre(HasSubstr("no guide")));
  EnvironmentArea::SetTarget(wolf->GameObject());

  Scene().RemoveHeroLoadListener();
  wolf->Reload();
  ASSERT_TRUE(Load(*spark));
  ASSERT_TRUE(Load(*wolf));
  EXPECT_EQ(told.size(), 1U);
  Scene().SetHero(spark);  // it is there already
  EXPECT_EQ(told.back(), spark->GameObject());
  EXPECT_EQ(mist->target, spark->GameObject());
  mist->target = Scene().Terrain();  // somebody's choice
  Scene().SetHero(wolf);
  EXPECT_EQ(mist->target, Scene().Terrain());
  Scene().SetHero(Ref<IEntity>());
  EXPECT_FALSE(Scene().Hero);

  Scene().SetHeroGameObj([&](const Ref<host::Node>&) { Scene().DelEntity(Scene().Hero); });
  Scene().SetHero(wolf);
  EXPECT_FALSE(wolf);
}

TEST_F(SceneLevelsTest, NewArrivalsStandOnTheGround) {
  EXPECT_EQ(Scene().GetBornPoint(), Vec3());
  ASSERT_TRUE(EnterLevel("cave"));
  EXPECT_EQ(Scene().GetBornPoint(), Vec3());
  Scene().Terrain()->Add<SceneConfig>()->BornPoint = {1, 50, 2};
  EXPECT_EQ(Scene().GetBornPoint(), Vec3(1, 5, 2));
}

TEST_F(SceneLevelsTest, TheGroundIsFoundFromAboveAndThroughTheCamera) {
  ASSERT_TRUE(EnterLevel("cave"));
  Vec3 place(3, -100, 4), normal;
  EXPECT_TRUE(Scene().CheckPositonByRayCast(place, normal));
  EXPECT_EQ(place, Vec3(3, 5, 4));
  EXPECT_EQ(normal, Vec3(0, 1, 0));
  place = {3, 4, 4};
  EXPECT_FALSE(Scene().CheckPositonByRayCastCustom(place, normal));
  place = {300, 0, 0};
  EXPECT_FALSE(Scene().CheckPositonByRayCast(place));
  EXPECT_EQ(place, Vec3(300, 0, 0));
  EXPECT_EQ(Scene().GetHeight(300, 0, 7), 7);
  EXPECT_EQ(Scene().GetHeight(0, 0, -96), -96);  // the ground is more than 100 above

  const std::vector<msg::DVector3> servers = {VectorUtil::SceneV3toV3({1, 2, 3}), VectorUtil::SceneV3toV3({99, 2, 3})};
  EXPECT_THAT(VectorUtil::V3toSceneV3(servers), ElementsAre(Vec3(1, 5, 3), Vec3(99, 2, 3)));
  EXPECT_EQ(VectorUtil::V2toSceneV3(1, 3), Vec3(1, 5, 3));

  const Ref<host::Camera> camera = host::Node::Create("eye")->Add<host::Camera>();
  camera->Self().Position({0, 15, 0});
  camera->Self().Rotation(LookRotation({0, -1, 0}, {0, 0, 1}));
  EXPECT_TRUE(Engine::Implement::Scene::GetIntersectTerrainPos(*camera, {960, 540}, place, normal));
  EXPECT_TRUE(Near(place.y, 5));
  EXPECT_LT(glm::length(place - Vec3(0, 5, 0)), 0.001f);
}

TEST_F(SceneLevelsTest, MusicPlaysUntilItIsChanged) {
  const auto plays = [this](const std::string& name) {
    return StepUntil([&] {
      const auto sources = Root::Context()->GetAll<host::AudioSource>();
      return std::any_of(sources.begin(), sources.end(),
                         [&](const auto& source) { return source->Playing() && source->clip->Name() == name; });
    });
  };
  Scene().AddBackgroundMusic("song.ogg");
  Scene().leaveScene();  // before it has come
  Scene().AddBackgroundMusic("song.ogg");
  EXPECT_TRUE(plays("song"));
  EXPECT_TRUE(Scene().IsPlayingBackgroundMusic());
  EXPECT_EQ(Root::Context()->GetAll<host::AudioSource>().size(), 1U);
  Step(1, 10);
  Scene().AddBackgroundMusic("march.ogg", true, true);
  EXPECT_TRUE(plays("march"));
  Scene().RemoveBackgroundMusic(false);
  EXPECT_FALSE(Scene().IsPlayingBackgroundMusic());

  // A piece that has ended can be played again, and what plays on its source is not the music.
  for (int time = 0; time < 2; ++time) {
    Scene().AddBackgroundMusic("song.ogg", false, true);
    EXPECT_TRUE(plays("song"));
    Step(6, 1);
  }
  const Ref<host::AudioSource> march = RootCore::AudioMgr()->AddSound("march.ogg", Root::Context(), true);
  EXPECT_TRUE(plays("march"));
  EXPECT_FALSE(Scene().IsPlayingBackgroundMusic());
  Scene().RemoveBackgroundMusic(false);
  EXPECT_TRUE(plays("march"));
  RootCore::AudioMgr()->RemoveSound(march);
  Step(80);
  for (const auto& source : Root::Context()->GetAll<host::AudioSource>()) EXPECT_FALSE(source->Playing());
}

}  // namespace
}  // namespace velmora
