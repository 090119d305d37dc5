#include "render/layer_def.h"
#include "render/light/environment_area.h"
#include "render/light/light_area.h"
#include "render/light/light_face_effect.h"
#include "render/light/sun_shine.h"
#include "render/light/transparent_area.h"
#include "render/render_test.h"

namespace velmora {
namespace {

using host::Node;

class ZonesTest : public RenderTest {
 protected:
  ZonesTest() {
    lighting = AddMainCamera()->Self().Add<LightFaceEffect>();
    lighting->LookAtTarget(hero);
  }
  static Ref<EnvironmentArea> AddArea(const char* name, Vec3 place) {
    const Ref<Node> node = Node::Create(name);
    node->Position(place);
    const Ref<EnvironmentArea> area = node->Add<EnvironmentArea>();
    area->radius = 20;
    area->radiusCore = 10;
    area->fogEnd = 200;
    area->timeLong = 0.05f;
    return area;
  }
  static float FogEnd() { return host::ShaderGlobals().Float("_FogEnd"); }

  Ref<LightFaceEffect> lighting;
  Ref<Node> hero = Node::Create("hero");
};

TEST_F(ZonesTest, TheLevelTurnsIntoTheAreaOnTheWayIn) {
  const Ref<EnvironmentArea> area = AddArea("swamp", {0, 0, 0});
  area->showEff = Node::Create("mist");
  area->hideEff = Node::Create("sunlight");
  hero->Position({100, 0, 0});
  Step(40);
  EXPECT_EQ(FogEnd(), 100);
  for (const auto& [x, end] : {std::pair(15.f, 150.f), {5.f, 200.f}, {20.5f, 100.f}, {0.f, 200.f}}) {
    hero->Position({x, 0, 0});
    Step(5);
    EXPECT_FLOAT_EQ(FogEnd(), end) << x;
  }
  EXPECT_TRUE(area->showEff->Active());
  EXPECT_FALSE(area->hideEff->Active());

  area->timeLong = 1;
  area->fogEnd = 300;
  area->lightScale = 5;
  Step(4);
  const float before = FogEnd();
  Step();
  EXPECT_GT(FogEnd(), before) << "it blends";
  EXPECT_LT(FogEnd(), 250);
  Step(300);
  EXPECT_NEAR(FogEnd(), 300, 0.6f);
  area->lightScale = 5.005f;
  Step(5);
  EXPECT_EQ(FogEnd(), 300) << "close enough: all values arrive";

  area->timeLong = 0.01f;
  area->Close();
  Step(2);
  EXPECT_EQ(FogEnd(), 100);
  EXPECT_EQ(EnvironmentArea::Open("swamp"), area);
  Step(5);
  EXPECT_EQ(FogEnd(), 300);
  area->Enabled(false);
  Step();
  EXPECT_EQ(FogEnd(), 100);
}

TEST_F(ZonesTest, AnAreaMayBeginAllAtOnce) {
  const Ref<EnvironmentArea> area = AddArea("cave", {});
  area->radius = area->radiusCore = 5;
  hero->Position({5, 0, 0});
  Step(40);
  hero->Position({1, 0, 0});
  Step(5);
  EXPECT_EQ(FogEnd(), 200);
  hero->Position({5.1f, 0, 0});
  Step(5);
  EXPECT_EQ(FogEnd(), 100);
}

TEST_F(ZonesTest, EffectsOfAnAreaEndWithAJumpOutOfIt) {
  const Ref<EnvironmentArea> swamp = AddArea("swamp", {}), lake = AddArea("lake", {10, 0, 0});
  swamp->showEff = lake->showEff = Node::Create("mist");  // areas may share it
  swamp->hideEff = Node::Create("sunlight");
  swamp->hideEff->Active(false);
  Step(40);
  EnvironmentArea::SetTargetPos({25, 0, 0});
  Step();
  EXPECT_TRUE(swamp->showEff->Active() && swamp->hideEff->Active());
  EnvironmentArea::SetTargetPos({100, 0, 0});
  Step();
  EXPECT_FALSE(swamp->showEff->Active());
}

TEST_F(ZonesTest, TheNearestAreaCounts) {
  const Ref<EnvironmentArea> first = AddArea("first", {-5, 0, 0}), second = AddArea("second", {5, 0, 0});
  second->fogEnd = 400;
  Step(40);
  EXPECT_EQ(FogEnd(), 200) << "the older one of equals";
  hero->Position({1, 0, 0});
  Step(5);
  EXPECT_EQ(FogEnd(), 400);
  EnvironmentArea::SetTargetPos(Vec3(NAN));
  Step();
  EXPECT_EQ(FogEnd(), 100) << "outside of all";
  EnvironmentArea::SetTargetPos({-6, 0, 0});
  Step();
  EXPECT_FALSE(lighting->LookAtTarget());
  EXPECT_EQ(FogEnd(), 200);
  EnvironmentArea::SetTarget(hero);
  Step();
  EXPECT_EQ(lighting->LookAtTarget(), hero);
  EXPECT_EQ(FogEnd(), 400);
  host::Destroy(second);
  EnvironmentArea::SetTarget(hero);
  Step();
  EXPECT_EQ(FogEnd(), 200);

  host::DestroyNow(Node::Create("late")->Add<LightFaceEffect>());  // now none is registered
  Step(5);
  EXPECT_EQ(TakeLog(host::LogKind::Error).size(), 1u) << "more than one, and nothing else";
}

TEST_F(ZonesTest, TheNextAreaGoesOnFromWhatIsSeen) {
  const Ref<EnvironmentArea> first = AddArea("first", {-5, 0, 0}), second = AddArea("second", {5, 0, 0});
  first->timeLong = second->timeLong = 1;
  second->fogEnd = 300;
  hero->Position({-14, 0, 0});
  Step(40);
  EXPECT_EQ(FogEnd(), 200);
  hero->Position({1, 0, 0});
  for (int i = 0; i < 40; ++i) {
    const float before = FogEnd();
    Step();
    EXPECT_THAT(FogEnd() - before, testing::AllOf(testing::Ge(0.f), testing::Le(4.f))) << "no jump, nor a way back";
  }
  EXPECT_EQ(FogEnd(), 300);
}

TEST_F(ZonesTest, AreasOpenByName) {
  EXPECT_FALSE(EnvironmentArea::Open("nowhere"));
  EXPECT_FALSE(EnvironmentArea::Open("hero"));
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              testing::ElementsAre("Can't find nowhere", "Can't find EnvironmentArea component inhero"));
}

TEST_F(ZonesTest, LightAreasTintWhatStandsInThem) {
  const Ref<Node> lamp = Node::Create("lamp");
  const Ref<LightArea> area = lamp->Add<LightArea>();
  area->mLightColor = {1, 0, 0, 1};
  const Ref<host::Material> coat = AddRenderer(hero)->SharedMaterial();
  coat->Set("_LColor", Rgba{0, 0, 1, 1});
  const Ref<host::Material> hat = AddRenderer(Node::Create("hat", hero))->SharedMaterial();
  const Ref<LightAreaObject> object = hero->Add<LightAreaObject>();
  Step();
  hero->Position({11, 0, 0});
  area->IsInArea(*object);
  EXPECT_FALSE(object->LightArea());
  hero->Position({9, 0, 0});
  area->IsInArea(*object);
  EXPECT_EQ(coat->Colour("_LColor"), (Rgba{1, 0, 0, 1}));
  EXPECT_FALSE(hat->Has("_LColor"));
  Step(32);
  EXPECT_EQ(object->LightArea(), area);
  hero->Position({11, 0, 0});
  Step(2);
  EXPECT_EQ(coat->Colour("_LColor"), (Rgba{0, 0, 1, 1}));

  area->mIsCube = true;
  lamp->Scale({4, 1, 8});
  EXPECT_TRUE(area->IsInArea({1.9f, 500, -3.9f}));
  EXPECT_FALSE(area->IsInArea({2, 0, 0}));
}

TEST_F(ZonesTest, MeshesTurnTransparentAroundTheHero) {
  const Ref<Node> house = Node::Create("house");
  const Ref<host::MeshRenderer> wall = AddRenderer(house);
  const Ref<host::Texture> bricks = host::Picture::Create(1, 1);
  wall->Shared({wall->SharedMaterial(), {}});
  const std::vector<Ref<host::Material>> solid = wall->Shared();
  solid[0]->MainTexture(bricks);
  const Ref<host::MeshRenderer> glow = AddRenderer(Node::Create("glow", house));
  glow->Self().Layer(LayerDef::LIGHT_FACE);
  const Ref<TransparentArea> area = house->Add<TransparentArea>();
  area->offset = {10, 0, 0};
  area->size = {4, 0, 2};
  area->ToTransparent();
  EXPECT_FALSE(area->isTransparent);
  Step();
  hero->Position({11.9f, 99, 0.9f});
  area->UpdateTransparent(hero);
  ASSERT_TRUE(area->isTransparent);
  EXPECT_EQ(wall->Shared()[0]->Shader()->Name(), "Engine/Lightmap Transparent");
  EXPECT_EQ(wall->Shared()[0]->MainTexture(), bricks);
  EXPECT_FALSE(wall->Shared()[1]);
  EXPECT_EQ(glow->SharedMaterial()->Shader()->Name(), "Unlit/Color");
  hero->Position({12, 0, 0});
  area->UpdateTransparent({});
  EXPECT_TRUE(area->isTransparent);
  area->UpdateTransparent(hero);
  EXPECT_EQ(wall->Shared(), solid);
}

TEST_F(ZonesTest, TheSunDazzlesThoseWhoLookIntoIt) {
  const Ref<Node> sun = Node::Create("sun"), quad = Node::Create("glare"), place = Node::Create("clearing");
  sun->Add<host::Light>()->kind = host::LightKind::Directional;
  sun->Angles({30, 180, 0});  // shines against the camera
  const Ref<host::Material> glare = AddRenderer(quad, "Particles/Additive")->SharedMaterial();
  const Ref<SunShine> shine = quad->Add<SunShine>();
  Step();
  EXPECT_TRUE(Near(quad->Position(), {0, 0, 5}));
  EXPECT_NEAR(glare->Float("_sunshineLight"), 1, 1e-5f);
  EXPECT_NEAR(quad->Angles().z, 90, 0.01f);  // 180 degrees away and a quarter back
  sun->Angles({30, 90, 0});
  Step();
  EXPECT_NEAR(glare->Float("_sunshineLight"), 0, 1e-5f);
  EXPECT_NEAR(quad->Angles().z, 180, 0.01f);

  const Ref<SunShineArea> area = place->Add<SunShineArea>();
  area->target = hero;
  area->sunFactor = 2;
  Step(34);
  EXPECT_LT(shine->BloomScale(), 0.1f);
  Step(16);
  EXPECT_NEAR(shine->BloomScale(), 1, 0.1f);
  Step(32);
  EXPECT_EQ(shine->BloomScale(), 2);
  hero->Position({1, 0, 0});
  Step(20);
  EXPECT_LT(shine->BloomScale(), 2);
  EXPECT_GT(shine->BloomScale(), 0);
  Step(32);
  EXPECT_EQ(shine->BloomScale(), 0);
}

}  // namespace
}  // namespace velmora
