#include "action/acts/engine_delegate.h"
#include "config/conf.h"
#include "core/hub.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/draw/renderers.h"
#include "host/ui/mask.h"
#include "render/layer_def.h"
#include "scene/entity/engine_components_cache.h"
#include "support/scene_test.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/types.h"
#include "ui_content/game_actor_avatar.h"
#include "ui_content/graphics/game_ui_effect.h"
#include "ui_content/graphics/ui_effect_scale.h"
#include "world/config_pack.h"

namespace velmora::Game::UI {
namespace {

constexpr const char* knight = R"({"name": "knight",
  "components": [{"$type": "EngineComponentsCache", "renderers": [{"$node": "body"}]},
    {"$type": "Animation", "Clips": [{"$asset": "knight_stand.anim"}, {"$asset": "knight_bow.anim"}]}],
  "children": [{"name": "body", "components": [{"$type": "SkinnedRenderer", "Materials": [{"$asset": "steel.mat"}]}]},
    {"name": "hand"}, {"name": "back"}, {"name": "feet"}]})";
constexpr const char* sword = R"({"name": "sword", "components": [{"$type": "EngineComponentsCache",
    "renderers": [{"$node": "blade"}]}],
  "children": [{"name": "blade", "components": [{"$type": "MeshRenderer", "Materials": [{"$asset": "steel.mat"}]}]}]})";
constexpr const char* halo = R"({"name": "halo", "components": [{"$type": "ParticleSystem", "StartSize": 2},
    {"$type": "ParticleRenderer", "Order": 3, "Materials": [{"$asset": "steel.mat"}]}],
  "children": [{"name": "ring", "scale": [4, 4, 4], "components": [{"$type": "MeshRenderer", "Order": 1}]}]})";
constexpr const char* salute = R"({"LiftTime": 0.5, "ListComponent": [
  {"$type": "Engine.Implement.ActEvent", "TriggerTime": 0, "EventName": "salute"}]})";
constexpr const char* shine = R"({"LiftTime": 0.1, "ListComponent": [
  {"$type": "Engine.Implement.ActActorChangeShader", "ShaderName": "Particles/Additive"}]})";

constexpr const char* frame = R"({"name": "UI-Hero", "components": [{"$type": "Canvas", "Order": 40},
    {"$type": "Raycaster"}],
  "children": [
    {"name": "Model", "components": [{"$type": "UIRect", "SizeDelta": [800, 800]}, {"$type": "Image"}]},
    {"name": "Light"}]})";

/// A frame over a running scene.
class PreviewTest : public SceneTest {
 protected:
  PreviewTest()
      : SceneTest([](ResourceSite& site) {
          site.Bundle("knights.bundle")
              .Template("knight.prefab", knight)
              .Template("sword.prefab", sword)
              .Add(host::AssetKind::Clip, "knight_stand.anim", R"({"Wrap": "Loop"})")
              .Add(host::AssetKind::Clip, "knight_bow.anim", "{}")
              .Add(host::AssetKind::Material, "steel.mat", R"({"Shader": "Unlit/Color"})")
              .Text("salute.txt", salute)
              .Text("shine.txt", shine)
              .Template("halo.prefab", halo)
              .Template("glow.prefab", halo);
          return std::vector<std::string>{"knights.bundle"};
        }) {
    DescribeUi();
    const auto table = [&](const std::string& name, std::string_view rows) {
      host::WriteFile(folder / ("tables/" + name + ".json"), AsBytes(rows));
    };
    table("ConfCharacterModel", R"([
      {"sn": "knight", "modelSn": "knight.prefab", "modelSize": 2, "modelSizeUI": 1.5, "stand_act": "stand"},
      {"sn": "wolf", "modelSn": "wolf.prefab", "modelSizeUI": 1},
      {"sn": "saint", "modelSn": "knight.prefab", "modelSizeUI": 1, "modelBgEffect": "halo.prefab"}])");
    table("ConfEffectMusic", R"([{"sn": "halo.prefab", "soundname": "choir"}])");
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(folder / "tables")));
    logic->Init(host::Build(frame));
  }
  template <class T>
  bool Arrives(const T& widget) {
    return StepUntil([&] { return widget->Actor() && widget->Actor()->GameObject(); });
  }
  int Entities() { return SceneTest::Entities().GetEntityCount(); }

  const std::shared_ptr<UILogicBase> logic = std::make_shared<UILogicBase>();
};

std::shared_ptr<HangObjInfo> Sword(const std::string& name, const std::string& place, int order) {
  const auto info = std::make_shared<HangObjInfo>();
  info->Name = name;
  info->ModelName = "sword.prefab";
  info->HangPoint = place;
  info->LocalScale = {1, 1, 1};
  info->LocalPos = {0, 1, 0};
  info->SortingOrder = order;
  return info;
}

TEST_F(PreviewTest, ACharacterStandsInTheFrameWithAllItCarries) {
  const auto hero = logic->Make<GameActorAvatar>("Model");
  hero->Scale({2, 2, 2});
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("ConfModel is null:"));
  hero->ModelSn("knight");
  hero->Position({0, -300, 0});
  hero->SetRotation(90, 0);
  const auto weapon = Sword("weapon", "hand", 0), wings = Sword("wings", "back", 600),
             mount = Sword("mount", "feet", 5);
  for (const auto& info : {weapon, wings, mount, Sword("tail", "nowhere", 5)}) hero->AddHangObj(info);
  hero->AddHangObj(weapon);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("已存在挂件。weapon"));
  logic->OnShow({});
  ASSERT_TRUE(Arrives(hero));

  const Ref<host::Node> model = hero->Actor()->GameObject();
  EXPECT_EQ(model->Parent(), hero->gameObject);
  EXPECT_EQ(model->Scale(), Vec3(2 * 200 * 1.5f));
  EXPECT_EQ(model->LocalPosition(), Vec3(0, -300, 0));
  EXPECT_NEAR(model->Forward().x, 1, 1e-5f);
  const Ref<host::Renderer> body = model->Find("body")->Get<host::Renderer>();
  EXPECT_EQ(body->Self().Layer(), LayerDef::UI);
  EXPECT_EQ(body->Order(), 501);

  ASSERT_TRUE(StepUntil([&] { return static_cast<bool>(mount->HangObj->GameObject()); }));
  const std::pair<std::shared_ptr<HangObjInfo>, int> orders[] = {{weapon, 2000}, {wings, 600}, {mount, 5}};
  for (const auto& [info, order] : orders) {
    const Ref<host::Node> object = info->HangObj->GameObject();
    EXPECT_EQ(object->Parent(), hero->getBindPoint(info->HangPoint)) << info->Name;
    EXPECT_EQ(object->LocalPosition(), Vec3(0, 1, 0));
    EXPECT_EQ(object->Find("blade")->Get<host::Renderer>()->Order(), order);
    EXPECT_EQ(object->Find("blade")->Layer(), LayerDef::UI);
  }
  EXPECT_EQ(Entities(), 4);
  hero->RemoveHangObj("wings");
  EXPECT_EQ(Entities(), 3);

  logic->Dispose();
  EXPECT_EQ(Entities(), 0);
  EXPECT_FALSE(model->ActiveInTree());
}

TEST_F(PreviewTest, ItTurnsUnderTheFinger) {
  const auto hero = logic->Make<GameActorAvatar>("Model");
  hero->ModelSn("knight");
  hero->Load();
  ASSERT_TRUE(Arrives(hero));
  float yaw = 0;
  const auto turn = [&](const Ref<host::Node>&, const host::PointerEvent& event) {
    hero->SetRotation(yaw -= event.delta.x / 2, 0);
  };
  hero->AddDragCallBack(GameUIComponent::PointerEventDelegate::While(hero.get(), turn));
  Drag({960, 540}, {1140, 540});
  EXPECT_LT(yaw, -45);
  EXPECT_NEAR(glm::degrees(std::asin(hero->Actor()->GameObject()->Forward().x)), std::max(yaw, -180 - yaw), 0.1f);
}

TEST_F(PreviewTest, TheModelThatWasChosenLastWins) {
  const auto hero = logic->Make<GameActorAvatar>("Model");
  int loads = 0;
  hero->OnLoadAction([&] { ++loads; });
  hero->ModelSn("wolf");
  hero->Load();
  hero->ModelSn("knight");
  EXPECT_EQ(Entities(), 0) << "the wolf doesn't come any more";
  hero->Load();
  const Ref<IActorEntity> knight = hero->Actor();
  hero->ModelSn("knight");
  hero->Load();
  logic->OnShow({});
  EXPECT_EQ(hero->Actor(), knight) << "it is on its way";
  ASSERT_TRUE(Arrives(hero));
  hero->ModelSn("wolf");
  EXPECT_EQ(hero->Actor()->Name(), "knight.prefab") << "stays until the next one is asked for";
  hero->Load();
  ASSERT_TRUE(Arrives(hero));
  Step(10);
  EXPECT_EQ(hero->Actor()->Name(), "wolf.prefab");
  EXPECT_EQ(loads, 2);
  EXPECT_EQ(Entities(), 1);

  hero->OnLoadAction([&] { hero->DisposeActor(); });
  hero->ModelSn("knight");
  hero->Load();
  ASSERT_TRUE(StepUntil([&] { return !hero->Actor(); }));
  EXPECT_EQ(Entities(), 0);
  hero->ModelSn("nobody");
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("ConfCharacterModel 无sn nobody"));
}

TEST_F(PreviewTest, NothingStaysWhenTheFrameClosesInTheMiddleOfALoad) {
  const auto hero = logic->Make<GameActorAvatar>("Model");
  const auto light = logic->Make<GameUIEffect>("Light");
  bool came = false;
  hero->OnLoadAction([&] { came = true; });
  light->OnLoadAction([&] { came = true; });
  hero->AddHangObj(Sword("weapon", "hand", 0));
  hero->ModelSn("saint");
  hero->LoadWithPreAct("salute.txt");
  hero->Load();
  light->PrefabName("glow.prefab");
  EXPECT_EQ(Entities(), 2);
  logic->Dispose();
  host::Destroy(logic->RootObj());
  EXPECT_EQ(Entities(), 0);
  EXPECT_EQ(Scene().EffectCount(), 0);
  Step(30);
  EXPECT_EQ(Entities(), 0);
  EXPECT_FALSE(came);
}

TEST_F(PreviewTest, ItActsAsSoonAsItIsThere) {
  std::vector<std::string> events;
  Engine::EngineDelegate::OnActEvent = [&](const auto&, const std::string& name, const auto&...) {
    events.push_back(name);
  };
  const auto hero = logic->Make<PlayerActorAvatar>("Model");
  hero->ModelSn("knight");
  hero->PlayACT("bite.txt");
  hero->PlayACT("salute.txt");
  hero->CrossFadeFBXAnim("bow", true);
  hero->Load();
  ASSERT_TRUE(Arrives(hero));
  ASSERT_TRUE(StepUntil([&] { return !events.empty(); }));
  EXPECT_THAT(events, testing::ElementsAre("salute"));
  const Ref<host::Animation> animation = hero->Actor()->GameObject()->Get<host::Animation>();
  EXPECT_TRUE(animation->Playing("knight_bow"));
  ASSERT_TRUE(StepUntil([&] { return animation->Playing("knight_stand"); }));

  hero->LoadWithPreAct("salute.txt");
  ASSERT_TRUE(StepUntil([&] { return events.size() == 2; }));
  hero->SetVisible(false);
  hero->ModelSn("wolf");
  hero->LoadWithPreAct("bite.txt");
  ASSERT_TRUE(StepUntil([&] { return events.size() == 3; }));
  EXPECT_EQ(events.back(), "growl");
  EXPECT_EQ(hero->Actor()->Name(), "wolf.prefab");
  EXPECT_TRUE(hero->Visible());
}

TEST_F(PreviewTest, LooksStayFromModelToModel) {
  const auto hero = logic->Make<GameActorAvatar>("Model");
  const auto load = [&](const std::string& sn) {
    hero->ModelSn(sn);
    hero->Load();
    return Arrives(hero);
  };
  const auto look = [&] { return hero->Actor()->CurShaderName(); };
  ASSERT_TRUE(load("knight"));
  EXPECT_EQ(look(), "Engine/Role/UIRole");
  EXPECT_EQ(hero->UILightingShader.materialFloatParamDic["_Rim"], 0);
  hero->ShowInvisible();
  EXPECT_EQ(look(), "Engine/RoleTransparent");
  ASSERT_TRUE(load("wolf"));
  EXPECT_EQ(look(), "Engine/Role/UIRole");
  hero->SetGreyShader();
  ASSERT_TRUE(load("knight"));
  EXPECT_EQ(look(), "Engine/Role/RoleGrey");

  hero->SetTransparentShader();
  hero->startAlpha = 0.25f;
  hero->endAlpha = 0.75f;
  hero->FadeShow(true);
  const Ref<host::Renderer> body = hero->Actor()->GameObject()->Find("body")->Get<host::Renderer>();
  const auto alpha = [&] { return body->SharedMaterial()->Float("_Alpha"); };
  EXPECT_EQ(alpha(), 1);
  Step(16);
  logic->Update();
  EXPECT_EQ(alpha(), 0.5f);
  Step(32);
  logic->Update();
  hero->endAlpha = 1;
  logic->Update();
  EXPECT_EQ(alpha(), 0.75f);
  hero->PlayACT("shine.txt");
  ASSERT_TRUE(StepUntil([&] { return look() == "Particles/Additive"; }));
  ASSERT_TRUE(StepUntil([&] { return look() != "Particles/Additive"; }));
  EXPECT_EQ(alpha(), 0.75f);
  EXPECT_EQ(hero->UITransparentShader.materialFloatParamDic["_Alpha"], 1) << "the next model begins as this one did";

  // Without its bright edge, whichever preset has it.
  const MaterialEffectInfo own{
      .name = "Own", .shaderName = hero->UILightingShader.shaderName, .materialFloatParamDic = {{"_Rim", 0.5f}}};
  hero->DisposeActor();
  hero->ReplaceShader(own);
  ASSERT_TRUE(load("wolf"));
  EXPECT_EQ(own.materialFloatParamDic["_Rim"], 0);
}

TEST_F(PreviewTest, TheLightBehindAModelGoesAndComesWithIt) {
  std::vector<std::string> sounds;
  Functions::Scene::AddSound += [&](const std::string& name, const auto&) {
    sounds.push_back(name);
    return Ref<host::AudioSource>();
  };
  const auto hero = logic->Make<GameActorAvatar>("Model");
  hero->ModelSn("saint");
  hero->Load();
  ASSERT_TRUE(Arrives(hero));
  const Ref<host::Node> place = logic->RootObj()->Find("BgEffect");
  ASSERT_TRUE(place);
  Ref<host::Renderer> ring;
  ASSERT_TRUE(StepUntil([&] { return static_cast<bool>(ring = place->GetBelow<host::MeshRenderer>()); }));
  Step();
  EXPECT_EQ(ring->Order(), 503) << "its own order counts";
  hero->SetVisible(false);
  EXPECT_FALSE(place->Active());
  hero->SetVisible(true);
  EXPECT_TRUE(place->Active());
  EXPECT_THAT(sounds, testing::ElementsAre("choir"));
  hero->ModelSn("knight");
  hero->Load();
  ASSERT_TRUE(Arrives(hero));
  EXPECT_FALSE(place->Active());
  static_cast<GameUIComponent&>(*hero).Dispose(false);
  EXPECT_FALSE(place);
  EXPECT_EQ(Entities(), 0);
}

/// An effect in a frame, and what it is made of.
class UIEffectTest : public PreviewTest {
 protected:
  UIEffectTest() { light->PrefabName("halo.prefab"); }
  void Look() {
    const Ref<host::Node> object = light->Actor()->GameObject();
    flames = object->Get<host::ParticleSystem>();
    ring = object->Find("ring")->Get<host::MeshRenderer>();
  }
  int FlameOrder() const { return flames->Self().Get<host::ParticleRenderer>()->Order(); }

  const std::shared_ptr<GameUIEffect> light = logic->Make<GameUIEffect>("Light");
  Ref<host::ParticleSystem> flames;
  Ref<host::Renderer> ring;
};

TEST_F(UIEffectTest, EffectsFitInAmongTheGraphics) {
  FrameMgr::Instance()->UIEffectScaleFactor(0.75f);
  light->SetOrder(41);
  light->Position({0, 5, 0});
  ASSERT_TRUE(Arrives(light));
  Step();
  Look();
  EXPECT_EQ(flames->startSize, 0) << "until it has a size";
  EXPECT_EQ(FlameOrder(), 41);
  EXPECT_EQ(ring->Self().Layer(), LayerDef::UI);
  EXPECT_EQ(light->Actor()->GameObject()->LocalPosition(), Vec3(0, 5, 0));
  light->SetScale(2);
  light->AddSortingOrder(true);
  Step();
  EXPECT_EQ(flames->startSize, 3);
  EXPECT_EQ(ring->Self().Scale(), Vec3(6));
  EXPECT_EQ(FlameOrder(), 44);
  EXPECT_EQ(ring->Order(), 42);

  light->PrefabName("glow.prefab");
  ASSERT_TRUE(Arrives(light));
  Step();
  ASSERT_TRUE(flames);
  EXPECT_EQ(flames->startSize, 2) << "as it came";
  EXPECT_EQ(ring->Self().Scale(), Vec3(4));
  EXPECT_EQ(FlameOrder(), 3);
  Look();
  EXPECT_EQ(flames->startSize, 3) << "the next one takes everything over";
  EXPECT_EQ(ring->Order(), 42);
}

TEST_F(UIEffectTest, MasksCutEffects) {
  const Ref<host::Node> list = host::Build(R"({"name": "List", "components": [{"$type": "Image"}, {"$type": "Mask"}],
      "children": [{"name": "Item", "components": [{"$type": "Image"}, {"$type": "Mask"}]}]})",
                                           logic->RootObj());
  light->gameObject->Parent(list->Find("Item"));
  light->Maskable(true);
  light->SetScale(1);
  light->OnLoadAction([&] { EXPECT_EQ(light->Actor()->Scale(), Vec3()) << "not before it is masked"; });
  ASSERT_TRUE(Arrives(light));
  Step();
  EXPECT_EQ(light->Actor()->Scale(), Vec3(1));
  Look();
  const Ref<host::Renderer> flame = flames->Self().Get<host::ParticleRenderer>();
  const auto reference = [&] { return flame->SharedMaterial()->Float("_Stencil"); };
  EXPECT_EQ(reference(), 3);
  list->Get<host::Mask>()->Enabled(false);
  light->ForceRefersh();
  EXPECT_EQ(reference(), 1);
  light->Maskable(false);
  Step();
  EXPECT_FALSE(flame->SharedMaterial()->Has("_Stencil"));
  light->Maskable(true);
  Step();
  light->DisposeActor();
  EXPECT_FALSE(flame->SharedMaterial()->Has("_Stencil")) << "its next place may have no masks";
}

TEST_F(UIEffectTest, EffectsGoWithTheSceneAndComeWithTheFrame) {
  ASSERT_TRUE(Arrives(light));
  const Ref<IEntity> first = light->Actor();
  light->PrefabName("halo.prefab");
  logic->OnShow({});
  EXPECT_EQ(light->Actor(), first);
  light->PrefabNameSpecialSound("halo.prefab");
  EXPECT_EQ(light->Actor(), first);
  light->SetVisible(false);
  light->PrefabNameSpecialSound("halo.prefab");
  EXPECT_FALSE(first) << "it begins anew";
  ASSERT_TRUE(Arrives(light));
  const Ref<IEntity> second = light->Actor();
  light->PrefabNameSpecialSound("");
  EXPECT_TRUE(second);
  light->PrefabNameSpecialSound("halo.prefab");
  EXPECT_FALSE(second) << "the name was another one";
  ASSERT_TRUE(Arrives(light));

  light->DontDestroyOnLoad(true);
  Scene().leaveScene();
  EXPECT_TRUE(light->Actor());
  light->DontDestroyOnLoad(false);
  Scene().leaveScene();
  EXPECT_FALSE(light->Actor());
  EXPECT_EQ(Entities(), 0);
  light->showPlaySound = false;
  logic->OnShow({});
  EXPECT_FALSE(light->Actor());
  light->showPlaySound = true;
  logic->OnShow({});
  EXPECT_TRUE(Arrives(light));
  EXPECT_EQ(Scene().EffectCount(), 1);
}

}  // namespace
}  // namespace velmora::Game::UI
