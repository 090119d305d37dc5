#pragma once

#include <vector>

#include "host/draw/material.h"
#include "host/tree/node.h"

namespace velmora {

/// Draws lines in the world that show for a while; by default for about a frame.
class IndicatorRender : public host::Component {
 public:
  static const Ref<IndicatorRender>& Insctance() { return _instance; }

  /// The edges of a box: its eight corners, those of one face, then those opposite in the same order.
  void DrawBound(const std::vector<Vec3>& vertexs, Rgba color, float duration = shortest);
  /// Level.
  void DrawCircle(Vec3 center, float radius, Rgba color, float duration = shortest);
  void DrawLine(Vec3 first, Vec3 second, Rgba color, float duration = shortest);

  void Created() override;
  void Removed() override;
  static void Describe();

 private:
  static constexpr float shortest = 0.0001f;
  struct Indicator {
    Ref<host::Node> object;
    Ref<host::Material> material;
    float duration, time = 0;
  };

  void Update() override;
  /// Without points the line keeps those that it has anyway.
  void DrawIndicator(std::vector<Vec3> strip, Rgba color, float duration);
  static void End(const Indicator& indicator);

  static inline Ref<IndicatorRender> _instance;
  std::vector<Indicator> mRenders;
};

}  // namespace velmora
