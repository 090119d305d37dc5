#pragma once

#include "base/for_a_while.h"
#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

namespace host {
class Node;
}

/// Shakes its entity up and down on a spring, or throws it up, and ends. Several may do so at once, and others may move
/// the entity meanwhile.
class EntityShake : public EntityComponent {
 public:
  /// The place of an entity without its shakes.
  static Vec3 PlaceOf(const velmora::Entity& entity);

  void StartShake();
  void Pause() { Enable(false); }
  void Restart() { Enable(true); }

  void Update() override;
  /// The entity is back at its height.
  void OnDestroy() override;

  float Force = 60;          // the first acceleration
  float Spring = 250;        // the acceleration back, for each unit that it is away
  float Attenuation = 30;    // the higher, the sooner it comes to rest
  float Timescale = 1;       // how fast all this goes
  bool GravityMode = false;  // thrown, with these two
  float InitialSpeed = 0, Gravity = 0;
  float ExistTime = 1;     // seconds
  Ref<host::Node> Target;  // kept for those who ask

 private:
  struct Height {
    using Owner = velmora::Entity;
    using Value = float;
    static float Get(const velmora::Entity& entity);
    static void Set(velmora::Entity& entity, float value);
    static float Over(float below, float lift) { return below + lift; }
    static float Since(float, float, float now) { return now; }  // they put it on the ground
  };

  float pull = 0, velociy = 0, accel = 0, time = 0;
  ForAWhile<Height> lift;
};

}  // namespace velmora
