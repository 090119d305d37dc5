#pragma once

#include <array>
#include <optional>
#include <vector>

#include "host/math.h"

namespace velmora {

class ActorEntity;

/// Finds where the stick on the screen leads an actor: as far as the ground goes, and along the walls that it points
/// at. Its angles are degrees to the right of where the camera looks.
class Stick {
 public:
  static constexpr float LIMITMOVE = 10;  // it may turn so far and still leads the same way

  /// In the scene.
  static Vec3 Direction(float degree);

  /// The corners of the way from where he stands. `direction` may lead beside the stick. Empty when he can't go there.
  std::vector<Vec3> FindWay(const ActorEntity& actor, Vec3 place, float degree, Vec3 direction);
  /// The angle of the last way.
  float Degree() const { return *lastDegree_; }
  /// How far it has turned since; 180 when there was none.
  float Turned(float degree) const;
  /// There is no last way any more.
  void Forget();

 private:
  /// For who stands at a wall: looks a little to both sides of the stick, and takes the side that leads farther. Empty
  /// until it was the same one several times.
  std::vector<Vec3> SlideAlongWall(const ActorEntity& actor, Vec3 place, float degree, Vec3 direction);

  std::optional<float> lastDegree_;
  bool slides_ = false;                // the last way leads along a wall
  bool atWall_ = false;                // since then it has led into one, and no way along it does
  std::array<bool, 5> leftHistory_{};  // to which side he slid along walls
};

}  // namespace velmora
