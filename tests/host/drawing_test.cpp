/*
 * Exercises materials and their shaders, the bounds and materials of renderers, particle systems
 * and sound. Each test works on components of the fixture's one node. Sound advances with Step,
 * while the other checks read their results straight after a change.
 */
#include <gmock/gmock.h>

#include "host/draw/renderers.h"
#include "host/media/sound.h"
#include "host/tree/node.h"
#include "support/host_test.h"

// Materials with their shaders, renderers, particle systems, sound.
namespace velmora::host {
namespace {

class DrawingTest : public HostTest {
 protected:
  Ref<Node> node = Node::Create("node");
};

TEST_F(DrawingTest, MaterialsFallBackToTheirShader) {
  EXPECT_FALSE(Shader::Find("No/Such"));
  const Ref<Material> material = Material::Create(Shader::Find("UI/FadeOutLine"));
  EXPECT_EQ(material->Name(), "UI/FadeOutLine");
  EXPECT_EQ(material->Float("_ToggleSpeed"), 1);
  EXPECT_EQ(material->Queue(), 3000);
  EXPECT_FALSE(material->Has("_Extra"));

  material->Set("_ToggleSpeed", 3);
  material->Set("_Extra", Rgba{1, 0, 0, 1});
  material->Queue(8000);
  material->Keyword("FADE", true);
  const Ref<Material> copy = material->Copy();
  // The copy was made before this and keeps the old shader, so only it still has _EdgeColor.
  // Values set on the material itself survive the change.
  material->Shader(Shader::Find("Unlit/Color"));
  for (const Ref<Material>& each : {material, copy}) {
    EXPECT_EQ(each->Float("_ToggleSpeed"), 3);
    EXPECT_EQ(each->Vector("_Extra"), Vec4(1, 0, 0, 1));
    // Reading a colour as a number gives 0, not one of its parts.
    EXPECT_EQ(each->Float("_Extra"), 0);
    EXPECT_EQ(each->Queue(), 8000);
    EXPECT_TRUE(each->Has("_Extra") && each->Keyword("FADE"));
  }
  EXPECT_FALSE(material->Has("_EdgeColor"));
  EXPECT_TRUE(copy->Has("_EdgeColor"));

  copy->MainTexture(Picture::Create(1, 1));
  DestroyNow(copy->MainTexture());
  EXPECT_FALSE(copy->MainTexture());
}

TEST_F(DrawingTest, OwnMaterialsAreCopiedOnce) {
  const Ref<Material> shared = Material::Create(Shader::Find("Unlit/Color"));
  const Ref<Renderer> first = node->Add<MeshRenderer>(), second = node->Add<MeshRenderer>();
  first->Shared({shared, {}});
  second->Shared({shared});

  // The first call copies the shared material and puts the copy in its place in the renderer's
  // list, so later calls find it there. The empty entry stays empty.
  const Ref<Material> own = first->Own()[0];
  EXPECT_NE(own, shared);
  EXPECT_FALSE(first->Own()[1]);
  EXPECT_EQ(first->Own()[0], own);
  EXPECT_EQ(first->Shared()[0], own);
  EXPECT_EQ(second->Shared()[0], shared);
  // Setting the list again drops the copy, so the next Own makes a new one.
  first->Shared({shared});
  EXPECT_NE(first->Own()[0], shared);
}

TEST_F(DrawingTest, BoundsFollowTheNode) {
  const Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
  node->Position({10, 0, 0});
  // Without a mesh the bounds are an empty box at the node.
  EXPECT_EQ(renderer->Bounds(), (Box{{10, 0, 0}, {}}));

  const Ref<Mesh> mesh = Mesh::Create();
  mesh->vertices = {{0, 0, 0}, {4, 2, 0}};
  node->Add<MeshHolder>()->Mesh(mesh);
  node->LocalAngles({0, 0, 90});  // x to y
  const Box bounds = renderer->Bounds();
  // The turn takes x to y and y to -x. The mesh, 4 by 2, then covers x from 8 to 10 and y from 0
  // to 4, so its centre is (9, 2).
  EXPECT_TRUE(Near(bounds.centre, {9, 2, 0})) << bounds.centre.x << " " << bounds.centre.y;
  EXPECT_NEAR(bounds.size.x, 2, 1e-5f);
  EXPECT_NEAR(bounds.size.y, 4, 1e-5f);
}

TEST_F(DrawingTest, ParticleSystemsPlayWithAllBelow) {
  const Ref<ParticleSystem> above = node->Add<ParticleSystem>();
  const Ref<ParticleSystem> below = Node::Create("below", node)->Add<ParticleSystem>();
  EXPECT_TRUE(node->Get<ParticleRenderer>());
  EXPECT_TRUE(above->Playing() && below->Playing());

  // With false, only this system stops. Pause then reaches the one below, but a stopped system
  // doesn't become paused.
  above->Stop(false);
  above->Pause();
  EXPECT_FALSE(above->Paused());
  EXPECT_TRUE(below->Paused());
  above->Play();
  EXPECT_TRUE(above->Playing() && below->Playing());
}

TEST_F(DrawingTest, SoundEndsWithItsClip) {
  const Ref<AudioSource> source = node->Add<AudioSource>();
  source->Play();
  EXPECT_FALSE(source->Playing());

  source->clip = AudioClip::Create("bell", 1);
  source->Play();
  // The clip lasts one second, which 32 steps cover and 31 don't. At double pitch 16 are enough.
  Step(31);
  EXPECT_TRUE(source->Playing());
  Step(1);
  EXPECT_FALSE(source->Playing());

  source->pitch = 2;
  source->Play();
  Step(16);
  EXPECT_FALSE(source->Playing());

  source->loop = true;
  source->Play();
  Step(100);
  EXPECT_TRUE(source->Playing());
  node->Active(false);
  EXPECT_FALSE(source->Playing());
  node->Active(true);  // playAtStart
  EXPECT_TRUE(source->Playing());
  // Ends even a looping sound, since there is no clip left to play.
  DestroyNow(source->clip);
  EXPECT_FALSE(source->Playing());
}

}  // namespace
}  // namespace velmora::host
