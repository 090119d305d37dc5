/*
 * Checks mirrors, refraction, caustics, rain and full-screen effects by what they leave behind:
 * images and keywords in the shader globals or on a material, cameras and meshes in the world, and
 * copies in the drawing record. The tests share one main camera and one surface, whose material
 * the mirrors write to. A test adds components, runs frames and reads the result; for mirrors and
 * refraction it also checks that switching them off takes the result back.
 */
#include "render/water/water.h"

#include "host/draw/picture.h"
#include "render/render_test.h"
#include "render/screen/screen_effects.h"
#include "render/water/mirrors.h"
#include "render/water/rain.h"

namespace velmora {
namespace {

using host::Node;
using host::ShaderGlobals;

class WaterTest : public RenderTest {
 protected:
  WaterTest() {
    camera = AddMainCamera({0, 5, -10});
    camera->Depth(5);
    surface->Position({0, 2, 0});
    material = AddRenderer(surface)->SharedMaterial();
  }
  // Lists the materials of the recorded full-screen copies in the order they were drawn, leaving
  // out other kinds of records.
  std::vector<std::string> Copies() {
    std::vector<std::string> all;
    for (const host::DrawRecord& record : host::Drawing().records) {
      if (record.what == host::DrawRecord::Copy) all.push_back(record.material);
    }
    return all;
  }

  Ref<Node> surface = Node::Create("surface");
  Ref<host::Camera> camera;
  Ref<host::Material> material;
};

TEST_F(WaterTest, PlaneMirrorsReflectTheView) {
  const Ref<PlaneMirrorReflection> mirror = surface->Add<PlaneMirrorReflection>();
  mirror->reflectLayers = 1;
  const Ref<Node> other = surface->Copy();  // both are in each other's view
  Step();
  const Ref<host::Texture> picture = material->Image("_ReflectionTex");
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->Width(), 512);
  Ref<host::Camera> mirrored;
  for (const Ref<host::Camera>& each : host::FindAll<host::Camera>()) {
    // Both mirrors have a camera, so the right one is told by the mirror's id in its name.
    if (each->Name().find(std::to_string(mirror->Id())) != std::string::npos) mirrored = each;
  }
  ASSERT_TRUE(mirrored);
  // The mirror's camera stays disabled, and the inverted culling must not outlast the reflection,
  // or later drawing would be inside out.
  EXPECT_FALSE(mirrored->Enabled() || host::Drawing().invertedCulling);
  EXPECT_EQ(mirrored->Layers(), 1);

  // A point above the water stands in the mirror where its image below the water stands in the camera's view.
  constexpr float water = 2 + 0.07f;
  const auto in = [](const Mat4& matrix, Vec3 p) { return Vec3(matrix * Vec4(p, 1)); };
  // With the water at 2.07 the two points are at heights 5.07 and -0.93, equally far above and
  // below it.
  const Vec3 seen = in(mirrored->ToCamera(), {1, water + 3, 4}), image = in(camera->ToCamera(), {1, water - 3, 4});
  EXPECT_LT(glm::distance(seen, image), 1e-4f);
  // The water is the near plane: what lies on it has the least depth, what lies below it is cut off.
  const auto depth = [&](Vec3 p) {
    const Vec4 clip = mirrored->Projection() * mirrored->ToCamera() * Vec4(p, 1);
    return clip.z / clip.w;
  };
  EXPECT_NEAR(depth({3, water, 4}), -1, 1e-4f);
  EXPECT_NEAR(depth({-3, water, 9}), -1, 1e-4f);
  EXPECT_GT(depth({0, water + 1, 4}), -1);
  EXPECT_LT(depth({0, water - 1, 4}), -1);

  mirror->textureSize = 256;
  Step();
  EXPECT_EQ(mirrored->Target()->Width(), 256);
  // The copy was made before textureSize changed and has its own setting, so the material is read
  // again only when this mirror is the one left.
  host::DestroyNow(other);
  Step();
  EXPECT_EQ(material->Image("_ReflectionTex")->Width(), 256);
  mirror->Enabled(false);
  EXPECT_FALSE(material->Image("_ReflectionTex"));
  host::DestroyNow(surface);
  Step();
  EXPECT_EQ(host::FindAll<host::Camera>().size(), 1u) << "mirrors take their cameras along";
}

TEST_F(WaterTest, SpecialMirrorsShowAFixedView) {
  const Ref<SpecialMirror> mirror = surface->Add<SpecialMirror>();
  material->Set("_MirrorTex", Ref<host::Texture>());
  Step();
  // Without start and target nodes the mirror makes no camera, so only the main one is there.
  EXPECT_EQ(host::FindAll<host::Camera>().size(), 1u);
  mirror->m_CamStartTrans = Node::Create("start");
  mirror->m_CamTargetTrans = Node::Create("target");
  mirror->m_CamTargetTrans->Position({10, 0, 0});
  mirror->m_SortingOrder = 4;
  Step();
  ASSERT_EQ(host::FindAll<host::Camera>().size(), 2u);
  const Ref<host::Camera> fixed = host::FindAll<host::Camera>()[1];
  // The start node is at the origin and the target at (10, 0, 0), so the view runs along x.
  EXPECT_TRUE(Near(fixed->Self().Forward(), {1, 0, 0}));
  EXPECT_TRUE(fixed->Flat() && fixed->Enabled() && fixed->Self().Get<host::FlareLayer>());
  EXPECT_EQ(fixed->Layers(), 17);
  EXPECT_EQ(fixed->Clear(), host::ClearMode::Depth);
  EXPECT_EQ(material->Image("_MirrorTex"), Ref<host::Texture>(fixed->Target()));
  EXPECT_EQ(surface->Get<host::Renderer>()->Order(), 4);
  // A point 50 ahead and 5 up lands at y = 1, the upper edge, so the view reaches 5 above its
  // axis, and at x = 0, the middle.
  const Vec4 point = ShaderGlobals().Matrix("_MirrorViewProj") * Vec4(50, 5, 0, 1);
  EXPECT_NEAR(point.y, 1, 1e-5f);
  EXPECT_NEAR(point.x, 0, 1e-5f);
  surface->Active(false);
  EXPECT_FALSE(material->Image("_MirrorTex"));
  EXPECT_EQ(host::FindAll<host::Camera>().size(), 1u);
}

TEST_F(WaterTest, WaterReadsWhatLiesBehindIt) {
  const Ref<CommandBufferRefraction> first = camera->Self().Add<CommandBufferRefraction>();
  first->CameraDepthON = true;
  first->ScreenSize = -2;
  first->UpdateWaterDepth(true);
  Step(2);
  EXPECT_TRUE(ShaderGlobals().Keyword("_GRAB_ON") && ShaderGlobals().Keyword("_WATERGRAB_ON"));
  EXPECT_TRUE(ShaderGlobals().Keyword("_CameraDepth_ON") && camera->DepthTexture());
  ASSERT_TRUE(ShaderGlobals().Image("_GrabBlurTexture"));
  EXPECT_EQ(ShaderGlobals().Image("_GrabBlurTexture")->Width(), 960);

  first->Enabled(false);
  // Fails if either keyword is still on.
  EXPECT_FALSE(ShaderGlobals().Keyword("_GRAB_ON") || ShaderGlobals().Keyword("_CameraDepth_ON"));
  EXPECT_FALSE(camera->DepthTexture());
  EXPECT_FALSE(ShaderGlobals().Image("_GrabBlurTexture"));
  // Enabling alone has to bring the depth texture back, with no frame and no second
  // UpdateWaterDepth.
  first->Enabled(true);
  EXPECT_TRUE(camera->DepthTexture());
}

TEST_F(WaterTest, CausticsPlay) {
  const Ref<CausticModule> light = surface->Add<CausticModule>();
  EXPECT_EQ(ShaderGlobals().Vector("_PlanarShadowParams"), Vec4(5, 2, -0.1f, 0.1f));
  for (int i = 0; i < 3; ++i) light->causticFrames.push_back(host::Picture::Create(1, 1));
  // One picture a frame, starting again at 0 after the last.
  for (const int shown : {0, 1, 2, 0}) {
    Step();
    EXPECT_EQ(ShaderGlobals().Image("_PlanarShadowTex"), light->causticFrames[shown]);
  }
  // Picture 0 was the last shown, so the next would be number 1, which the shortened list no
  // longer has; it has to start again at 0.
  light->causticFrames.resize(1);
  Step();
  EXPECT_EQ(ShaderGlobals().Image("_PlanarShadowTex"), light->causticFrames[0]);
}

TEST_F(WaterTest, RainFallsAroundTheTarget) {
  const Ref<Node> area = Node::Create("rain"), hero = Node::Create("hero");
  hero->Position({7, 23, 0});
  const Ref<RainManager> rain = area->Add<RainManager>();
  for (int i = 0; i < 2; ++i) rain->preGennedMeshes.push_back(rain->CreateMesh());
  const Ref<host::Mesh> streaks = rain->preGennedMeshes[0];
  EXPECT_EQ(streaks->vertices.size(), 1600u);
  // The last index is the last vertex, 1600 - 1.
  EXPECT_EQ(streaks->triangles.back(), 1599);
  EXPECT_LE(streaks->Bounds().size.y, 15 + 2 * 0.3f);

  std::vector<Ref<host::MeshHolder>> boxes;
  for (int i = 0; i < 3; ++i) {
    const Ref<Node> box = Node::Create("box", area);
    boxes.push_back(box->Add<host::MeshHolder>());
    box->Add<RainBox>();
  }
  // A frame of no time sets the boxes up without letting them fall.
  Step(1, 0);
  EXPECT_EQ(boxes[1]->Mesh(), rain->preGennedMeshes[1]);
  // Two meshes go round three boxes, so the third gets the first mesh again.
  EXPECT_EQ(boxes[2]->Mesh(), streaks);
  rain->target = hero;
  Step(1, 0);
  // The area follows the target and stays 5 above it: 23 + 5 = 28.
  EXPECT_EQ(area->Position(), Vec3(7, 28, 0));
  boxes[0]->Self().Position({0, 0, 0});
  rain->areaHeight = rain->fallingSpeed = 1;  // too late for those that fall already
  Step(1, 0.5f);
  // A fall of 11.5 in half a second is 23 a second, counted from 30, which gives 18.5. The new
  // speed of 1 would have made it only 0.5.
  EXPECT_EQ(boxes[0]->Self().Position().y, 30 - 11.5f);

  // This box has no RainManager above it, which is reported once.
  Node::Create("lost")->Add<RainBox>();
  Step();
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("RainManager null"));
}

TEST_F(WaterTest, FullScreenEffectsDrawThroughTheirMaterial) {
  Node& eye = camera->Self();
  eye.Add<ScreenGlow>()->threshold = 3;
  // There is no picture number 3, so this glow logs the error and has no mask, while the first one
  // has its own.
  eye.Add<ScreenGlow>()->TexNum(3);
  const Ref<Dissolve> dissolve = eye.Add<Dissolve>();
  eye.Add<LowHp>();
  eye.Add<Soul>();
  Step();
  // The effects draw in the order in which they were added to the camera.
  EXPECT_THAT(Copies(), testing::ElementsAre("Shader Forge/ScreenGlow", "Shader Forge/ScreenGlow", "Hidden/Dissolve",
                                             "Engine/ImageEffect/LowHP", "Engine/ImageEffect/Soul"));
  const std::vector<Ref<ScreenGlow>> glows = eye.GetAll<ScreenGlow>();
  EXPECT_EQ(glows[0]->Mat()->Float("_Threshold"), 3);
  EXPECT_TRUE(glows[0]->Mat()->Image("_MaskTex"));
  EXPECT_FALSE(glows[1]->Mat()->Image("_MaskTex"));
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("New Glow no such Tex"));
  EXPECT_EQ(dissolve->Mat()->Float("_DissolveAmount"), 0.1f);
  EXPECT_TRUE(dissolve->Mat()->Image("_DissolveNoise"));
}

}  // namespace
}  // namespace velmora
