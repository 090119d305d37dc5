#pragma once

#include <memory>
#include <vector>

#include "base/value.h"
#include "host/draw/material.h"
#include "host/tree/node.h"

namespace velmora {

enum class ERenderType { EBound, ECircle, ELine };

/// A line in the world that shows for a while.
class RenderBase {
 public:
  virtual ~RenderBase() = default;

  const Ref<host::Node>& Indicator() const { return indicator_; }
  /// It has shown long enough.
  bool TimeOut() const { return elapsedTime_ > duration_; }
  virtual void DoStart() {}
  /// Each frame.
  virtual void DoUpdate();
  /// Takes the line away.
  virtual void DoEnd();

 protected:
  RenderBase(Rgba color, float duration);
  void Points(std::vector<Vec3> strip);
  /// The line keeps the points that it has anyway.
  static void Refuse();

 private:
  Ref<host::Node> indicator_;
  Ref<host::Material> material_;
  float duration_, elapsedTime_ = 0;
};

// Each takes its shape as data, too. Data of another form goes to the log; the line is there all the same.

/// The edges of a box: its eight corners, those of one face, then those opposite in the same order.
class BounderRender : public RenderBase {
 public:
  /// A `std::vector<Vec3>` of eight.
  BounderRender(const Value& data, Rgba color, float duration);
  void Draw(const std::vector<Vec3>& vertexs);
};

/// Level.
class CircleRender : public RenderBase {
 public:
  /// An array of the centre and the radius.
  CircleRender(const Value& data, Rgba color, float duration);
  void Draw(Vec3 center, float radius);
};

class LineRender : public RenderBase {
 public:
  /// A `std::vector<Vec3>` of two.
  LineRender(const Value& data, Rgba color, float duration);
  void Draw(Vec3 first, Vec3 second);
};

struct IndicatorFactory {
  /// None when there is no such type.
  static std::unique_ptr<RenderBase> CreateIndicator(ERenderType type, const Value& data, Rgba color, float duration);
};

/// Draws lines in the world that show for a while; by default for about a frame.
class IndicatorRender : public host::Component {
 public:
  static const Ref<IndicatorRender>& Insctance() { return instance_; }

  void DrawBound(const std::vector<Vec3>& vertexs, Rgba color, float duration = shortest_);
  void DrawCircle(Vec3 center, float radius, Rgba color, float duration = shortest_);
  void DrawLine(Vec3 first, Vec3 second, Rgba color, float duration = shortest_);
  /// `data`: as the type's class takes it.
  void DrawIndicator(ERenderType type, const Value& data, Rgba color, float duration);

  void Created() override;
  void Removed() override;
  static void Describe();

 private:
  static constexpr float shortest_ = 0.0001f;

  void Update() override;

  static inline Ref<IndicatorRender> instance_;
  std::vector<std::unique_ptr<RenderBase>> indicators_;
};

}  // namespace velmora
