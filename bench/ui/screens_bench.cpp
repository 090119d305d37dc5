/*
 * Measures what a user interface costs when screens stand idle, a long list scrolls and a list is
 * cleared. Each benchmark starts its own app and describes the types before it builds nodes from
 * JSON that names them. Screens go through `FrameMgr`, while the lists hang on a bare
 * `UILogicBase`; in all of them a step of the app is part of the timed work.
 */
#include <benchmark/benchmark.h>

#include "app/types.h"
#include "core/hub.h"
#include "engine/root/root_core.h"
#include "host/app/app.h"
#include "host/assets/build.h"
#include "host/assets/bundle.h"
#include "host/draw/camera.h"
#include "host/ui/controls.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_tile_loop.h"

namespace velmora::Game::UI {
namespace {

/// Frames of the host with so many open screens, of a hundred pictures each, in which nothing happens.
void IdleScreens(benchmark::State& state) {
  host::App app(host::Setup{});
  DescribeAll();
  const Ref<host::Node> root = host::Node::Create("UIRoot");
  host::Node::Create("UICamera", root)->Add<host::Camera>();
  RootCore::Start(host::Node::Create("Root"), {});
  FrameMgr::ResetUIRootForScreen(root);
  FrameMgr& frames = *FrameMgr::Instance();
  frames.Start();

  std::string pictures;
  // A comma goes before each entry but the first, as JSON allows none at the end.
  for (int i = 0; i < 100; ++i) pictures += std::string(i > 0 ? "," : "") + R"({"components": [{"$type": "Image"}]})";
  for (int i = 0; i < state.range(0); ++i) {
    const std::string name = "UI-" + std::to_string(i) + ".prefab";
    // The screen is packed and loaded again in memory, so no file is needed. It has to be
    // registered under its name before `ShowFrame` asks for that name. Each gets a canvas with an
    // order of its own.
    host::ContainerWriter file;
    file.Add(host::AssetKind::Template, name,
             R"({"components": [{"$type": "Canvas", "Order": )" + std::to_string(i) + R"(}], "children": [)" +
                 pictures + "]}");
    RootCore::ResMgr()->RegisterAsset(name, host::Bundle::FromBytes(file.Take())->LoadNow(name));
    frames.ShowFrame(name);
    app.Step(0.01f);
  }
  for (auto _ : state) {
    app.Step(0.01f);
    frames.Update();
  }
  // Hiding comes first, since the next call destroys hidden frames only. The manager comes from
  // `Instance()`, and the next run, with another number of screens, should not find these.
  frames.HideAllFrames(true);
  frames.DestroyAllHiddenFrames();
}
BENCHMARK(IdleScreens)->Arg(0)->Arg(1)->Arg(20)->Unit(benchmark::kMicrosecond);

/// A list of ten thousand entries that scrolls on by a row in every frame.
void ScrollingList(benchmark::State& state) {
  host::App app(host::Setup{});
  DescribeAll();
  // The view is 600 by 500 and a cell 200 by 100, so three entries fit side by side and a step of
  // 100 is one row.
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Canvas"}], "children": [{"name": "View",
      "components": [{"$type": "UIRect", "SizeDelta": [600, 500]}, {"$type": "ScrollView", "content":
      {"$node": "View/List"}}], "children": [{"name": "List", "components": [{"$type": "UIRect", "AnchorMin": [0, 1],
      "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [600, 600]}, {"$type": "GridGroup", "cell": [200, 100]},
      {"$type": "SizeFitter", "vertical": 2}], "children": [{"name": "Template", "components": [{"$type": "Image"}],
      "children": [{"components": [{"$type": "Image"}]}]}]}]}]})");
  const auto logic = std::make_shared<UILogicBase>();
  logic->Init(root);
  const auto list = logic->Make<GameTileLoop>("View/List");
  list->EnsureSize<GameUIComponent>(10'000);
  Events::Common::NextFrameExecute.SafeInvoke();
  app.Step(0.01f);
  const Ref<host::UIRect> content = root->GetBelow<host::ScrollView>()->content;
  float at = 0;
  for (auto _ : state) {
    // Ten thousand entries in rows of three are 3334 rows, 333,400 units high. The jump back to 0
    // comes after 300,100, so the view stays within the list all the way.
    at = at > 300'000 ? 0 : at + 100;
    content->At({0, at});
    app.Step(0.01f);
  }
}
BENCHMARK(ScrollingList)->Unit(benchmark::kMicrosecond);

/// A list of so many items that goes.
void ClearedList(benchmark::State& state) {
  host::App app(host::Setup{});
  DescribeAll();
  const auto logic = std::make_shared<UILogicBase>();
  logic->Init(host::Build(R"({"children": [{"name": "List", "children": [{"name": "Template"}]}]})"));
  const auto list = logic->Make<GameTile>("List");
  for (auto _ : state) {
    // Filling the list again is needed in each pass but not timed.
    state.PauseTiming();
    list->EnsureSize<GameUIComponent>(static_cast<int>(state.range(0)));
    state.ResumeTiming();
    list->Clear();
    // Timed together with `Clear`, so that removal left to the frame counts too.
    app.Step(0.01f);
  }
}
BENCHMARK(ClearedList)->Arg(1000)->Arg(3000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace velmora::Game::UI
