#pragma once

#include <gmock/gmock.h>

#include <string>

#include "host/assets/build.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "support/host_test.h"
#include "world/resource_site.h"

namespace velmora {

/// A running root with an empty scene. Its packaged bundles hold
///  - "wolf.prefab": 2 x 1 x 4 with its feet on the ground, and clips of one second
///  - "wolf_howl.anim" and "wolf_roll.anim", which it lacks
///  - "dragon.prefab", whose wing is animated by itself
///  - "spark.prefab", "spark_low.prefab" and "arrow.prefab": objects without anything
///  - "flame.prefab", with particles of size 2 and the clip "burn"
///  - the act "bite.txt", half a second, with the events "growl" at 0 and "snap" at 0.25
///  - the sounds "song.ogg" and "march.ogg", of 4 seconds
///  - the levels "village" and "cave" with ground at height 0 and 5, 100 x 100 around the origin; the
///    cave has distant "hills".
class SceneTest : public HostTest {
 protected:
  SceneTest() : SceneTest([](ResourceSite&) { return std::vector<std::string>(); }) {}
  /// `more` adds bundles of the test's own, and answers their names.
  explicit SceneTest(const std::function<std::vector<std::string>(ResourceSite&)>& more);

  GameScene& Scene() { return *Root::SceneImp(); }
  SceneEntityContainer& Entities() { return Scene().EntityContainer(); }
  Ref<Entity> NewEntity(const std::string& name = "") { return Scene().AddEntity(name).As<Entity>(); }
  Ref<ActorEntity> NewActor(const std::string& name = "") { return Scene().AddActor(name).As<ActorEntity>(); }
  /// Waits for its model.
  bool Load(Entity& entity);
  bool EnterLevel(const std::string& name);
};

}  // namespace velmora
