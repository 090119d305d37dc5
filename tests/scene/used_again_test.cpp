#include <functional>
#include <map>

#include "host/draw/renderers.h"
#include "scene/entity/material_effect_info.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

/// All that can be seen or hit of a model, a line for each of its nodes.
void Look(const host::Node& node, const std::string& above, std::vector<std::string>& lines) {
  const std::string path = above + "/" + node.Name();
  const Vec3 place = node.LocalPosition(), size = node.Scale();
  const Quat turn = node.LocalRotation();
  std::string line = path + (node.Active() ? "" : " off") + " layer " + std::to_string(node.Layer()) + " at " +
                     testing::PrintToString(std::vector{place.x, place.y, place.z, size.x, size.y, size.z, turn.w});
  for (const Ref<host::Component>& part : node.GetAll<host::Component>()) {
    if (!part->Enabled()) continue;  // silent sources wait for the next sound
    const host::Component& one = *part;
    line += std::string("\n  ") + typeid(one).name();
    const Ref<host::Renderer> renderer = part.As<host::Renderer>();
    if (!renderer) continue;
    line += " order " + std::to_string(renderer->Order()) + (renderer->CastsShadows() ? " casts" : "");
    for (const Ref<host::Material>& material : renderer->Shared()) {
      line += " " + material->Name() + " " + (material->Shader() ? material->Shader()->Name() : "-") + " " +
              testing::PrintToString(material->Colour("_Color").r);
    }
  }
  lines.push_back(line);
  for (const Ref<host::Node>& child : node.Children()) Look(*child, path, lines);
}

class UsedAgainTest : public SceneTest {
 protected:
  Ref<ActorEntity> NewWolf() {
    const Ref<ActorEntity> wolf = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*wolf));
    Step();
    return wolf;
  }
  static std::vector<std::string> LookOf(const ActorEntity& wolf) {
    std::vector<std::string> lines;
    Look(*wolf.GameObject(), "", lines);
    return lines;
  }
};

TEST_F(UsedAgainTest, AModelKeepsNothingOfWhoHadIt) {
  MaterialEffectInfo ice;
  ice.name = "ice";
  ice.shaderName = "Unlit/Color";
  using Use = std::function<void(ActorEntity&)>;
  const std::map<std::string, Use> uses = {
      {"size and place",
       [](auto& wolf) {
         wolf.Scale(Vec3(3)), wolf.Position({4, 5, 6}), wolf.Orientation({1, 0, 0});
       }},
      {"hidden", [](auto& wolf) { wolf.Visible(false); }},
      {"unseen", [](auto& wolf) { wolf.RenderVisible(false); }},
      {"parts unseen", [](auto& wolf) { wolf.GeComponentsRenderersVisible(false); }},
      {"layer", [](auto& wolf) { wolf.Layer(17); }},
      {"order", [](auto& wolf) { wolf.SetAddSortingOrder(100); }},
      {"fixed order", [](auto& wolf) { wolf.SetSortingOrder(100); }},
      {"shadows", [](auto& wolf) { wolf.CastShadows(CastShadows::No); }},
      {"false shadow", [](auto& wolf) { wolf.ShadowType(EShadowType::E_FakeShadow); }},
      {"colour",
       [](auto& wolf) {
         wolf.SetColor("_Color", {0.2f, 0, 0, 1});
       }},
      {"shader", [&](auto& wolf) { wolf.ReplaceShader(ice); }},
      {"shader of its own", [&](auto& wolf) { wolf.ReplaceOriginalShader(ice); }},
      {"colliders", [](auto& wolf) { wolf.EnablePhysics(false); }},
      {"physics", [](auto& wolf) { wolf.IsPhysicsDisabled(false); }},
      {"sounds", [](auto& wolf) { wolf.PlayAudio("march.ogg", true); }},
      {"effects", [](auto& wolf) { wolf.AddEffect("flame.prefab", "mouth"); }},
      {"attachments",
       [](auto& wolf) { wolf.AddAttach("arrow.prefab", "mouth"), wolf.AddActorAttach("wolf.prefab", "self"); }},
      {"movement",
       [](auto& wolf) {
         wolf.MoveStraight({9, 0, 9}), wolf.InBattle(true);
       }},
      {"pause", [](auto& wolf) { wolf.Pause(); }},
      {"animation",
       [](auto& wolf) { wolf.AnimationSpeed(2), wolf.CrossFade("attack1"), wolf.PlayBlend("paobu", 0.5f); }},
      {"an act", [](auto& wolf) { wolf.PlayAct("bite.txt"); }},
  };
  const Ref<ActorEntity> first = NewWolf();
  const std::vector<std::string> before = LookOf(*first);
  Scene().DelEntity(first.As<Entity>());
  Step(2);
  for (const auto& [name, use] : uses) {
    SCOPED_TRACE(name);
    const Ref<ActorEntity> wolf = NewWolf();
    use(*wolf);
    Step(10);
    Scene().DelEntity(wolf.As<Entity>());
    Step(2);
    const Ref<ActorEntity> next = NewWolf();
    EXPECT_EQ(LookOf(*next), before);
    Scene().DelEntity(next.As<Entity>());
    Step(2);
  }
}

}  // namespace
}  // namespace velmora
