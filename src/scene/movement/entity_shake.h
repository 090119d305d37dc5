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
  /// Where it is on what carries it, which may move and tilt meanwhile; in the world when nothing does.
  struct Place {
    using Owner = velmora::Entity;
    using Value = Vec3;
    static Vec3 Get(const velmora::Entity& entity);
    static void Set(velmora::Entity& entity, Vec3 value);
    static Vec3 Over(Vec3 below, Vec3 lift) { return below + lift; }
    /// Others have put it elsewhere, on the ground if they have changed its height.
    static Vec3 Since(Vec3 ground, Vec3 shown, Vec3 now) { return glm::mix(now, ground, glm::equal(now, shown)); }
  };

  /// So high above its place.
  void Lift(float height);

  float pull_ = 0, velocity_ = 0, acceleration_ = 0, time_ = 0;
  ForAWhile<Place> lift_;
};

}  // namespace velmora
