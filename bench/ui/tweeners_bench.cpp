#include <benchmark/benchmark.h>

#include "host/app/app.h"
#include "ui/tween/tween_places.h"

namespace velmora {
namespace {

/// Frames of the host with a thousand tweeners, of which so many move something.
void Tweeners(benchmark::State& state) {
  host::App app(host::Setup{});
  for (int i = 0; i < 1000; ++i) {
    const Ref<host::Node> node = host::Node::Create("Icon");
    host::UIRect::Of(*node);
    const Ref<TweenPosition> tweener = TweenPosition::Begin(node, 1, Vec3(100));
    tweener->style = UITweener::Style::PingPong;
    tweener->Enabled(i < state.range(0));
  }
  app.Step(0.01f);
  for (auto _ : state) app.Step(0.01f);
}
BENCHMARK(Tweeners)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace velmora
