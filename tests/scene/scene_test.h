/*
 * Starts the root on a described scene before each test, so that fixtures built on it can add
 * entities and actors right away.
 */
#pragma once

#include <gmock/gmock.h>

#include <memory>
#include <string>

#include "host/assets/build.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "scene/types.h"
#include "support/host_test.h"

namespace velmora {

/// A running root with an empty scene.
class SceneTest : public HostTest {
 protected:
  SceneTest() {
    DescribeScene();
    Root::Start(host::Node::Create("main"));
  }

  GameScene& Scene() { return *Root::SceneImp(); }
  SceneEntityContainer& Entities() { return Scene().EntityContainer(); }
  // AddEntity returns the interface; the cast gives tests the concrete class they look into.
  Ref<Entity> NewEntity(const std::string& name = "") { return Scene().AddEntity(name).As<Entity>(); }
  Ref<ActorEntity> NewActor(const std::string& name = "") { return Scene().AddActor(name).As<ActorEntity>(); }
};

}  // namespace velmora
