/*
 * Puts random scenes together from a table of JSON snippets, disturbs them for 20 rounds while
 * frames run, then tears everything down and checks that the number of render targets is what it
 * was and that no exception was logged. The random numbers come from one static engine that is
 * seeded anew for each of the 200 runs, so the traced seed is the starting point for repeating a
 * failure. Adding or removing a draw shifts the choices after it. The builder does not hand its
 * scenes to the test: a later round finds them among the active roots.
 */
#include <random>

#include "app/types.h"
#include "host/assets/build.h"
#include "host/draw/texture.h"
#include "host/tree/world.h"
#include "render/light/environment_area.h"
#include "render/light/light_face_effect.h"
#include "render/render_test.h"

// What levels and effects carry is put together at random, with and without its data, and comes and goes at any time.
namespace velmora {
namespace {

using host::Node;

// An entry is what follows "$type": in a component, without the closing brace: the quoted type,
// then perhaps its fields. The type must come first, with a comma behind it if there are fields,
// since AnyParts cuts there. "a" and "b" name nodes that AnyScene builds, while it builds none
// called "gone", so some references lead nowhere.
constexpr const char* parts[] = {
    R"("TerrainBehaviour", "mHero": {"$node": "a"}, "mHorizontalChunkNum": 2, "mVerticalChunkNum": 1)",
    R"("LODBehaviour")",
    R"("MeshLightmapSetting")",
    R"("DynamicLinkedArea", "judgeSize": [5, 5, 5], "linkedName": "a")",
    R"("LightFaceEffect")",
    R"("MainLightFace")",
    R"("EnvironmentArea", "radius": 20, "showEff": {"$node": "a"}, "hideEff": {"$node": "b"})",
    R"("LightAreaObject")",
    R"("TransparentArea", "size": [9, 9, 9])",
    R"("SunShine")",
    R"("SunShineArea", "target": {"$node": "a"}, "radius": 5, "timeLong": 0.1)",
    R"("XBloom")",
    R"("RenderImage")",
    R"("ScreenGlow")",
    R"("Dissolve")",
    R"("LowHp")",
    R"("NcEffectQualityControl", "minEffect": {"$node": "a"}, "maxEffectAry": [{"$node": "b"}, {"$node": "gone"}])",
    R"("EffectTransformAnimation", "curveInfoList": [{"animationCurve": [[0, 0, 1, 1], [1, 1, 1, 1]]}])",
    R"("EffectMoveThis", "wayPoints": [[0, 0, 0], [1, 1, 1]])",
    R"("EffectRotateThis")",
    R"("EffectKeepRotate")",
    R"("AdjustHeadRot")",
    R"("FloatingObjAnim", "menu": 3)",
    R"("Billboard")",
    R"("BillBoardOnlyY")",
    R"("EffectAutoVisible")",
    R"("ParStartRotation", "target": {"$node": "a"}, "par": {"$node": "b"})",
    R"("AnimationSpdSetter")",
    R"("DelayActiveChild", "delayTime": 0.1, "objAry": [{"$node": "a"}, {"$node": "gone"}])",
    R"("DelayAnim", "delayTime": 0.1)",
    R"("LoginShuiingqiuFade")",
    R"("EffectBlackScene")",
    R"("Flash")",
    R"("AlphaControl")",
    R"("AlphaControlByTime", "fadeTime": 0)",
    R"("Ghost", "mRenders": [{"$node": "b"}, {"$node": "gone"}])",
    R"("IndicatorRender")",
    R"("LinkEffect", "startGo": {"$node": "a"}, "endGo": {"$node": "b"})",
    R"("Shake_on_train")",
    R"("SceneAnimal", "Model": {"$node": "a"}, "WayPoints": [{"$node": "b"}, {"$node": "gone"}], "WalkRate": 99)",
    R"("PlaneMirrorReflection", "textureSize": 8)",
    R"("SpecialMirror", "m_TextureSize": 8, "m_CamStartTrans": {"$node": "a"}, "m_CamTargetTrans": {"$node": "b"})",
    R"("CommandBufferRefraction", "CameraDepthON": true)",
    R"("CausticModule", "causticFrames": [{"$asset": "x"}, {"$asset": "y"}])",
    R"("RainManager", "target": {"$node": "a"})",
    R"("RainBox")",
};

class RandomScenesTest : public RenderTest {
 protected:
  RandomScenesTest() { DescribeAll(); }

  // Gives 0 to count - 1. A count of 0 would divide by zero, so a list that may be empty has to be
  // checked before.
  static int Below(size_t count) { return static_cast<int>(random() % count); }
  static std::string AnyParts() {
    std::string list = Below(2) == 0 ? R"({"$type": "Camera"})" : R"({"$type": "MeshRenderer", "Materials": []})";
    // Below(4) is 0 to 3 and the loop runs down through 0, so one to four parts are added. The
    // draws are independent, so a type may come twice.
    for (int i = Below(4); i >= 0; --i) {
      const std::string part = parts[Below(std::size(parts))];
      // One time in four only the type is kept: "DelayAnim", "delayTime": 0.1 becomes "DelayAnim".
      // Without a comma find gives npos, and substr keeps the whole text.
      list += R"(, {"$type": )" + (Below(4) == 0 ? part.substr(0, part.find(',')) : part) + "}";
    }
    return list;
  }
  static Ref<Node> AnyScene() {
    const char* names[] = {"terrain", "TerrainX", "sun", "scene"};
    return host::Build(R"({"name": ")" + std::string(names[Below(4)]) + R"(", "components": [)" + AnyParts() +
                       R"(], "children": [
        {"name": "a", "components": [)" +
                       AnyParts() + R"(], "children": [{"name": "LOD_0"}, {"name": "LOD_2"}]},
        {"name": "b", "components": [{"$type": "SkinnedRenderer"}, {"$type": "Light"}, {"$type": "ParticleSystem"}]},
        {"name": "Main Camera", "tag": "MainCamera", "components": [{"$type": "Camera"}, )" +
                       AnyParts() + "]}]}");
  }
  /// Without those that are kept for reuse.
  static size_t Pictures() {
    const auto& assets = host::TheWorld().assets;
    // The cast gives null for assets that are no render targets, so those are not counted.
    return std::count_if(assets.begin(), assets.end(), [](const auto& asset) {
      const auto* picture = dynamic_cast<host::RenderTarget*>(asset.second.get());
      return picture && picture->Name() != "borrowed";
    });
  }

  static inline std::mt19937 random;
};

TEST_F(RandomScenesTest, ComeAndGoAtAnyTime) {
  const size_t before = Pictures();
  for (unsigned seed = 0; seed < 200; ++seed) {
    random.seed(seed);
    SCOPED_TRACE(seed);
    for (int i = 0; i < 20; ++i) {
      // A list of its own, because the loop below destroys and copies roots. A scene built in this
      // round is not in it and gets its first turn in a later one.
      const std::vector<Ref<Node>> roots = host::ActiveRoots();
      if (roots.empty() || Below(4) == 0) AnyScene();
      for (const Ref<Node>& root : roots) {
        if (!root) continue;
        const std::vector<Ref<host::Component>> all = root->GetAllBelow<host::Component>();
        const Ref<host::Component> any = all.empty() ? nullptr : all[Below(all.size())];
        // Of 0 to 11 only 0 to 6 do something, so five draws in twelve leave the root alone.
        const int what = Below(12);
        if (what == 0) host::Destroy(root);
        if (what == 1) root->Copy();
        if (what == 2) root->Position({Below(20), 0, Below(20)});
        if (what == 3 && any) host::Destroy(any);
        if (what == 4 && any) any->Enabled(!any->Enabled());
        if (what == 5 && any) any->Self().Active(!any->Self().Active());
        if (what == 6) EnvironmentArea::SetTarget(any ? &any->Self() : nullptr);
      }
      const Ref<LightFaceEffect>& lighting = LightFaceEffect::SingletonInst();
      if (lighting && Below(3) == 0) lighting->SetQualityLevel(static_cast<TerrainQualityLevel>(Below(3)));
      if (lighting && Below(3) == 0) lighting->SetLODQuality(static_cast<TerrainQualityLevel>(Below(3)));
      // May ask for 0 frames, so that the changes of several rounds can meet in one.
      Step(Below(4), 0.1f);
    }
    while (host::Scenes().Count() > 0) host::DestroyNow(host::Scenes().At(0));
    // Roots still active once the scenes are gone are destroyed one by one, before the render
    // targets are counted.
    for (const Ref<Node>& kept : host::ActiveRoots()) host::DestroyNow(kept);
    Step();
    ASSERT_EQ(Pictures(), before) << "all are given back";
    for (const std::string& text : TakeLog(host::LogKind::Exception)) FAIL() << text;
  }
}

}  // namespace
}  // namespace velmora
