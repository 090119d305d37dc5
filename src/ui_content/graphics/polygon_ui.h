#pragma once

#include <vector>

#include "host/ui/graphic.h"

namespace velmora {

/// A filled polygon, drawn as a fan round its origin: each corner must be seen from there.
class PolygonUI : public host::Image {
 public:
  const std::vector<Vec3>& Positions() const { return positions_; }
  void Positions(std::vector<Vec3> corners);

  static void Describe();

 protected:
  void FillMesh(host::MeshBuilder& mesh) override;

 private:
  std::vector<Vec3> positions_ = {{-100, 100, 0}, {100, 100, 0}, {40, -29, 0}, {-180, -69, 0}, {-80, 29, 0}};
};

}  // namespace velmora
