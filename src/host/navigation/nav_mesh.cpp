/*
 * Turns a JSON text into a mesh of convex polygons and answers questions about walking on it.
 * `Load` builds in a fixed order: vertices, polygons turned left, neighbours, then a tree of
 * boxes. Queries find their polygons through that tree, by `Around`, and ways and casts go on from
 * polygon to polygon over the neighbours. A way takes two stages: a corridor of polygons, then the
 * tight line through the gates between them. Sides and containment are judged from above, in x and
 * z; height chiefly tells apart grounds that lie over each other.
 */
#include "host/navigation/nav_mesh.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <map>
#include <nlohmann/json.hpp>
#include <numeric>
#include <queue>

#include "base/json.h"
#include "base/type.h"

namespace velmora::host {

namespace {

constexpr float reach = 2, reachInHeight = 4;  // how far beside the mesh a place may lie
constexpr float tolerance = 1e-3f;             // edges are that wide
constexpr float farthest = 1e6f;               // beyond, single units are lost

/// Above 0 when `c` lies to the left of the way from `a` to `b`, seen from above with z ahead and x to the right.
float Side(Vec3 a, Vec3 b, Vec3 c) {
  // This is twice the area of the triangle, and so the length of the edge times the distance of
  // `c` from it. With a = (0, 0), b = (8, 0), c = (0, 8) in x and z it gives 64.
  return (b.x - a.x) * (c.z - a.z) - (b.z - a.z) * (c.x - a.x);
}
float FlatDistance(Vec3 a, Vec3 b) {
  return std::hypot(a.x - b.x, a.z - b.z);
}
bool SamePlace(Vec3 a, Vec3 b) {
  return FlatDistance(a, b) < tolerance;
}
// Projects the point onto the edge from above, then takes the height from the edge itself. On an
// edge from (0, 0, 0) to (8, 4, 0) a point at x = 2 gives 16 / 64 = 0.25, so the place is (2, 1,
// 0). An edge without flat length yields `a` instead of a division by zero.
Vec3 NearestOnEdge(Vec3 a, Vec3 b, Vec3 point) {
  const float length = (b.x - a.x) * (b.x - a.x) + (b.z - a.z) * (b.z - a.z);
  const float along = length == 0 ? 0 : ((point.x - a.x) * (b.x - a.x) + (point.z - a.z) * (b.z - a.z)) / length;
  return a + (b - a) * std::clamp(along, 0.f, 1.f);
}
/// Whether a query with those flags walks on a polygon.
bool Fits(int polygon, int query) {
  // A polygon with flags 17 is closed to a query of 0, because it has the bit 16, but open to a
  // query of 1. One with flags 0 is open to a query of 0 alone.
  return query == 0 ? (polygon & NavMesh::disabled) == 0 : (polygon & query) != 0;
}

}  // namespace

// --- Loading

void NavMesh::Load(std::string_view text) {
  *this = {};
  // All work goes into a separate mesh, so an exception halfway leaves this one empty and not half
  // filled.
  NavMesh fresh;
  try {
    const Json mesh = json::Parse(text);
    const auto numbers = mesh.at("vertices").get<std::vector<float>>();
    if (!std::all_of(numbers.begin(), numbers.end(), [](float number) { return std::abs(number) <= farthest; })) {
      throw BadValue("A vertex of the navigation mesh lies too far away");
    }
    // One or two numbers left over at the end are ignored: 7 numbers make 2 vertices. The vertices
    // must be complete before the first polygon, which checks its corners against them and needs
    // their places to turn.
    for (size_t i = 0; i + 2 < numbers.size(); i += 3) {
      fresh.vertices_.emplace_back(numbers[i], numbers[i + 1], numbers[i + 2]);
    }
    for (const Json& polygon : mesh.at("polygons")) fresh.AddPolygon(polygon);
  } catch (const nlohmann::json::exception& error) {
    throw BadValue(std::string("The navigation mesh is damaged: ") + error.what());
  }
  // Relies on all polygons turning left already, as `AddPolygon` leaves them.
  fresh.Connect();
  std::vector<int> all(fresh.polygons_.size());
  std::iota(all.begin(), all.end(), 0);
  // `Sort` reads the first polygon of its span, so a mesh without polygons must not get there. Its
  // tree stays empty and queries find nothing.
  if (!all.empty()) fresh.Sort(all);
  *this = std::move(fresh);
}

void NavMesh::AddPolygon(const Json& stored) {
  const auto refuse = [&stored](const std::string& why) {
    throw BadValue("The polygon " + stored.dump() + ": " + why);
  };
  Polygon& polygon = polygons_.emplace_back();
  if (stored.contains("flags")) polygon.flags = static_cast<int>(json::Whole(stored["flags"], 0, INT32_MAX));
  for (const Json& corner : stored.at("corners")) {
    const int64_t vertex = json::Whole(corner, 0, INT32_MAX);
    if (vertex >= std::ssize(vertices_)) {
      refuse("there is no vertex " + std::to_string(vertex) + ", they count from 0");
    }
    polygon.corners.push_back(static_cast<int>(vertex));
  }
  if (polygon.corners.size() < 3) refuse("it needs three corners");
  Turn(polygon);
}

void NavMesh::Turn(Polygon& polygon) const {
  float area = 0;
  for (size_t i = 0; i < polygon.corners.size(); ++i) {
    // A fan of triangles from corner 0 adds up to twice the area; the first and the last term are
    // 0, as two of their corners coincide. A square of side 8 gives 64 + 64 = 128, or -128 when it
    // turns right.
    area += Side(Corner(polygon, 0), Corner(polygon, i), Corner(polygon, i + 1));
  }
  if (area < 0) std::reverse(polygon.corners.begin(), polygon.corners.end());
}

// Two polygons that both turn left run along their shared edge in opposite directions, so the
// neighbour is whoever owns the reversed pair. It takes two passes, because that polygon may come
// later in the list. When several polygons own the same directed edge, the last one is kept.
void NavMesh::Connect() {
  std::map<std::pair<int, int>, int> edges;  // by their ends: the polygon that turns this way along them
  const auto forEdges = [this](const auto& use) {
    for (size_t p = 0; p < polygons_.size(); ++p) {
      const std::vector<int>& corners = polygons_[p].corners;
      for (size_t i = 0; i < corners.size(); ++i) use(p, std::pair(corners[i], corners[(i + 1) % corners.size()]));
    }
  };
  forEdges([&](size_t p, std::pair<int, int> edge) { edges[edge] = static_cast<int>(p); });
  forEdges([&](size_t p, std::pair<int, int> edge) {
    const auto other = edges.find({edge.second, edge.first});
    polygons_[p].neighbours.push_back(other == edges.end() ? -1 : other->second);
  });
}

// Writes the tree in depth-first order, each branch directly before its parts. Splitting at the
// middle leaves both halves with at least one polygon, even when all places are equal, so the
// recursion ends: 5 become 2 and 3.
void NavMesh::Sort(std::span<int> polygons) {
  const size_t here = tree_.size();
  Branch& branch = tree_.emplace_back();
  branch.low = branch.high = Corner(PolygonOf(polygons[0]), 0);
  for (const int p : polygons) {
    for (const int corner : PolygonOf(p).corners) {
      branch.low = glm::min(branch.low, vertices_[static_cast<size_t>(corner)]);
      branch.high = glm::max(branch.high, vertices_[static_cast<size_t>(corner)]);
    }
  }
  if (polygons.size() == 1) {
    branch.polygon = polygons[0];
  } else {
    // Splits across the longer side of the box, which keeps the halves compact.
    const int axis = branch.high.x - branch.low.x > branch.high.z - branch.low.z ? 0 : 2;
    const size_t half = polygons.size() / 2;
    const auto place = [&](int p) { return Corner(PolygonOf(p), 0)[axis]; };
    std::nth_element(polygons.begin(), polygons.begin() + static_cast<std::ptrdiff_t>(half), polygons.end(),
                     [&](int a, int b) { return place(a) < place(b); });
    Sort(polygons.first(half));
    Sort(polygons.subspan(half));
  }
  // The recursion may have moved the vector's contents, so `branch` can no longer be used here;
  // the index still holds.
  tree_[here].next = tree_.size();
}

// --- Places

template <class F>
void NavMesh::Around(Vec3 point, float reach, int flags, F&& use) const {
  for (size_t i = 0; i < tree_.size();) {
    const Branch& branch = tree_[i];
    const bool near = point.x >= branch.low.x - reach && point.x <= branch.high.x + reach &&
                      point.z >= branch.low.z - reach && point.z <= branch.high.z + reach;
    // A near box leads on to its first part, a distant one is skipped with everything in it. For a
    // leaf both are the same step. Height isn't compared here, that is left to `use`.
    i = near ? i + 1 : branch.next;
    if (!near || branch.polygon < 0) continue;
    const Polygon& polygon = PolygonOf(branch.polygon);
    if (Fits(polygon.flags, flags)) use(branch.polygon, polygon);
  }
}

bool NavMesh::Holds(const Polygon& polygon, Vec3 point) const {
  for (size_t i = 0; i < polygon.corners.size(); ++i) {
    const Vec3 &a = Corner(polygon, i), &b = Corner(polygon, i + 1);
    const float side = Side(a, b, point);
    // `side` grows with the length of the edge, so the tolerance is multiplied by it to mean a
    // distance. The test for a negative side comes first and spares most points the square root.
    if (side < 0 && side < -tolerance * FlatDistance(a, b)) return false;
  }
  return true;
}

float NavMesh::HeightOn(const Polygon& polygon, Vec3 point) const {
  // The triangle of the fan that holds it.
  const Vec3& a = Corner(polygon, 0);
  for (size_t i = 1; i + 1 < polygon.corners.size(); ++i) {
    const Vec3 &b = Corner(polygon, i), &c = Corner(polygon, i + 1);
    // `toB` and `toC` are the shares of `b` and `c` in the point. With heights 0, 2 and 4 and
    // shares 0.25 and 0.5 the result is 0.5 + 2 = 2.5. A flat triangle divides by zero, but its
    // shares are never used, since `area > 0` is asked first.
    const float area = Side(a, b, c), toB = Side(a, point, c) / area, toC = Side(a, b, point) / area;
    const bool last = i + 2 == polygon.corners.size();
    if (area > 0 && (toB >= -tolerance || last)) return a.y + toB * (b.y - a.y) + toC * (c.y - a.y);
  }
  return a.y;
}

int NavMesh::PolygonAt(Vec3 point, int flags) const {
  int nearest = -1;
  float distance = std::numeric_limits<float>::max();
  Around(point, tolerance, flags, [&](int p, const Polygon& polygon) {
    if (!Holds(polygon, point)) return;
    // Where grounds lie over each other, the one closest in height wins, above or below; among
    // equals the first found stays. The difference itself has no limit.
    const float away = std::abs(HeightOn(polygon, point) - point.y);
    if (away >= distance) return;
    nearest = p;
    distance = away;
  });
  return nearest;
}

int NavMesh::Snap(Vec3& point, int flags) const {
  // Over the mesh only the height changes, however far the ground is. The limits `reach` and
  // `reachInHeight` count just for places beside it.
  if (const int below = PolygonAt(point, flags); below >= 0) {
    point.y = HeightOn(PolygonOf(below), point);
    return below;
  }
  int nearest = -1;
  float distance = reach;
  Vec3 place;
  Around(point, reach, flags, [&](int p, const Polygon& polygon) {
    for (size_t i = 0; i < polygon.corners.size(); ++i) {
      const Vec3 edge = NearestOnEdge(Corner(polygon, i), Corner(polygon, i + 1), point);
      if (FlatDistance(edge, point) > distance || std::abs(edge.y - point.y) > reachInHeight) continue;
      nearest = p;
      distance = FlatDistance(edge, point);
      place = edge;
    }
  });
  if (nearest >= 0) point = place;
  return nearest;
}

float NavMesh::Height(Vec3 point, int flags) const {
  const int below = PolygonAt(point, flags);
  return below < 0 ? 0 : HeightOn(PolygonOf(below), point);
}

// --- Ways

std::vector<Vec3> NavMesh::FindPath(Vec3 start, Vec3 end, int flags) const {
  // Both ends are moved here, so the path begins and ends on the mesh and not at the places asked
  // for.
  const int from = Snap(start, flags), to = Snap(end, flags);
  if (from < 0 || to < 0) return {};
  const std::vector<int> corridor = Corridor(from, to, start, end, flags);
  return corridor.empty() ? std::vector<Vec3>() : Straighten(corridor, start, end);
}

std::vector<int> NavMesh::Corridor(int from, int to, Vec3 start, Vec3 end, int flags) const {
  struct Visit {
    float cost = std::numeric_limits<float>::max();
    int before = -1;
    Vec3 entry;
    bool done = false;
  };
  std::vector<Visit> visits(polygons_.size());
  const auto visitOf = [&](int polygon) -> Visit& { return visits[static_cast<size_t>(polygon)]; };
  // Ordered by cost so far plus the straight distance to the end, smallest first. A polygon can be
  // in it several times, once for each cheaper entry found.
  std::priority_queue<std::pair<float, int>, std::vector<std::pair<float, int>>, std::greater<>> open;
  visitOf(from) = {0, -1, start};
  open.emplace(0.f, from);
  while (!open.empty() && !visitOf(to).done) {
    const int at = open.top().second;
    open.pop();
    Visit& here = visitOf(at);
    // Drops the older, dearer entries of a polygon that was already handled.
    if (std::exchange(here.done, true)) continue;
    const Polygon& polygon = PolygonOf(at);
    for (size_t i = 0; i < polygon.neighbours.size(); ++i) {
      const int next = polygon.neighbours[i];
      if (next < 0 || !Fits(PolygonOf(next).flags, flags)) continue;
      const Vec3 entry = (Corner(polygon, i) + Corner(polygon, i + 1)) * 0.5f;
      const float cost = here.cost + glm::distance(here.entry, entry);
      Visit& visit = visitOf(next);
      if (visit.done || cost >= visit.cost) continue;
      visit = {cost, at, entry};
      open.emplace(cost + glm::distance(entry, end), next);
    }
  }
  if (!visitOf(to).done) return {};
  std::vector<int> corridor;
  for (int at = to; at >= 0; at = visitOf(at).before) corridor.push_back(at);
  std::reverse(corridor.begin(), corridor.end());
  return corridor;
}

std::vector<std::pair<Vec3, Vec3>> NavMesh::Gates(const std::vector<int>& corridor) const {
  std::vector<std::pair<Vec3, Vec3>> gates;
  for (size_t i = 0; i + 1 < corridor.size(); ++i) {
    const Polygon& polygon = PolygonOf(corridor[i]);
    const auto edge = static_cast<size_t>(
        std::find(polygon.neighbours.begin(), polygon.neighbours.end(), corridor[i + 1]) - polygon.neighbours.begin());
    // The polygon turns left, so whoever leaves it across an edge has that edge's second corner on
    // the left. Going out over the edge from (0, 0) to (8, 0) means facing towards -z, with (8, 0)
    // at the left hand.
    gates.emplace_back(Corner(polygon, edge + 1), Corner(polygon, edge));
  }
  return gates;
}

std::vector<Vec3> NavMesh::Straighten(const std::vector<int>& corridor, Vec3 start, Vec3 end) const {
  std::vector<std::pair<Vec3, Vec3>> gates = Gates(corridor);
  // The end counts as a gate without width, so the last stretch is tested for turns like the
  // others.
  gates.emplace_back(end, end);

  std::vector<Vec3> path = {start};
  // From `apex` all gates so far are seen between `left` and `right`. Each gate narrows that view; where one lies
  // beside it, the way turns at that side.
  Vec3 apex = start, left = start, right = start;
  size_t leftGate = 0, rightGate = 0;
  const auto turnAt = [&](Vec3 corner, size_t gate, size_t& i) {
    if (!SamePlace(path.back(), corner)) path.push_back(corner);
    apex = left = right = corner;
    // Moves the caller's loop back to the gate of that corner; its increment then resumes with the
    // following gate, now seen from the new apex.
    leftGate = rightGate = i = gate;
  };
  for (size_t i = 0; i < gates.size(); ++i) {
    const auto& [newLeft, newRight] = gates[i];
    // Start (0, 0), a gate from (-1, 2) to (1, 2) and end (4, 3): the first gate sets both sides.
    // The end then lies right of the right side, with a `Side` of -5, so the way turns at (1, 2)
    // and the path has three points.
    if (Side(apex, right, newRight) >= 0) {
      if (SamePlace(apex, right) || Side(apex, left, newRight) < 0) {
        right = newRight;
        rightGate = i;
      } else {
        turnAt(left, leftGate, i);
        // `newLeft` still belongs to the gate before the jump back, so it must not be compared
        // with the new view.
        continue;
      }
    }
    if (Side(apex, left, newLeft) <= 0) {
      if (SamePlace(apex, left) || Side(apex, right, newLeft) > 0) {
        left = newLeft;
        leftGate = i;
      } else {
        turnAt(right, rightGate, i);
      }
    }
  }
  // A path has at least two points, even when start and end coincide.
  if (path.size() == 1 || !SamePlace(path.back(), end)) path.push_back(end);
  return path;
}

Vec3 NavMesh::Cast(Vec3 start, Vec3 end, int flags) const {
  Vec3 from = start;
  if (Snap(from, flags) < 0) return start;
  const Vec3 way = end - start;
  // On a corner several polygons hold the start, and only some of them lead on.
  Vec3 farthest = from;
  Around(from, tolerance, flags, [&](int p, const Polygon& polygon) {
    if (!Holds(polygon, from) || std::abs(HeightOn(polygon, from) - from.y) > tolerance) return;
    const Vec3 hit = CastFrom(p, from, from + way, flags);
    if (FlatDistance(from, hit) > FlatDistance(from, farthest)) farthest = hit;
  });
  const Vec3 step = farthest - start;
  // Measured from the place asked for, not from the snapped one: snapping may have moved it
  // backwards, and then the result is `start`.
  const bool isAhead = step.x * way.x + step.z * way.z > 0;
  return isAhead && !SamePlace(from, farthest) ? farthest : start;
}

Vec3 NavMesh::CastFrom(int at, Vec3 start, Vec3 end, int flags) const {
  const Vec3 way = end - start;
  float stop = 0;
  // Each step crosses into one neighbour. The limit ends the walk should rounding send it round
  // between polygons at a corner.
  for (size_t steps = 0; steps <= polygons_.size(); ++steps) {
    const Polygon& polygon = PolygonOf(at);
    float leaves = 1;
    size_t edge = polygon.corners.size();
    for (size_t i = 0; i < polygon.corners.size(); ++i) {
      const Vec3 &a = Corner(polygon, i), &b = Corner(polygon, i + 1);
      const float outwards = (b.z - a.z) * way.x - (b.x - a.x) * way.z;
      if (outwards <= 0) continue;
      // The share of the whole way at which it crosses this edge, counted from `start` in every
      // polygon. From (4, 2) with the way (0, -10), the edge from (0, 0) to (8, 0) gives 16 / 80 =
      // 0.2. The smallest share is where the way leaves.
      const float meets = Side(a, b, start) / outwards;
      if (meets >= leaves) continue;
      leaves = meets;
      edge = i;
    }
    // Near corners the next polygon can yield a slightly smaller share; the stop never moves back
    // for it.
    stop = std::max(stop, leaves);
    const int next = edge == polygon.corners.size() ? -1 : polygon.neighbours[edge];
    if (next < 0 || !Fits(PolygonOf(next).flags, flags)) break;
    at = next;
  }
  Vec3 hit = start + way * stop;
  hit.y = HeightOn(PolygonOf(at), hit);
  return hit;
}

}  // namespace velmora::host
