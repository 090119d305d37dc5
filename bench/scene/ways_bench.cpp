/*
 * Measures searches, rays and heights on a navigation mesh, then searches and rays on a grid of
 * tiles. `Level` writes the mesh as JSON text, which `LoadMesh` reads again in each pass, while
 * the other mesh benchmarks share the one from `Mesh`. `Tiles` likewise builds its ground once and
 * keeps it for the later calls.
 */
#include <benchmark/benchmark.h>

#include <iostream>
#include <string>

#include "host/app/log.h"
#include "host/navigation/nav_mesh.h"
#include "scene/navigation/a_start_detour.h"

// Ways across a large level with many rocks.
namespace velmora {
namespace {

constexpr int side = 100;  // squares of 4 units

/// Every third square in both directions is a rock.
std::string Level() {
  // The 101 by 101 corners are written row by row, so corner (x, z) has the index z * 101 + x, on
  // which the polygons below rely. Of the 10,000 squares 1089 are rocks and get no polygon.
  std::string vertices, polygons;
  for (int z = 0; z <= side; ++z) {
    for (int x = 0; x <= side; ++x) {
      vertices += (vertices.empty() ? "" : ",") + std::to_string(x * 4) + ",0," + std::to_string(z * 4);
    }
  }
  for (int z = 0; z < side; ++z) {
    for (int x = 0; x < side; ++x) {
      if (x % 3 == 1 && z % 3 == 1) continue;
      // The corners go round the square: for x = 2, z = 1 they are 103, 104, 205 and 204.
      const int corner = z * (side + 1) + x;
      polygons += (polygons.empty() ? "" : ",") + std::string(R"({"corners": [)") + std::to_string(corner) + "," +
                  std::to_string(corner + 1) + "," + std::to_string(corner + side + 2) + "," +
                  std::to_string(corner + side + 1) + "]}";
    }
  }
  return R"({"vertices": [)" + vertices + R"(], "polygons": [)" + polygons + "]}";
}

host::NavMesh& Mesh() {
  static host::NavMesh mesh;
  if (mesh.Empty()) mesh.Load(Level());
  return mesh;
}

void LoadMesh(benchmark::State& state) {
  const std::string level = Level();
  host::NavMesh mesh;
  for (auto _ : state) mesh.Load(level);
}
BENCHMARK(LoadMesh)->Unit(benchmark::kMillisecond);

void WayAcrossMesh(benchmark::State& state) {
  const auto length = static_cast<float>(state.range(0));
  // Starts in the middle of the first square. A length of 390 leads to (392, 314), in square (98,
  // 78), which is no rock.
  for (auto _ : state) benchmark::DoNotOptimize(Mesh().FindPath({2, 0, 2}, {2 + length, 0, 2 + length * 0.8f}, 1));
}
BENCHMARK(WayAcrossMesh)->Arg(40)->Arg(390)->Unit(benchmark::kMicrosecond);

void RayOverMesh(benchmark::State& state) {
  // The row at z = 2 is the first, which has no rocks, so nothing stands in the ray's way before
  // the mesh ends at x = 400.
  for (auto _ : state) benchmark::DoNotOptimize(Mesh().Cast({2, 0, 2}, {1000, 0, 2}, 1));
}
BENCHMARK(RayOverMesh);

void HeightOfMesh(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(Mesh().Height({202, 3, 202}, 1));
}
BENCHMARK(HeightOfMesh);

// The same on 5 by 5 tiles of 60 by 60 cells; the corner at the far end is walled in.

AStartDetour& Tiles() {
  static std::unique_ptr<AStartDetour> ground;
  if (ground) return *ground;
  std::vector<AStarTile> tiles;
  for (int i = 0; i < 25; ++i) {
    ByteWriter file;
    file.Number<int32_t>(60).Number<int32_t>(60).Number(0.5f);
    for (int cell = 0; cell < 60 * 60; ++cell) {
      const int x = cell % 60, y = cell / 60;
      // Rocks take 5 by 5 cells out of every 10 by 10. In the last tile row 30 and column 30 are
      // blocked as well, which cuts off the cells from 31 to 59 in both directions.
      const bool isRock = x % 10 < 5 && y % 10 < 5, isWall = i == 24 && (x == 30 || y == 30);
      file.Number<uint8_t>(isRock || isWall).Number(1.f);
    }
    tiles.push_back({i / 5, i % 5, file.Take()});
  }
  ground = std::make_unique<AStartDetour>(tiles);
  return *ground;
}

void WayAcrossTiles(benchmark::State& state) {
  const auto length = static_cast<float>(state.range(0));
  host::Log().On(false);
  std::cout.setstate(std::ios::failbit);  // each search tells of itself
  std::vector<Vec3> way;
  for (auto _ : state) Tiles().FindStraightPath(nullptr, {4, 0, 146}, {4 + length, 0, 146 - length * 0.9f}, way);
  // Takes back the failbit set above. Until then `std::cout` drops whatever is written to it, and
  // the benchmark's own report goes there by default.
  std::cout.clear();
  host::Log().On(true);
}
BENCHMARK(WayAcrossTiles)->Arg(20)->Arg(120)->Arg(144)->Unit(benchmark::kMicrosecond);

void RayOverTiles(benchmark::State& state) {
  Vec3 hit;
  for (auto _ : state) Tiles().Raycast(nullptr, {4, 0, 147}, {1000, 0, 147}, hit);
}
BENCHMARK(RayOverTiles);

}  // namespace
}  // namespace velmora
