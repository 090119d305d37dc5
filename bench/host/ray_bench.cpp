/*
 * Times a ray cast straight down onto a mesh, alone and with 100 box colliders on the same layer
 * that lie below the ground.
 */
#include <benchmark/benchmark.h>

#include "host/app/app.h"
#include "host/draw/mesh.h"
#include "host/physics/physics.h"
#include "host/tree/node.h"

namespace velmora::host {
namespace {

constexpr int walkSurface = 24;

/// A ground of 20,000 triangles among `others` boxes of the same layer.
void RayToTheGround(benchmark::State& state) {
  App app({});
  constexpr int side = 100;
  const Ref<Mesh> mesh = Mesh::Create("ground");
  for (int i = 0; i < (side + 1) * (side + 1); ++i) mesh->vertices.emplace_back(i % (side + 1), i % 3, i / (side + 1));
  // Each square gives two triangles. For i = 101, corner is 102 and next is 203, so they are (102,
  // 203, 103) and (103, 203, 204).
  for (int i = 0; i < side * side; ++i) {
    const int corner = i / side * (side + 1) + i % side, next = corner + side + 1;
    mesh->triangles.insert(mesh->triangles.end(), {corner, next, corner + 1, corner + 1, next, next + 1});
  }
  const Ref<Node> terrain = Node::Create("terrain");
  for (int i = 0; i < state.range(0); ++i) {
    const Ref<Node> other = Node::Create("rock", terrain);
    other->Position({i, -100, 0});
    other->Layer(walkSurface);
    other->Add<BoxCollider>();
  }
  terrain->Layer(walkSurface);
  terrain->Add<MeshCollider>()->Mesh(mesh);

  RayHit hit;
  float x = 0;
  for (auto _ : state) {
    // Moves the ray so that it meets different triangles. x stays below 99.4, within the ground's
    // 0 to 100.
    x = x > 99 ? 0 : x + 0.37f;
    benchmark::DoNotOptimize(CastRay({{x, 2000, 50.5f}, {0, -1, 0}}, 4096, 1 << walkSurface, {&hit, 1}));
  }
}
BENCHMARK(RayToTheGround)->Arg(0)->Arg(100);

}  // namespace
}  // namespace velmora::host
