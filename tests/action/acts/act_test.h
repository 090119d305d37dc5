#pragma once

#include <string>
#include <vector>

#include "action/acts/engine_delegate.h"
#include "action/acts/entity_act.h"
#include "host/assets/bundle.h"
#include "support/scene_test.h"

namespace velmora {

/// A wolf in an empty scene that plays acts. What they tell the game is noted: "bite" when it is due, "bite ends" at
/// its end.
class ActTest : public SceneTest {
 protected:
  ActTest() : wolf(NewActor("wolf.prefab")) {
    EXPECT_TRUE(Load(*wolf));
    Engine::EngineDelegate::OnActEvent = [this](const Ref<IEntity>&, const std::string& name, const std::string& param,
                                                bool fired) {
      events_.push_back(name + (param.empty() ? "" : " " + param) + (fired ? "" : " ends"));
    };
  }
  ~ActTest() override { Engine::EngineDelegate::OnActEvent = {}; }

  /// From here on the text is known: acts of that name begin inside `PlayAct`.
  void SetText(const std::string& name, const std::string& text) {
    IProjectResource& resources = *RootCore::ResMgr();
    resources.RegisterAsset(name, host::TextAsset::Create(name, {text.begin(), text.end()}));
    bool isThere = false;
    resources.GetString(name, [&](const std::string&, const std::string&) { isThere = true; });
    EXPECT_TRUE(StepUntil([&] { return isThere; }));
  }
  /// An act of its own with these components, without an end.
  Ref<Engine::IEntityAct> Play(const std::string& components) {
    const std::string name = "act " + std::to_string(++actCount_);
    SetText(name, R"({"LiftTime": 0, "ListComponent": [)" + components + "]}");
    return wolf->PlayAct(name);
  }
  static std::string Event(const std::string& name, float time, const std::string& more = "") {
    return R"({"$type": "Engine.Implement.ActEvent", "EventName": ")" + name + R"(", "TriggerTime": )" +
           std::to_string(time) + more + "}";
  }
  /// The same, with one component: its class and its keys.
  Ref<Engine::IEntityAct> PlayOne(const std::string& type, const std::string& keys = "") {
    return Play(R"({"$type": "Engine.Implement.)" + type + R"(, Assembly")" + (keys.empty() ? "" : ", " + keys) + "}");
  }
  /// Another wolf.
  Ref<ActorEntity> NewPrey(Vec3 place) {
    const Ref<ActorEntity> prey = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*prey));
    prey->Position(place);
    return prey;
  }
  std::vector<std::string> TakeEvents() { return std::exchange(events_, {}); }

  Ref<ActorEntity> wolf;

 private:
  std::vector<std::string> events_;
  int actCount_ = 0;
};

}  // namespace velmora
