#include "base/clock.h"
#include "engine/root/root_core.h"
#include "host/device/device.h"
#include "host/draw/drawing.h"
#include "host/scene/levels.h"
#include "host/tree/world.h"
#include "render/layer_def.h"
#include "render/light/light_face_effect.h"
#include "render/light/main_light_face.h"
#include "render/nature_world.h"
#include "render/render_test.h"
#include "render/screen/render_image.h"
#include "render/screen/x_bloom.h"

namespace velmora {
namespace {

using host::Node;
using host::ShaderGlobals;
using testing::ElementsAre;

class LightingTest : public RenderTest {
 protected:
  /// Made inactive, so that a test can set what a level's data would.
  LightingTest() {
    camera = AddMainCamera();
    camera->Self().Active(false);
    lighting = camera->Self().Add<LightFaceEffect>();
  }
  void Begin() {
    camera->Self().Active(true);
    Step();
  }
  static std::string Quality() {
    std::string on;
    for (const char* word : {"HIGH", "MID", "LOW"})
      on += ShaderGlobals().Keyword(std::string("QUALITY_") + word) ? word : "";
    return on;
  }
  static Ref<host::Camera> CameraNamed(const char* name) { return host::FindNode(name)->Get<host::Camera>(); }
  bool LightFace() const {
    return ShaderGlobals().Keyword("LIGHT_FACE_ON") && !ShaderGlobals().Keyword("LIGHT_FACE_OFF");
  }
  bool Glows() { return lighting->BloomInst().Enabled(); }

  Ref<host::Camera> camera;
  Ref<LightFaceEffect> lighting;
};

TEST_F(LightingTest, QualityDecidesHowMuchIsDrawn) {
  Begin();
  EXPECT_EQ(LightFaceEffect::SingletonInst(), lighting);
  std::vector<TerrainQualityLevel> told;
  lighting->QualityChange(
      Delegate<void(TerrainQualityLevel)>([&](TerrainQualityLevel level) { told.push_back(level); }));
  struct Case {
    TerrainQualityLevel level;
    std::string keyword;
    float bias, size;
    int picture;
    bool glows, lightFace;
  };
  for (const Case& c : {Case{TerrainQualityLevel::Mid, "MID", 0.75f, 15, 512, false, true},
                        Case{TerrainQualityLevel::Low, "LOW", 0.5f, 15, 256, false, false},
                        Case{TerrainQualityLevel::None, "LOW", 0.5f, 15, 256, false, false},
                        Case{TerrainQualityLevel::High, "HIGH", 1, 20, 1024, true, true}}) {
    SCOPED_TRACE(c.keyword);
    lighting->SetQualityLevel(c.level);
    Step();
    EXPECT_EQ(Quality(), c.keyword);
    EXPECT_EQ(host::Drawing().lodBias, c.bias);
    EXPECT_EQ(Glows(), c.glows);
    EXPECT_EQ(LightFace(), c.lightFace);
    EXPECT_EQ(lighting->LightFaceCamera()->HalfHeight(), c.size) << "it stands still while it is off";
    EXPECT_EQ(lighting->LightFaceCamera()->Target()->Width(), c.picture);
  }
  EXPECT_EQ(told.size(), 4u);

  lighting->SetQualityLevel(TerrainQualityLevel::Low);
  lighting->curLight = 0.5f;
  lighting->LightEffectEnable(true);
  EXPECT_TRUE(LightFace()) << "at night it is on whatever the quality";
  lighting->curLight = 1;
  lighting->mProj = ELodProj::Reserve0;
  lighting->QualityInit();
  EXPECT_TRUE(LightFace());
  lighting->SetQualityLevel(TerrainQualityLevel::High);
  EXPECT_FALSE(Glows());
}

TEST_F(LightingTest, ShadersReadTheLevelsValues) {
  lighting->fogColor = {0.5f, 0.25f, 0, 0.75f};
  lighting->clearColor = {1, 1, 1, 1};
  lighting->nightColor = {0, 0, 0.5f, 1};
  lighting->curLight = 0.5f;
  lighting->roleLightAdjust = 2;
  const Ref<Node> hero = Node::Create("hero");
  hero->Position({10, 0, 0});
  lighting->LookAtTarget(hero);
  Begin();
  EXPECT_EQ(ShaderGlobals().Vector("_FogColor"), Vec4(0.5f, 0.25f, 0, 0.75f));
  EXPECT_EQ(ShaderGlobals().Vector("_ClearColor"), Vec4(0, 0, 0.25f, 0.5f));
  EXPECT_EQ(ShaderGlobals().Float("_GameTime"), 0.5f);
  EXPECT_EQ(ShaderGlobals().Vector("_PointLight"), Vec4(6, 4, 0, 0));
  EXPECT_EQ(ShaderGlobals().Vector("_SpecLight"), Vec4(10, 4, 0, 0));

  const auto more = std::make_shared<DeltaData>();
  more->deltaFogColor = {0, 0.25f, 0};
  more->deltaFogEnd = 11;
  more->deltaLightFaceScale = 0.5f;
  more->deltaRoleLightAdjust = 1;
  more->deltaThreshhold = 3;
  EXPECT_TRUE(more->IsUpdateFog());
  EXPECT_FALSE(more->IsUpdateFog());
  lighting->SetDeltaData(more, static_cast<int>(E_EFFECT::FLASH));
  lighting->SetDeltaData(more, static_cast<int>(E_EFFECT::DARK));
  lighting->SetDeltaData(more, 4);
  Step();
  EXPECT_EQ(ShaderGlobals().Vector("_FogColor"), Vec4(0.5f, 0.75f, 0, 0.75f));
  EXPECT_EQ(ShaderGlobals().Float("_FogEnd"), 122);
  EXPECT_EQ(ShaderGlobals().Float("_LightFaceScale"), 2);
  EXPECT_EQ(ShaderGlobals().Float("_RoleLightAdjust"), 4);
  EXPECT_EQ(lighting->BloomInst().mThreshhold, 6);

  lighting->SetCurFog({1, 0, 0, 1}, 3, 1, 2, 4);
  lighting->SetDeltaData(nullptr, static_cast<int>(E_EFFECT::DARK));
  Step();
  EXPECT_EQ(ShaderGlobals().Float("_FogEnd"), 2);
  EXPECT_EQ(ShaderGlobals().Float("_FogIntensity"), 3);
  lighting->RevertFogSettingAfterScenario();
  EXPECT_EQ(ShaderGlobals().Float("_FogEnd"), 111);
}

TEST_F(LightingTest, TheMainCameraLeavesOutWhatIsHidden) {
  EXPECT_FALSE(lighting->CullingSceneObj());
  lighting->CullingSceneObj(true);
  Begin();
  EXPECT_FALSE(lighting->CullingSceneObj()) << "without a camera it could not hide them";
  const int all = camera->Layers();
  for (const int layer : {15, 16, 17, 23, 24, 25, 30}) EXPECT_FALSE(all >> layer & 1) << layer;
  EXPECT_TRUE(all >> LayerDef::Player & 1);

  lighting->CullingSceneObj(true);
  EXPECT_TRUE(lighting->CullingSceneObj() && lighting->CullingSceneEffect());
  lighting->CullingSceneEffect(false);
  EXPECT_TRUE(lighting->CullingSceneObj());
  EXPECT_EQ(camera->Layers(), all & ~(1 << LayerDef::SceneObj));
  lighting->CullingSceneObj(false);
  EXPECT_EQ(camera->Layers(), all);

  // Others change what it sees meanwhile.
  lighting->CullingSceneObj(true);
  camera->Layers(camera->Layers() & ~(1 << LayerDef::Effect));
  lighting->CullingSceneObj(false);
  EXPECT_EQ(camera->Layers(), all & ~(1 << LayerDef::Effect));
  ForAWhile<CameraLayers> window;
  window.Set(*camera, ~0);
  const int chosen = 1 << LayerDef::Player | 1 << LayerDef::SceneObj;
  camera->Layers(chosen);
  lighting->CullingSceneObj(true);
  EXPECT_EQ(camera->Layers(), 0);
  lighting->CullingSceneObj(false);
  window.End();
  EXPECT_EQ(camera->Layers(), chosen) << "the others stay left out";
}

TEST_F(LightingTest, TwoCamerasDrawTheLightFace) {
  const Ref<Node> sun = Node::Create("sun"), second = Node::Create("sun01");
  sun->Angles({45, 0, 0});
  second->Add<host::Light>()->layers = 4;
  lighting->nightColor = lighting->clearColor = {0.25f, 0, 0, 1};
  const Ref<Node> hero = Node::Create("hero");
  hero->Position({0, 0, 100});
  lighting->LookAtTarget(hero);
  Begin();
  Step();
  EXPECT_FALSE(sun->Active());
  EXPECT_EQ(second->Get<host::Light>()->layers, -1);

  const Ref<host::Camera> light = CameraNamed("[Light_Camera]"), shadow = CameraNamed("[Shadow_Camera]");
  EXPECT_FALSE(light->Enabled());
  EXPECT_EQ(light->Layers(), 1 << LayerDef::LIGHT_FACE);
  EXPECT_EQ(light->Clear(), host::ClearMode::Nothing);
  EXPECT_TRUE(Near(light->Self().Position(), {0, 40, 100}));
  EXPECT_TRUE(shadow->Enabled());
  EXPECT_EQ(shadow->Layers(), 1 << LayerDef::Player);
  EXPECT_EQ(shadow->Replacement()->Name(), "Engine/Other/FakeShadow");
  EXPECT_EQ(shadow->Background(), (Rgba{0.25f, 0, 0, 1}));
  EXPECT_EQ(shadow->HalfHeight(), 10);
  EXPECT_TRUE(Near(shadow->Self().Position(), Vec3(0, 0, 100) - 40.f * sun->Forward()));
  EXPECT_EQ(ShaderGlobals().Image("_LightFace"), Ref<host::Texture>(light->Target()));

  // The middle of the picture is where the hero stands, its edge as far away as the camera sees.
  const Vec4 edge = ShaderGlobals().Matrix("_texViewProj") * Vec4(20, 0, 100, 1);
  EXPECT_NEAR(std::abs(edge.x) + std::abs(edge.y), 1, 1e-5f);
  EXPECT_NEAR(glm::length(Vec2(ShaderGlobals().Matrix("_shadowViewProj") * Vec4(0, 0, 100, 1))), 0, 1e-5f);

  lighting->LightEffectEnable(false);
  camera->Self().Active(false);
  camera->Self().Active(true);
  EXPECT_FALSE(shadow->Enabled()) << "nothing to draw";
  lighting->LightEffectEnable(true);
  EXPECT_TRUE(light->Enabled() && shadow->Enabled());

  camera->Self().Active(false);
  EXPECT_FALSE(LightFace());
  EXPECT_FALSE(ShaderGlobals().Image("_LightFace"));
  EXPECT_FALSE(light->Enabled() || shadow->Enabled());
  camera->Self().Active(true);
  EXPECT_TRUE(LightFace());
  EXPECT_TRUE(shadow->Enabled() && shadow->Target());
  EXPECT_EQ(host::FindAll<host::Camera>().size(), 3u) << "they are found again";
  Step();
  EXPECT_TRUE(Near(shadow->Self().Forward(), sun->Forward()));

  Const& lightFace = lighting->ConstInst();
  lightFace.ShowLightFaceObj(false);
  camera->Self().Active(false);
  camera->Self().Active(true);
  EXPECT_TRUE(light && !light->Self().Active() && !host::FindNode("[Light_Camera]")) << "it stays hidden";
  lightFace.mMainLightFace = Node::Create("quads")->Add<MainLightFace>();
  lightFace.Init(true);
  EXPECT_FALSE(light || shadow);
  EXPECT_EQ(host::FindAll<host::Camera>().size(), 3u);
  Step();
  EXPECT_EQ(lightFace.mMainLightFace->Self().Position(), hero->Position());

  host::DestroyNow(&CameraNamed("[Light_Camera]")->Self());
  Step(2);
  EXPECT_TRUE(CameraNamed("[Light_Camera]"));
}

TEST_F(LightingTest, ItMovesIntoTheNextLevel) {
  Begin();
  RootCore::Start(Node::Create("Root"), {});
  host::AddLevel("hill", [] {
    const Ref<Node> eye = Node::Create("Main Camera", Node::Create("terrain"));
    eye->Add<host::Camera>();
    eye->Add<LightFaceEffect>()->fogEnd = 77;
  });
  RootCore::MSystem()->BeginLoadSceneAsync("hill");
  ShaderGlobals().Set("_FogEnd", -1.f);
  Step();
  EXPECT_EQ(ShaderGlobals().Float("_FogEnd"), -1) << "while levels change nothing is written";
  ASSERT_TRUE(StepUntil([this] { return !lighting; }));
  Step(2);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Each(testing::Not(testing::HasSubstr("more than one"))));
  EXPECT_EQ(LightFaceEffect::SingletonInst()->fogEnd, 77);
  EXPECT_EQ(ShaderGlobals().Float("_FogEnd"), 77);
  EXPECT_TRUE(LightFace());
  EXPECT_TRUE(CameraNamed("[Shadow_Camera]")->Target());
  EXPECT_TRUE(ShaderGlobals().Image("_LightFace"));
}

TEST_F(LightingTest, QuadsForTheLightFace) {
  const Ref<Node> node = Node::Create("light face");
  node->Position({1, 2, 3});
  const Ref<MainLightFace> face = node->Add<MainLightFace>();
  const Ref<Node> mask = host::FindNode("[Mask_LightFace]");
  ASSERT_TRUE(mask);
  EXPECT_EQ(mask->Position(), node->Position());
  EXPECT_EQ(mask->Layer(), LayerDef::LIGHT_FACE);
  EXPECT_EQ(mask->Get<host::MeshRenderer>()->SharedMaterial()->Queue(), 5000);
  EXPECT_FALSE(host::FindNode("[Probe_LightFace]"));
  face->ProbeSize({0.25f, 7});
  face->IsNight(true);
  const Ref<Node> probe = host::FindNode("[Probe_LightFace]");
  ASSERT_TRUE(probe);
  const Ref<host::Material> material = probe->Get<host::MeshRenderer>()->SharedMaterial();
  EXPECT_EQ(material->Float("_dark"), 0.25f);
  EXPECT_EQ(material->Float("_Light"), 1);
  EXPECT_TRUE(material->MainTexture());
  face->IsNight(false);
  EXPECT_FALSE(probe->Active());
}

TEST_F(LightingTest, TheDayGoesBySlots) {
  Begin();
  const Ref<NatureWorld> world = Node::Create("Main")->Add<NatureWorld>();
  std::vector<int> slots;
  world->OnTimeReached += Delegate<void(int)>([&](int slot) { slots.push_back(slot); });
  world->mTime2Light.assign(48, 0);
  world->mTime2LightScale.assign(47, 9);
  world->mTime2FogColor.assign(48, Rgba{0, 0, 1, 1});
  world->mTime2Light[27] = 0.75f;
  Step();
  EXPECT_TRUE(slots.empty());

  world->Init(300);
  Clock::Main().Hold(DateTime::Of(2024, 5, 1, 13, 45, 9), 0);
  Step(1, 1);
  EXPECT_THAT(slots, ElementsAre(27));
  EXPECT_EQ(world->NextTimeIdx, 28);
  EXPECT_NEAR(world->Ratio, 910 / 1800.f, 1e-5f);
  EXPECT_EQ(lighting->curLight, 0.75f);
  EXPECT_EQ(lighting->lightFaceScale, 1);
  EXPECT_EQ(lighting->fogColor, (Rgba{0, 0, 1, 1}));
  Clock::Main().Hold(DateTime::Of(2024, 5, 1, 23, 59, 58), 0);
  Step(1, 1);
  EXPECT_EQ(world->NextTimeIdx, 0);
  world->ClearParam();
  lighting->curLight = 0.25f;
  Step(1, 1);
  EXPECT_THAT(slots, ElementsAre(27, 47, 0));
  EXPECT_EQ(lighting->curLight, 0.25f);
}

class PassesTest : public LightingTest {
 protected:
  std::vector<std::string> Copies() {
    std::vector<std::string> all;
    for (const host::DrawRecord& record : host::Drawing().records) {
      if (record.what != host::DrawRecord::Copy) continue;
      all.push_back(record.material + " " + std::to_string(record.pass) + " to " + record.target);
    }
    return all;
  }
};

TEST_F(PassesTest, BrightPartsGlow) {
  host::Screen().Resolution(1334, 750, true);
  Begin();
  EXPECT_THAT(Copies(),
              ElementsAre("Hidden/MobileBloom 1 to borrowed 333 x 187", "Hidden/MobileBloom 2 to borrowed 333 x 187",
                          "Hidden/MobileBloom 3 to borrowed 333 x 187", "Hidden/MobileBloom 0 to screen 1334 x 750"));
  lighting->GlowEnable(false);
  Step();
  EXPECT_TRUE(Copies().empty());
}

TEST_F(PassesTest, WeakDevicesDontGlow) {
  host::Device().imageEffects = false;
  Begin();
  EXPECT_THAT(Copies(), ElementsAre(" -1 to screen 1920 x 1080"));
}

TEST_F(PassesTest, ImageEffectsRunInOrderOnOneTexture) {
  lighting->glow = false;
  Begin();
  EXPECT_FALSE(lighting->RenderImageInst().Enabled());
  std::string order;
  const auto effect = [&](char name) {
    return LightFaceEffect::ImageEffect([&order, name](host::RenderTarget& source, host::RenderTarget& destination) {
      EXPECT_EQ(&source, &destination);
      order += name;
    });
  };
  const auto a = effect('a'), b = effect('b');
  for (const auto& each : {a, b, a}) lighting->AddImageEffect(each);
  Step();
  EXPECT_EQ(order, "ba");
  EXPECT_EQ(Copies().size(), 2u);

  const size_t assets = host::TheWorld().assets.size();
  const LightFaceEffect::ImageEffect fails([](auto&, auto&) { throw std::runtime_error("no material"); });
  lighting->AddImageEffect(fails);
  Step(4);
  EXPECT_EQ(host::TheWorld().assets.size(), assets) << "a failure costs no texture";
  EXPECT_EQ(Copies().size(), 2u);
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 4u);
  lighting->RemoveImageEffect(fails);
  lighting->RemoveImageEffect(a);
  lighting->RemoveImageEffect(b);
  EXPECT_FALSE(lighting->RenderImageInst().Enabled());
}

}  // namespace
}  // namespace velmora
