#include <functional>
#include <random>

#include "host/draw/renderers.h"
#include "host/motion/animation.h"
#include "host/physics/physics.h"
#include "render/effect/alpha_control.h"
#include "render/types.h"
#include "scene/body/my_ragdoll.h"
#include "scene/entity/material_effect_info.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

/// A ghoul that can fade and fall, with clips of other speeds and modes, and parts that move by themselves.
std::vector<std::string> Monsters(ResourceSite& site) {
  site.Bundle("monsters.bundle")
      .Add(host::AssetKind::Clip, "ghoul_jingjie.anim", R"({"Wrap": "Loop"})")
      .Add(host::AssetKind::Clip, "ghoul_paobu.anim", R"({"Wrap": "Loop"})")
      .Add(host::AssetKind::Clip, "ghoul_attack1.anim", "{}")
      .Add(host::AssetKind::Material, "skin.mat",
           R"({"Shader": "Engine/Lightmap Transparent", "Values": {"_Alpha": 1, "_Color": [1, 1, 1, 1]}})")
      .Template("ghoul.prefab", R"({"name": "ghoul", "components": [
          {"$type": "EngineComponentsCache", "renderers": [{"$node": "skin"}], "bindPoints": [{"$node": "tail"}]},
          {"$type": "Animation", "Clips": [
            {"$asset": "ghoul_jingjie.anim"}, {"$asset": "ghoul_paobu.anim"}, {"$asset": "ghoul_attack1.anim"}]},
          {"$type": "AnimationSpdSetter", "Ary": [{"animationName": "ghoul_paobu", "speed": 1.2}]},
          {"$type": "AlphaControl", "enabled": false, "FadeSpeed": 10}, {"$type": "MyRagdoll"}],
          "children": [
            {"name": "skin", "components": [
              {"$type": "MeshRenderer", "Materials": [{"$asset": "skin.mat"}]}, {"$type": "BoxCollider"}]},
            {"name": "tail"},
            {"name": "lamp", "components": [
              {"$type": "FloatingObjAnim", "menu": 3}, {"$type": "ParticleSystem", "PlayAtStart": false}]},
            {"name": "flash", "components": [{"$type": "EffectTransformAnimation", "durationTime": 0.1,
              "curveInfoList": [{"mAnimationType": 3, "animationCurve": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]], "after": "Once"}}]}]},
            {"name": "Bip01 Pelvis", "position": [0, 3, 0], "children": [
              {"name": "Bip01 L Thigh", "position": [-1, -1, 0], "children": [
                {"name": "Bip01 L Calf", "position": [0, -1, 0], "children": [{"name": "Bip01 L Foot", "position": [0, -1, 0]}]}]},
              {"name": "Bip01 R Thigh", "position": [1, -1, 0], "children": [
                {"name": "Bip01 R Calf", "position": [0, -1, 0], "children": [{"name": "Bip01 R Foot", "position": [0, -1, 0]}]}]},
              {"name": "Bip01 Spine1", "position": [0, 1, 0], "children": [
                {"name": "Bip01 L UpperArm", "position": [-1, 1, 0], "children": [{"name": "Bip01 L Forearm", "position": [-1, 0, 0]}]},
                {"name": "Bip01 R UpperArm", "position": [1, 1, 0], "children": [{"name": "Bip01 R Forearm", "position": [1, 0, 0]}]},
                {"name": "Bip01 Head", "position": [0, 2, 0]}]}]}]})");
  return {"monsters.bundle"};
}

std::string Print(Vec3 v) {
  return testing::PrintToString(std::vector{v.x, v.y, v.z});
}

/// All that can be seen or hit of a model, a line for each of its parts.
void Look(const host::Node& node, const std::string& above, std::vector<std::string>& lines) {
  const std::string path = above + "/" + node.Name();
  lines.push_back(path + (node.Active() ? "" : " off") + " layer " + std::to_string(node.Layer()) + " at " +
                  Print(node.LocalPosition()) + " size " + Print(node.Scale()) + " turned " + Print(node.Angles()));
  for (const Ref<host::Component>& part : node.GetAll<host::Component>()) {
    const host::Component& one = *part;
    std::string line = path + " " + typeid(one).name() + (part->Enabled() ? "" : " off");
    if (const Ref<host::Renderer> renderer = part.As<host::Renderer>()) {
      line += " order " + std::to_string(renderer->Order()) + (renderer->CastsShadows() ? " casts" : "");
      for (const Ref<host::Material>& material : renderer->Shared()) {
        line += " " + material->Name() + " " + (material->Shader() ? material->Shader()->Name() : "-") + " " +
                testing::PrintToString(material->Colour("_Color").r) + " " +
                testing::PrintToString(material->Float("_Alpha"));
      }
    }
    if (const Ref<host::Animation> animation = part.As<host::Animation>()) {
      for (const std::string& clip : animation->Names()) {
        const host::Animation::State& state = *animation->Named(clip);
        line += " " + clip + testing::PrintToString(std::vector{state.speed, state.time, state.weight}) +
                std::to_string(static_cast<int>(state.wrap)) + std::to_string(state.layer);
      }
    }
    if (const Ref<host::ParticleSystem> particles = part.As<host::ParticleSystem>()) {
      line += " " + std::to_string(particles->startSize) + (particles->Playing() ? " plays" : "");
    }
    lines.push_back(line);
  }
  for (const Ref<host::Node>& child : node.Children()) Look(*child, path, lines);
}

class UsedAgainTest : public SceneTest, public testing::WithParamInterface<const char*> {
 protected:
  UsedAgainTest() : SceneTest(&Monsters) { DescribeRender(); }
  Ref<ActorEntity> New() {
    const Ref<ActorEntity> actor = NewActor(GetParam());
    EXPECT_TRUE(Load(*actor));
    Step(8);
    return actor;
  }
  void Remove(const Ref<ActorEntity>& actor) {
    Scene().DelEntity(actor.As<Entity>());
    Step(2);
  }
  static std::vector<std::string> LookOf(const ActorEntity& actor) {
    std::vector<std::string> lines;
    Look(*actor.GameObject(), "", lines);
    return lines;
  }
};

const MaterialEffectInfo& Ice() {
  static const MaterialEffectInfo ice = [] {
    MaterialEffectInfo info;
    info.name = "ice";
    info.shaderName = "Unlit/Color";
    return info;
  }();
  return ice;
}

const std::vector<std::pair<const char*, std::function<void(ActorEntity&)>>> uses = {
    {"size and place",
     [](auto& one) {
       one.Scale(Vec3(3)), one.Position({4, 5, 6}), one.Orientation({1, 0, 0});
     }},
    {"hidden", [](auto& one) { one.Visible(false); }},
    {"unseen", [](auto& one) { one.RenderVisible(false); }},
    {"vanished", [](auto& one) { one.Vanished(true); }},
    {"layer", [](auto& one) { one.Layer(17); }},
    {"order", [](auto& one) { one.SetAddSortingOrder(100); }},
    {"fixed order", [](auto& one) { one.SetSortingOrder(100); }},
    {"shadows", [](auto& one) { one.CastShadows(CastShadows::No); }},
    {"false shadow", [](auto& one) { one.ShadowType(EShadowType::E_FakeShadow); }},
    {"outline", [](auto& one) { one.ShowBoundLineRenderer(true); }},
    {"colour",
     [](auto& one) {
       one.SetColor("_Color", {0.2f, 0, 0, 1});
     }},
    {"shader", [](auto& one) { one.ReplaceShader(Ice()); }},
    {"shader of its own", [](auto& one) { one.ReplaceOriginalShader(Ice()); }},
    {"materials",
     [](auto& one) {
       for (const auto& part : one.GameObject()->template GetAllBelow<host::Renderer>()) part->Shared({});
     }},
    {"faded",
     [](auto& one) {
       if (const Ref<AlphaControl> fade = one.GameObject()->template Get<AlphaControl>()) fade->TargetAlpha(0);
     }},
    {"colliders", [](auto& one) { one.IsPhysicsDisabled(false), one.EnableCollid(true), one.EnableCollid(false); }},
    {"no physics", [](auto& one) { one.DeletePhysics(); }},
    {"pushed over",
     [](auto& one) {
       one.IsPhysicsDisabled(false), one.ApplyForce(3, {0, 0, 1});
     }},
    {"fallen",
     [](auto& one) {
       if (const Ref<MyRagdoll> ragdoll = one.GameObject()->template Get<MyRagdoll>()) ragdoll->Init(20);
     }},
    {"parts",
     [](auto& one) {
       for (const Ref<host::Node>& part : one.GameObject()->Children()) part->Active(false), part->Scale(Vec3(2));
       host::Destroy(one.GameObject()->Child(0));
       host::Node::Create("saddle", one.GameObject())->template Add<host::MeshRenderer>();
     }},
    {"sounds", [](auto& one) { one.PlayAudio("march.ogg", true); }},
    {"effects", [](auto& one) { one.AddEffect("flame.prefab", "tail"); }},
    {"attachments",
     [](auto& one) { one.AddAttach("arrow.prefab", "tail"), one.AddActorAttach("dragon.prefab", "self")->Load(); }},
    {"movement",
     [](auto& one) {
       one.MoveStraight({9, 0, 9}), one.InBattle(true);
     }},
    {"pause", [](auto& one) { one.Pause(); }},
    {"animation",
     [](auto& one) {
       one.AnimationSpeed(2), one.CrossFade("attack1"), one.BlendPoint("tail"), one.PlayBlend("paobu", 0.5f);
     }},
    {"an act", [](auto& one) { one.PlayAct("bite.txt"); }},
    {"an end", [](auto& one) { one.AutoDestory(100); }},
};

TEST_P(UsedAgainTest, AModelKeepsNothingOfWhoHadIt) {
  const Ref<ActorEntity> first = New();
  const Ref<host::Node> model = first->GameObject();
  const std::vector<std::string> before = LookOf(*first);
  Remove(first);
  std::mt19937 dice(1);
  constexpr size_t mixes = 60;
  for (size_t life = 0; life < uses.size() + mixes && !HasFailure(); ++life) {
    const Ref<ActorEntity> one = New();
    std::string done;
    const size_t count = life < uses.size() ? 1 : 2 + dice() % 5;
    for (size_t i = 0; i < count; ++i) {
      const auto& [name, use] = uses[life < uses.size() ? life : dice() % uses.size()];
      done += std::string(done.empty() ? "" : ", ") + name;
      use(*one);
      Step(static_cast<int>(dice() % 12));
    }
    SCOPED_TRACE(done);
    Remove(one);
    const Ref<ActorEntity> next = New();
    EXPECT_EQ(next->GameObject(), model) << "it was used again";
    EXPECT_EQ(LookOf(*next), before);
    Remove(next);
  }
}

INSTANTIATE_TEST_SUITE_P(Models, UsedAgainTest, testing::Values("wolf.prefab", "ghoul.prefab"));

}  // namespace
}  // namespace velmora
