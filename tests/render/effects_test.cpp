#include "action/camera/camera_control.h"
#include "app/types.h"
#include "host/assets/build.h"
#include "host/draw/drawing.h"
#include "host/motion/animation.h"
#include "render/camera/shake_on_train.h"
#include "render/effect/alpha_control.h"
#include "render/effect/effect_black_scene.h"
#include "render/effect/effect_move_this.h"
#include "render/effect/effect_switches.h"
#include "render/effect/effect_turns.h"
#include "render/effect/flash.h"
#include "render/effect/ghost.h"
#include "render/effect/indicator_render.h"
#include "render/effect/link_effect.h"
#include "render/effect/nc_effect_quality_control.h"
#include "render/light/light_face_effect.h"
#include "render/render_test.h"

namespace velmora {
namespace {

using host::Node;
using testing::ElementsAre;

class EffectsTest : public RenderTest {
 protected:
  /// Off, so that a test can set what a template would.
  template <class T>
  Ref<T> Add() {
    node->Active(false);
    return node->Add<T>();
  }
  void SwitchOn(int frames = 1, float seconds = 1 / 32.f) {
    node->Active(true);
    Step(frames, seconds);
  }
  Ref<Node> node = Node::Create("effect");
};

TEST_F(EffectsTest, PartsAreLeftOutAtLowerQuality) {
  const Ref<NcEffectQualityControl> effect = Add<NcEffectQualityControl>(),
                                    own = Node::Create("own")->Add<NcEffectQualityControl>();
  own->useSelfQuality = true;
  own->minEffect = Node::Create("own spark");
  const Ref<Node> sparks = Node::Create("sparks"), flame = Node::Create("flame");
  effect->minEffectAry = {sparks, {}};
  effect->maxEffect = flame;
  SwitchOn();
  struct Case {
    int quality;
    bool sparks, flame;
  };
  for (const Case& c : {Case{1, false, true}, Case{5, false, true}, Case{0, false, false}, Case{2, true, true}}) {
    NcEffectQualityControl::ChangeQuality(c.quality);
    EXPECT_EQ(sparks->Active(), c.sparks) << c.quality;
    EXPECT_EQ(flame->Active(), c.flame) << c.quality;
  }
  EXPECT_TRUE(own->minEffect->Active());

  node->Active(false);
  NcEffectQualityControl::ChangeQuality(0);
  EXPECT_TRUE(flame->Active());
  NcEffectQualityControl::isControlAll = false;
  node->Active(true);
  EXPECT_TRUE(flame->Active()) << "it keeps its own level";
  NcEffectQualityControl::isControlAll = true;
  NcEffectQualityControl::UpdateAll();
  EXPECT_FALSE(flame->Active());
}

TEST_F(EffectsTest, CurvesMoveOnTopOfOtherMovements) {
  DescribeAll();
  node = host::Build(R"({"name": "effect", "active": false, "position": [1, 0, 0], "scale": [2, 2, 2], "components": [
      {"$type": "EffectTransformAnimation", "delayTime": 0.5, "durationTime": 0, "curveInfoList": [
        {"animationCurve": [[0, 0, 1, 1], [1, 1, 1, 1]], "changeScale": 4},
        {"animationCurve": [[0, 0, 1, 1], [1, 1, 1, 1]], "mAnimationType": 2, "includeList": [false, true, false, false],
         "changeScale": 90},
        {"animationCurve": [[0, 0, 1, 1], [1, 1, 1, 1]], "mAnimationType": 3, "includeList": [true, true]},
        {"animationCurve": [[0, 0, 1, 1], [1, 1, 1, 1]], "isEnable": false, "changeScale": 100}]}]})");
  SwitchOn(1, 0.25f);
  EXPECT_EQ(node->Position(), Vec3(1, 0, 0));
  Step(3, 0.25f);
  EXPECT_TRUE(Near(node->Position(), {3, 0, 0}));
  EXPECT_TRUE(Near(node->Angles(), {0, 45, 0}));
  EXPECT_TRUE(Near(node->Scale(), {3, 3, 2})) << "at 1 it would be twice as large";
}

TEST_F(EffectsTest, CurvesThatAreOverStayOver) {
  DescribeAll();
  node = host::Build(R"({"name": "effect", "active": false, "components": [
      {"$type": "EffectTransformAnimation", "durationTime": 1, "curveInfoList": [
        {"animationCurve": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]], "after": "Once"}},
        {"animationCurve": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]], "after": "Loop"},
         "includeList": [false, true, false, false]}]}]})");
  SwitchOn(5, 0.25f);
  EXPECT_TRUE(Near(node->Position(), {1, 0.25f, 0}));
  node->Active(false);
  SwitchOn(2, 0.25f);
  EXPECT_TRUE(Near(node->Position(), {0, 0.5f, 0}));
}

TEST_F(EffectsTest, ThingsPatrolOrSwing) {
  const Ref<EffectMoveThis> effect = Add<EffectMoveThis>();
  node->Position({0, 0, 5});
  effect->moveY = 10;
  effect->PosCurve = Curve::Line({0, 0}, {1, 1});
  effect->GraphTimeMultiplier = 2;
  effect->delayTime = 0.5f;
  effect->rotationSpeed = {0, 90, 0};
  SwitchOn(2, 0.5f);
  EXPECT_TRUE(Near(node->Position(), {0, 2.5f, 5}));
  EXPECT_TRUE(Near(node->Angles(), {0, 45, 0}));
  Step(4, 0.5f);
  EXPECT_TRUE(Near(node->Position(), {0, 0, 5})) << "begins again";
  Step(3, 0.5f);
  node->Active(false);
  EXPECT_EQ(node->Position(), Vec3(0, 0, 5)) << "else it would begin where it was hidden, and creep away";

  effect->wayPoints = {{0, 0, 0}, {8, 3, 0}, {8, 3, 8}};
  effect->delayTime = 0;
  effect->rotationSpeed = {};
  SwitchOn(1, 0);
  EXPECT_EQ(node->Position(), Vec3());
  Step(96);
  EXPECT_NEAR(node->Position().x, 6 * 8 / std::sqrt(73.f), 0.1f);
  EXPECT_NEAR(node->Forward().y, 0, 1e-5f) << "it looks ahead, not up";
  Step(128);
  EXPECT_GT(node->Position().z, 4) << "on the way to the last one";
  Step(256);
  EXPECT_LT(node->Position().z, 1) << "and back";
  effect->wayPoints = {{0, 0, 0}};  // the list gets shorter on the way
  Step();
  node->Active(false);
  SwitchOn(50);
  EXPECT_LT(glm::length(node->Position()), 1);
}

TEST_F(EffectsTest, ThingsTurnByThemselves) {
  const Ref<Node> parent = Node::Create("parent");
  parent->Angles({0, 90, 0});
  node->Parent(parent, false);
  const Ref<EffectRotateThis> rotates = Add<EffectRotateThis>();
  rotates->rotationSpeed = {0, 64, 0};
  rotates->Enabled(false);
  SwitchOn();
  node->LocalAngles({0, 20, 0});
  rotates->Enabled(true);
  Step(5);
  EXPECT_NEAR(node->LocalAngles().y, 30, 1e-3f);
  node->Active(false);
  node->Active(true);
  EXPECT_NEAR(node->LocalAngles().y, 20, 1e-3f);
  host::DestroyNow(rotates);

  const Ref<EffectKeepRotate> keeps = Add<EffectKeepRotate>();
  keeps->rotation = {0, 30, 0};
  SwitchOn();
  parent->Turn({0, 45, 0});
  Step();
  EXPECT_NEAR(node->Angles().y, 30, 1e-3f);
  host::DestroyNow(keeps);

  AddMainCamera({10, 10, 0});
  const Ref<BillBoardOnlyY> upright = Add<BillBoardOnlyY>();
  SwitchOn();
  EXPECT_TRUE(Near(node->Forward(), {1, 0, 0}));
  host::DestroyNow(upright);
  const Ref<Billboard> billboard = Add<Billboard>();
  billboard->updateIvl = 3;
  SwitchOn(3);
  EXPECT_NEAR(node->Forward().y, 0, 1e-5f);
  Step();
  EXPECT_NEAR(node->Forward().y, std::sqrt(0.5f), 1e-5f);
  EXPECT_LT(node->Up().y, 0);
}

TEST_F(EffectsTest, ThingsFloat) {
  const Ref<FloatingObjAnim> floats = Add<FloatingObjAnim>();
  node->Position({1, 2, 3});
  floats->menu = FloatingType::Piaofu_X;
  floats->moveSpped = 100;
  SwitchOn();
  EXPECT_TRUE(Near(node->Position(), Vec3(1, 2, 3) + Vec3(std::cos(1.f) * 0.8f, 0, 0)));
  Step(6);
  EXPECT_TRUE(Near(node->Position(), Vec3(1, 2, 3) + Vec3(std::cos(7.f) * 0.8f, 0, 0)));
  Step();
  EXPECT_TRUE(Near(node->Position(), Vec3(1, 2, 3) + Vec3(std::cos(1.f) * 0.8f, 0, 0))) << "the phase ends at 6";
  floats->menu = FloatingType::Rot_X;
  floats->rotspped = 32;
  Step();
  EXPECT_EQ(node->Position(), Vec3(1, 2, 3));
  Step();
  EXPECT_NEAR(node->Angles().x, 359, 0.01f);
}

TEST_F(EffectsTest, PartsAreShownInTime) {
  const Ref<Node> child = Node::Create("child", node), hidden = Node::Create("hidden", node);
  hidden->Active(false);
  const Ref<host::Camera> camera = AddMainCamera({0, 0, -10});
  node->Add<EffectAutoVisible>();
  Step(2);
  EXPECT_TRUE(child->Active());
  camera->Self().Angles({0, 180, 0});
  Step();
  EXPECT_FALSE(child->Active());
  camera->Self().Angles({0, 0, 0});
  Step();
  EXPECT_TRUE(child->Active());
  EXPECT_FALSE(hidden->Active());

  const Ref<DelayActiveChild> delays = Add<DelayActiveChild>();
  delays->objAry = {child};
  SwitchOn(31);
  EXPECT_FALSE(child->Active());
  Step();
  EXPECT_TRUE(child->Active());
  node->Active(false);
  SwitchOn(16);
  node->Active(false);
  Step(32);
  EXPECT_FALSE(child->Active()) << "it was switched off before its time";
}

TEST_F(EffectsTest, AnimationsStartLateAndAtTheirSpeed) {
  node->Active(false);
  const auto clip = std::make_shared<host::AnimationClip>();
  const Ref<host::Animation> animation = node->Add<host::Animation>();
  animation->playAtStart = false;
  animation->Add(host::Held(clip), "spin");
  node->Add<AnimationSpdSetter>()->Ary = {{"spin", 3}, {"none", 2}};
  node->Add<DelayAnim>()->delayTime = 1;
  SwitchOn();
  EXPECT_EQ(animation->Named("spin")->speed, 3);
  host::Time().Scale(0.001f);
  Step(16);
  EXPECT_TRUE(animation->orders.empty());
  Step(20);
  EXPECT_EQ(animation->orders.size(), 1u) << "real time counts";
}

TEST_F(EffectsTest, TheCrystalBallFades) {
  const Ref<Node> ball = Node::Create("shuijingqiu02", Node::Create("table", node));
  const Ref<host::SkinnedRenderer> renderer = ball->Add<host::SkinnedRenderer>();
  const Ref<host::Material> glass = host::Material::Create(host::Shader::Find("Unlit/Color"));
  glass->Set("_Color", Rgba{0.5f, 1, 1, 0.25f});
  renderer->Shared({glass});
  const Ref<LoginShuiingqiuFade> fade = Add<LoginShuiingqiuFade>();
  fade->PlayFade(1.8f);  // before the scene is shown
  SwitchOn(15);
  EXPECT_EQ(glass->Shader()->Name(), "Standard");
  EXPECT_NEAR(glass->Colour("_Color").a, 0.5f, 0.01f);
  Step(16);
  EXPECT_EQ(glass->Colour("_Color"), (Rgba{0.5f, 1, 1, 0}));
  fade->PlayFade(0.5f);
  Step(16);
  EXPECT_EQ(glass->Colour("_Color").a, 1) << "too short for a fade";
  fade->PlayFade(0.8f);
  Step();
  EXPECT_EQ(glass->Colour("_Color").a, 0);
}

TEST_F(EffectsTest, ObjectsStayLitInADarkScene) {
  const Ref<host::Material> a = AddRenderer(node)->OwnMaterial(), b = AddRenderer(Node::Create("b"))->OwnMaterial();
  const Ref<EffectBlackScene> dark = Node::Create("dark")->Add<EffectBlackScene>();
  int ended = 0;
  dark->OnBlackScreenFinished += Delegate<void()>([&] { ++ended; });
  dark->SceneBlack(3, {node});
  EXPECT_FALSE(a->Has("lightTest")) << "there is no lighting";

  AddMainCamera()->Self().Add<LightFaceEffect>();
  dark->SceneBlack(3, {node});
  EXPECT_EQ(a->Float("lightTest"), 2.5f);
  Step(4, 0.25f);
  dark->SceneBlack(1, {host::FindNode("b"), node});
  Step(7, 0.25f);
  EXPECT_EQ(a->Float("lightTest"), 2.5f);
  EXPECT_EQ(b->Float("lightTest"), 2.5f);
  Step(2, 0.25f);
  EXPECT_EQ(a->Float("lightTest"), 1);
  EXPECT_EQ(b->Float("lightTest"), 1);
  EXPECT_EQ(ended, 1);

  dark->SceneBlack(3, {node});
  Step(4, 0.25f);
  dark->Pause();
  Step(40, 0.25f);
  EXPECT_EQ(a->Float("lightTest"), 2.5f);
  dark->Resume();
  Step(7, 0.25f);
  EXPECT_EQ(ended, 1);
  Step(2, 0.25f);
  EXPECT_EQ(ended, 2);

  dark->SceneBlack(3, {node});
  dark->Self().Active(false);
  EXPECT_EQ(a->Float("lightTest"), 1) << "nobody would end it any more";
}

TEST_F(EffectsTest, LightningFlickers) {
  const auto light = [] { return host::ShaderGlobals().Float("_LightFaceScale"); };
  Add<Flash>()->mLight = 2;
  SwitchOn(27, 0.125f);
  EXPECT_EQ(light(), 0);
  Step(2, 0.125f);
  float brightest = 0;
  for (int i = 0; i < 200; ++i) {
    brightest = std::max(brightest, light());
    EXPECT_GE(light(), 2);
    EXPECT_LE(light(), 3);
    Step();
  }
  EXPECT_GT(brightest, 2);
  EXPECT_EQ(light(), 2);
}

TEST_F(EffectsTest, ObjectsFadeInAndOut) {
  const Ref<host::MeshRenderer> renderer = AddRenderer(node, "Engine/Lightmap Transparent");
  const Ref<host::Material> material = renderer->OwnMaterial();
  const auto alpha = [&] { return material->Float("_Alpha"); };
  const Ref<AlphaControl> fade = Add<AlphaControl>();
  SwitchOn();
  EXPECT_FALSE(fade->Enabled()) << "it has nothing to do";
  fade->TargetAlpha(0);
  Step();
  EXPECT_EQ(alpha(), 1 - 1 / 32.f);
  Step(32 * 6);
  EXPECT_FALSE(renderer->Enabled() || fade->Enabled());
  fade->TargetAlpha(1);
  EXPECT_TRUE(renderer->Enabled());
  const float before = alpha();
  Step();
  EXPECT_NEAR(alpha() - before, 0.05f / 32, 0.001f) << "slowly out of nothing";
  host::DestroyNow(fade);

  const Ref<AlphaControlByTime> byTime = Add<AlphaControlByTime>();
  SwitchOn();
  byTime->FadeTime(0);
  material->Set("_Alpha", 1.f);
  byTime->TargetAlpha(0.5f);
  Step(16);
  EXPECT_FLOAT_EQ(alpha(), 0.75f);
  Step(17);
  EXPECT_EQ(alpha(), 0.5f);
  EXPECT_FALSE(byTime->Enabled());
  EXPECT_TRUE(renderer->Enabled());
}

TEST_F(EffectsTest, ActorsLeaveImagesBehind) {
  const Ref<host::SkinnedRenderer> body = node->Add<host::SkinnedRenderer>();
  body->Mesh(host::Mesh::Create());
  body->Mesh()->vertices = {{0, 0, 0}, {1, 0, 0}};
  const Ref<Ghost> ghost = node->Add<Ghost>();
  ghost->mRenders = {body};
  ghost->mTimeInterval = 0.3f;
  const auto images = [] {
    std::vector<Ref<Node>> all;
    for (const Ref<host::MeshHolder>& holder : host::FindAll<host::MeshHolder>()) all.push_back(&holder->Self());
    return all;
  };
  node->Position({5, 0, 0});
  ghost->Active();
  node->Position({6, 0, 0});
  ASSERT_EQ(images().size(), 1u);
  const Ref<Node> first = images()[0];
  EXPECT_EQ(first->Name(), "yingzi");
  EXPECT_EQ(first->Position(), Vec3(5, 0, 0));
  Step(8);
  const std::vector<Rgba8> colours = first->Get<host::MeshHolder>()->Mesh()->colours;
  ASSERT_EQ(colours.size(), 2u);
  EXPECT_NEAR(colours[1].r, 127, 17);
  Step(10);
  EXPECT_FALSE(first);
  EXPECT_EQ(images().size(), 1u);
  Step(3);
  EXPECT_EQ(images().size(), 2u);
  Step(32);
  EXPECT_TRUE(images().empty());

  ghost->Active();
  host::DestroyNow(ghost);
  EXPECT_TRUE(images().empty());
}

TEST_F(EffectsTest, ARideShakesTheCamera) {
  const Ref<host::Camera> camera = AddMainCamera();
  const Ref<CameraControl> control = camera->Self().Add<CameraControl>();
  const Ref<Shake_on_train> shake = camera->Self().Add<Shake_on_train>();
  Step();
  EXPECT_FLOAT_EQ(control->offSetAdjust.y, 0.4f * std::sin(0.8f));
  float left = 0, right = 0, low = 1;
  for (int i = 0; i < 2000; ++i) {
    const float before = control->offSetAdjust.x;
    Step();
    const Vec3 now = control->offSetAdjust;
    EXPECT_LT(std::abs(now.x - before), 0.3f) << "it sways, it doesn't jump";
    left = std::min(left, now.x);
    right = std::max(right, now.x);
    low = std::min(low, now.y);
  }
  EXPECT_GE(low, 0);
  EXPECT_GE(left, -6);
  EXPECT_LT(left, -1);
  EXPECT_LE(right, 8);
  EXPECT_GT(right, 2);
  shake->shake_x = shake->shake_y = false;
  Step();
  EXPECT_EQ(control->offSetAdjust, Vec3());
}

TEST_F(EffectsTest, LinesShowForAWhile) {
  const Ref<IndicatorRender> draws = node->Add<IndicatorRender>();
  EXPECT_EQ(IndicatorRender::Insctance(), draws);
  const auto points = [] { return host::FindAll<host::LineRenderer>().back()->points; };
  draws->DrawCircle({}, 2, {1, 0, 0, 1}, 1);
  ASSERT_EQ(points().size(), 25u);
  EXPECT_TRUE(Near(points()[0], {2, 0, 0}) && glm::distance(points()[24], Vec3(2, 0, 0)) < 1e-5f);
  EXPECT_LT(glm::distance(points()[6], Vec3(0, 0, 2)), 1e-5f);
  const Ref<host::LineRenderer> circle = host::FindOne<host::LineRenderer>();
  EXPECT_EQ(circle->SharedMaterial()->Colour("_Color"), (Rgba{1, 0, 0, 1}));

  std::vector<Vec3> corners(8);
  for (int i = 0; i < 8; ++i) corners[i].x = static_cast<float>(i);
  draws->DrawBound(corners, {});
  EXPECT_EQ(points().size(), 17u);
  EXPECT_EQ(points()[16], corners[1]);
  corners.pop_back();
  draws->DrawBound(corners, {});
  EXPECT_EQ(points().size(), 2u);
  draws->DrawIndicator(ERenderType::ECircle, Value::Box(corners), {}, 0);
  draws->DrawIndicator(ERenderType::ELine, 3, {}, 0);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::AllOf(testing::SizeIs(3), testing::Each("data format error")));
  draws->DrawIndicator(static_cast<ERenderType>(3), {}, {}, 0);
  EXPECT_EQ(host::FindAll<host::LineRenderer>().size(), 5u);
  Step(2);
  EXPECT_EQ(host::FindAll<host::LineRenderer>().size(), 1u);
  Step(31);
  EXPECT_TRUE(circle);
  Step(2);
  EXPECT_FALSE(circle);
  draws->DrawLine({}, {1, 0, 0}, {}, 100);
  host::DestroyNow(node);
  EXPECT_FALSE(host::FindOne<host::LineRenderer>());
}

TEST_F(EffectsTest, RibbonsLinkObjectsAndFaceTheCamera) {
  const Ref<LinkEffect> link = node->Add<LinkEffect>();
  link->material = host::Material::Create(host::Shader::Find("Particles/Additive"));
  link->startGo = Node::Create("from");
  link->endGo = Node::Create("to");
  link->endGo->Position({10, 0, 0});
  Step();
  EXPECT_EQ(link->m_fOffsetY, 0) << "nobody looks";
  AddMainCamera({5, 20, 0});
  Step(2, 1);
  EXPECT_FLOAT_EQ(link->m_fOffsetY, -1.6f);
  EXPECT_NEAR(link->material->Offset().y, -0.6f, 1e-5f);
  EXPECT_EQ(link->material->Tiling(), Vec2(1, 0.1f));
  const auto at = [&](float x, float y) { return Vec3(link->matrix * Vec4(x, y, 0, 1)); };
  EXPECT_LT(glm::distance(at(0, -1), Vec3(0, 0, 0)), 1e-4f);
  EXPECT_LT(glm::distance(at(0, 1), Vec3(10, 0, 0)), 1e-4f);
  EXPECT_NEAR(glm::distance(at(-1, 0), at(1, 0)), 2, 1e-4f);
  EXPECT_NEAR(std::abs(at(1, 0).z), 1, 1e-4f) << "across the view";
  const auto& records = host::Drawing().records;
  EXPECT_TRUE(
      std::any_of(records.begin(), records.end(), [](const auto& r) { return r.what == host::DrawRecord::Mesh; }));
}

}  // namespace
}  // namespace velmora
