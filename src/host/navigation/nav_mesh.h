#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "host/math.h"

namespace velmora::host {

/// The ground of a level as convex polygons: finds ways over it. Polygons that share two corners are neighbours. Each
/// has flags; a query walks only on those that share a flag with its own. One without flags walks on all but the
/// `disabled` ones.
///
///   {"vertices": [0,0,0, 8,0,0, 8,0,8, 0,0,8], "polygons": [{"flags": 1, "corners": [0, 1, 2, 3]}]}
class NavMesh {
 public:
  static constexpr int disabled = 16;

  /// Replaces the mesh. Throws BadValue, and leaves none, when the text is damaged.
  void Load(std::string_view text);
  bool Empty() const { return polygons_.empty(); }

  /// The corners of the shortest way, its ends included; none when there is no way. Ends beside the mesh are put onto
  /// it when it is near.
  std::vector<Vec3> FindPath(Vec3 start, Vec3 end, int flags) const;
  /// Where the straight way to `end` stops; `start` when the first step is barred already. From beside the mesh it
  /// leads along the nearest ground, but never back.
  Vec3 Cast(Vec3 start, Vec3 end, int flags) const;
  bool Walkable(Vec3 point, int flags) const { return PolygonAt(point, flags) >= 0; }
  /// Of the ground at the place that is nearest to it in height; 0 where there is none.
  float Height(Vec3 point, int flags) const;

 private:
  struct Polygon {
    int flags = 1;
    std::vector<int> corners;     // turning left, seen from above
    std::vector<int> neighbours;  // across the edge that begins at the corner; -1: none
  };

  /// Throws BadValue when a corner is missing.
  void AddPolygon(const nlohmann::ordered_json& stored);
  /// Orders its corners so that they turn left.
  void Turn(Polygon& polygon) const;
  /// Finds the neighbours of all polygons.
  void Connect();
  /// Adds a branch of the tree with these polygons.
  void Sort(std::span<int> polygons);
  /// Calls `use` for every polygon whose box is so near, seen from above, and whose flags fit.
  template <class F>
  void Around(Vec3 point, float reach, int flags, F&& use) const;
  const Polygon& PolygonOf(int index) const { return polygons_[static_cast<size_t>(index)]; }
  const Vec3& Corner(const Polygon& polygon, size_t i) const {
    return vertices_[static_cast<size_t>(polygon.corners[i % polygon.corners.size()])];
  }
  bool Holds(const Polygon& polygon, Vec3 point) const;
  float HeightOn(const Polygon& polygon, Vec3 point) const;
  int PolygonAt(Vec3 point, int flags) const;
  /// The polygon below the place, or the nearest one; the place is moved there. -1: none is near.
  int Snap(Vec3& point, int flags) const;
  /// The same as `Cast`, from a place on the polygon `at`.
  Vec3 CastFrom(int at, Vec3 start, Vec3 end, int flags) const;
  /// The polygons of the way, by A* over the middles of the edges between them; none when there is no way.
  std::vector<int> Corridor(int from, int to, Vec3 start, Vec3 end, int flags) const;
  /// The corners of the shortest way through these polygons: a string, pulled tight through the edges between them.
  std::vector<Vec3> Straighten(const std::vector<int>& corridor, Vec3 start, Vec3 end) const;
  /// The edges between these polygons: the left and the right end of each, as one walks through.
  std::vector<std::pair<Vec3, Vec3>> Gates(const std::vector<int>& corridor) const;

  std::vector<Vec3> vertices_;
  std::vector<Polygon> polygons_;
  /// A box around polygons that lie together. Its parts follow it; `next` is the first one behind them.
  struct Branch {
    Vec3 low, high;
    size_t next = 0;
    int polygon = -1;  // of a leaf
  };
  std::vector<Branch> tree_;
};

}  // namespace velmora::host
