#include <benchmark/benchmark.h>

#include "../allocations.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "core/hub.h"
#include "host/app/app.h"
#include "host/assets/build.h"
#include "host/draw/camera.h"
#include "host/ui/rect.h"
#include "ui_content/head_ui_component.h"
#include "ui_content/head_ui_container_panel.h"

// What names and bars over many actors cost in a frame. `allocations` counts those of one frame.
namespace velmora {
namespace {

/// So many actors side by side in view of the camera: all stand, or all walk on in every frame.
void HeadsOfACrowd(benchmark::State& state) {
  host::App app(host::Setup{});
  DescribeAll();
  const Ref<host::Camera> camera = host::Node::Create("camera")->Add<host::Camera>();
  // Without a scene the camera comes from here.
  Game::Functions::FakeArena::IsWorking = Delegate<bool()>([] { return true; });
  Game::Functions::FakeArena::GetArenaCamera = Delegate<Ref<host::Camera>()>([camera] { return camera; });
  HeadUIContainerPanel panel;
  panel.Init(BuildHeadUIPanel());
  panel.OnShow({});

  std::vector<Ref<host::Node>> heads;
  for (int i = 0; i < 200; ++i) {
    heads.push_back(host::Node::Create("head", host::Node::Create("body", host::Node::Create("actor"))));
    heads.back()->Position({i % 20 - 10, i / 20 - 5, 20});
    const auto name = std::make_shared<Game::UI::HeadUIComponent>();
    name->Init(host::Build(R"({"components": [{"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [0, 0]}]})"));
    panel.ManageHeadUI(i + 1, heads.back(), 1, name, -1);
  }
  for (int i = 0; i < 110; ++i) panel.Update();  // all have come in

  const bool walk = state.range() != 0;
  float step = 1;
  const size_t before = allocations;
  for (auto _ : state) {
    step = -step;
    for (const Ref<host::Node>& head : heads) {
      if (walk) head->LocalPosition(head->LocalPosition() + Vec3(step, 0, 0));
    }
    panel.Update();
  }
  state.counters["allocations"] = static_cast<double>((allocations - before) / state.iterations());
}
BENCHMARK(HeadsOfACrowd)->ArgName("walk")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace velmora
