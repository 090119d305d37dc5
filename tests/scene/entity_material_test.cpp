#include "host/draw/renderers.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/material_effect.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

/// A wolf in its fur.
class EntityMaterialTest : public SceneTest {
 protected:
  EntityMaterialTest() {
    wolf = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*wolf));
    skin = wolf->Renderers().at(0);
    fur = skin->SharedMaterial();
    fur->Shader(host::Shader::Find("Standard"));
    fur->MainTexture(host::Picture::Create(2, 2));
    fur->Set("_Color", Rgba{1, 0, 0, 1});
    ice.name = "freeze";
    ice.shaderName = "Engine/Ice";
    ice.materialColorParamDic = {{"_Cold", {0, 0, 1, 1}}};
    ice.materialCopyColorParamDic = {"_Color", "_Other"};
  }
  std::string Shown() const { return skin->SharedMaterial()->Shader()->Name(); }
  float Cold() const { return skin->SharedMaterial()->Colour("_Cold").b; }

  Ref<ActorEntity> wolf;
  Ref<host::Renderer> skin;
  Ref<host::Material> fur;
  MaterialEffectInfo ice;
};

TEST_F(EntityMaterialTest, ShowsAnotherShaderForAWhile) {
  EXPECT_EQ(wolf->CurShaderName(), "GOE");
  wolf->ReplaceShader(ice);
  const Ref<host::Material> frozen = skin->SharedMaterial();
  EXPECT_EQ(Shown(), "Engine/Ice");
  EXPECT_EQ(wolf->CurShaderName(), "Engine/Ice");
  EXPECT_FALSE(wolf->IsOriginalShader());
  EXPECT_EQ(Cold(), 1);
  EXPECT_EQ(frozen->MainTexture(), fur->MainTexture());
  EXPECT_EQ(frozen->Colour("_Color"), (Rgba{1, 0, 0, 1}));
  EXPECT_FALSE(frozen->Has("_Other"));

  wolf->OriginalShader();
  EXPECT_EQ(Shown(), "Standard");
  EXPECT_TRUE(wolf->IsOriginalShader());
  ice.materialColorParamDic["_Cold"].b = 0.5f;
  wolf->ReplaceShader(ice);
  EXPECT_EQ(skin->SharedMaterial(), frozen) << "the same materials again";
  EXPECT_EQ(Cold(), 0.5f) << "with the new colour";

  // Pictures go with the acts that brought them; the next one brings them again.
  for (int i = 0; i < 2; ++i) {
    const Ref<host::Picture> frost = host::Picture::Create(2, 2);
    ice.materialTextureParamDic["_Frost"] = frost;
    wolf->ReplaceShader(ice);
    EXPECT_EQ(frozen->Image("_Frost"), frost);
    EXPECT_EQ(frozen->MainTexture(), fur->MainTexture());
    host::DestroyNow(frost);
  }

  wolf->StopShader("burn", true);
  EXPECT_EQ(Shown(), "Engine/Ice");
  wolf->StopShader("freeze", true);
  EXPECT_EQ(Shown(), "Standard");
  EXPECT_EQ(Scene().GetMaterialFromPool(host::Shader::Find("Standard"))->Colour("_Cold").b, 0) << "clean for the next";
  EXPECT_EQ(fur->Shader()->Name(), "Standard");
  EXPECT_FALSE(fur->Has("_Cold")) << "other wolves keep their fur";
}

TEST_F(EntityMaterialTest, ColoursItsOwnLook) {
  wolf->SetColor("_Color", {0, 1, 0, 1}, "tail");
  EXPECT_EQ(skin->SharedMaterial()->Colour("_Color").r, 1);
  wolf->SetColor("_Color", {0, 1, 0, 1}, "skin");
  wolf->SetColor("_Nothing", {0, 1, 0, 1});
  EXPECT_EQ(skin->SharedMaterial()->Colour("_Color").g, 1);
  EXPECT_FALSE(skin->SharedMaterial()->Has("_Nothing"));
  EXPECT_EQ(fur->Colour("_Color").r, 1);
}

TEST_F(EntityMaterialTest, AnotherLookMayStay) {
  wolf->ReplaceOriginalShader(ice);
  EXPECT_FALSE(wolf->IsOriginalShader());
  wolf->StopShader("freeze", true);
  EXPECT_TRUE(wolf->IsOriginalShader());
  EXPECT_EQ(wolf->CurShaderName(), "GOE");
  EXPECT_EQ(Shown(), "Engine/Ice");
  EXPECT_EQ(Cold(), 1);
  wolf->SetColor("_Cold", {0, 0, 0.5f, 1});
  EXPECT_EQ(Cold(), 0.5f);
}

TEST_F(EntityMaterialTest, EffectsOfTheModelStay) {
  const Ref<host::Shader> glow = host::Shader::Find("Unlit/Gray");
  glow->Name("KT/Fx/Glow");
  const Ref<host::Material> shine = host::Material::Create(glow);
  skin->Shared({fur, shine, {}});
  wolf->ReplaceShader(ice);
  ASSERT_EQ(skin->Shared().size(), 3u);
  EXPECT_EQ(Shown(), "Engine/Ice");
  EXPECT_EQ(skin->Shared()[1]->Shader(), glow);
  wolf->StopShader("freeze", true);
  EXPECT_EQ(skin->Shared()[1]->Shader(), glow) << "it didn't go to the pool with the others";

  skin->Shared({shine, fur});
  ice.name = "freeze again";
  wolf->ReplaceShader(ice);
  EXPECT_EQ(Shown(), "KT/Fx/Glow");
}

TEST_F(EntityMaterialTest, NewPartsOfTheModelFollow) {
  wolf->ReplaceShader(ice);
  const Ref<host::Renderer> saddle = host::Node::Create("saddle", wolf->GameObject())->Add<host::MeshRenderer>();
  const Ref<host::Material> leather = host::Material::Create(host::Shader::Find("Unlit/Color"));
  saddle->Shared({leather});
  wolf->MCompCache()->renderers.push_back(saddle);
  wolf->UpdateSharedMaterials({"freeze", "burn"});
  EXPECT_EQ(saddle->SharedMaterial()->Shader()->Name(), "Unlit/Color");
  wolf->ReplaceShader(ice);
  EXPECT_EQ(saddle->SharedMaterial()->Shader()->Name(), "Engine/Ice");
  wolf->OriginalShader();
  EXPECT_EQ(saddle->SharedMaterial()->Shader()->Name(), "Unlit/Color");

  wolf->ReplaceShader(ice);
  wolf->Name("dragon.prefab");  // the model goes back to where it came from
  ASSERT_TRUE(saddle && skin);
  EXPECT_EQ(saddle->SharedMaterial(), leather);
  EXPECT_EQ(skin->SharedMaterial(), fur);
}

TEST_F(EntityMaterialTest, WithoutTheShaderNothingChanges) {
  ice.shaderName = "Nobody/Has";
  wolf->ReplaceShader(ice);
  EXPECT_EQ(Shown(), "Standard");
  wolf->OriginalShader();
  const Ref<ActorEntity> late = NewActor("wolf.prefab");
  late->ReplaceShader(ice);
  EXPECT_TRUE(late->IsOriginalShader());
  late->OriginalShader();
  late->SetColor("_Color", {});
}

}  // namespace
}  // namespace velmora
