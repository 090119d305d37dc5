/*
 * Measures whole frames of a level and, apart from them, the terrain's update when the hero
 * changes squares. `Level` sets up the camera, the hero and the chunks with their detail nodes,
 * then adds the terrain and takes one step, so that this first frame stays out of the timing.
 */
#include <benchmark/benchmark.h>

#include "host/app/app.h"
#include "host/draw/camera.h"
#include "render/light/light_face_effect.h"
#include "render/terrain/grass_interaction.h"
#include "render/terrain/terrain_behaviour.h"

// What the picture of a level costs, with 100 actors in the grass of a terrain of 64 squares.
namespace velmora {
namespace {

class Level {
 public:
  Level() {
    const Ref<host::Node> camera = host::Node::Create("Main Camera", host::Node::Create("terrain"));
    camera->Add<host::Camera>();
    camera->Add<LightFaceEffect>()->LookAtTarget(hero);
    const Ref<host::Node> root = host::Node::Create("TerrainX");
    for (int i = 0; i < 64; ++i) {
      const Ref<host::Node> chunk = host::Node::Create("chunk", root);
      for (const char* lod : {"LOD_0", "LOD_1", "LOD_2", "LOD_3"}) host::Node::Create(lod, chunk);
    }
    terrain = root->Add<TerrainBehaviour>();
    terrain->Hero(hero);
    app.Step(0);
  }

  // Declared first, so that the app is built before the nodes below and destroyed after them.
  host::App app{{}};
  Ref<host::Node> hero = host::Node::Create("hero");
  Ref<TerrainBehaviour> terrain;
};

void Frame(benchmark::State& state) {
  Level level;
  float way = 0;
  for (auto _ : state) {
    way = way < 500 ? way + 0.1f : 0;
    // A hundred points in a row, 5 apart from z = 0 to 495, which move along x together by 0.1 a
    // frame and start over past 500.
    for (int i = 0; i < 100; ++i) GrassInteraction::UpdatePos({way, 0, 5 * i, 1});
    level.app.Step(1 / 30.f);
  }
}
BENCHMARK(Frame);

void HeroEntersTheNextSquare(benchmark::State& state) {
  Level level;
  level.terrain->SetQualityLevel(TerrainQualityLevel::High, static_cast<ELodProj>(state.range(0)));
  int square = 0;
  for (auto _ : state) {
    square = (square + 1) % 8;
    // x runs 65, 129 and so on up to 449, then back to 1: one unit past a border each time, so
    // each pass finds the hero in another square.
    level.hero->Position({64 * square + 1, 0, 200});
    level.terrain->ChunkVisableUpdate();
  }
}
BENCHMARK(HeroEntersTheNextSquare)->Arg(static_cast<int>(ELodProj::Zorvik))->Arg(static_cast<int>(ELodProj::Reserve0));

}  // namespace
}  // namespace velmora
