#pragma once

#include <vector>

#include "host/draw/mesh.h"
#include "host/tree/node.h"

namespace velmora {

/// A stretch of rain that follows the target. The boxes below it fall and begin again at the top.
class RainManager : public host::Component {
 public:
  int numberOfParticles = 400;
  float areaSize = 40, areaHeight = 15;
  float fallingSpeed = 23;
  float particleSize = 0.2f, flakeRandom = 0.1f;
  std::vector<Ref<host::Mesh>> preGennedMeshes;
  Ref<host::Node> target;

  /// Where boxes begin again.
  float MinYPosition() const { return minYPosition_; }
  /// Each in turn; none when there are none.
  Ref<host::Mesh> GetPreGennedMesh();
  /// For those who prepare the meshes: streaks that face the main camera.
  Ref<host::Mesh> CreateMesh() const;

  static void Describe();

 private:
  void Update() override;

  size_t nextMesh_ = 0;
  float minYPosition_ = 0;
};

/// One of the boxes, with its mesh of streaks.
class RainBox : public host::Component {
 public:
  void Start() override;
  static void Describe();

 private:
  void Update() override;

  Ref<RainManager> manager_;
  float cachedAreaHeight_ = 0, cachedFallingSpeed_ = 0;  // those of the start
};

}  // namespace velmora
