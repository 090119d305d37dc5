/*
 * Each benchmark hands Measure a camera mode and a number of transition areas. Measure sets up the
 * nodes once and then times whole frames of the app. The camera control and the areas share one
 * target, the hero node, which the loop itself doesn't move.
 */
#include <benchmark/benchmark.h>

#include "action/camera/camera_transition_area.h"
#include "host/app/app.h"

// What a camera adds to a frame: compare with the frame that has none.
namespace velmora {
namespace {

void Measure(benchmark::State& state, ECameraBehaviourType mode, int areas) {
  host::App app(host::Setup{.persistent = "/tmp", .packaged = "/tmp", .data = "/tmp", .temporary = "/tmp", .seed = 1});
  const Ref<host::Node> hero = host::Node::Create("hero"), camera = host::Node::Create("camera");
  // EInvalid means no camera control. The camera node exists in either case, so the baseline
  // differs by the component and not by a node.
  if (mode != ECameraBehaviourType::EInvalid) {
    const Ref<CameraControl> control = camera->Add<CameraControl>();
    control->SetTarget(hero);
    control->CurCameraBehaviourType(mode);
  }
  for (int i = 0; i < areas; ++i) host::Node::Create("area")->Add<CameraTransitionArea>()->target = hero;
  for (auto _ : state) app.Step(0.02f);
}

void NoCamera(benchmark::State& state) {
  Measure(state, ECameraBehaviourType::EInvalid, 0);
}
BENCHMARK(NoCamera);

void LookingCamera(benchmark::State& state) {
  Measure(state, ECameraBehaviourType::ENormal, 0);
}
BENCHMARK(LookingCamera);

void FollowingCamera(benchmark::State& state) {
  Measure(state, ECameraBehaviourType::EFollow, 0);
}
BENCHMARK(FollowingCamera);

void CameraWith100Areas(benchmark::State& state) {
  Measure(state, ECameraBehaviourType::ENormal, 100);
}
BENCHMARK(CameraWith100Areas);

}  // namespace
}  // namespace velmora
