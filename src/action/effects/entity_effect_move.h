#pragma once

#include <string>

#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

/// Flies an effect through the scene, and ends with it. The entity that it belongs to only lends it its time. An effect
/// whose end is right above or below its start stays where it is.
class EntityEffectMove : public EntityComponent {
 public:
  // Set before it begins.
  std::string EffectName;  // an asset
  Vec3 StartPos, EndPos;
  float MaxTime = 0;           // seconds of the flight
  float DestructionDelay = 0;  // seconds that it stays at its end
  /// It flies in an arc, upwards or to the side, that is so high: a part of the distance. One that flies upwards comes
  /// down to the height where it began, whatever the height of its end.
  float HeightRatio = 0, HorizontalRatio = 0;

  void StartMove(float speed = 1);
  void Pause();
  void Restart();
  /// For the rest of its way. Only speeds above 0 count.
  void SetSpeed(float speed);

  void Update() override;
  /// Also ends a flight on its way.
  void OnDestroy() override;

 private:
  Vec3 PlaceAt(float part) const;

  Ref<velmora::Entity> effect_;
  float elapsedTime_ = 0;
};

}  // namespace velmora
