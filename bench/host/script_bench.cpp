/*
 * Measures virtual calls on a native widget whose class is a script type, once for a method the
 * type leaves out and once for one it defines. `MakeItem` builds the object for both; a call lands
 * in `WidgetAdaptor`, which hands its `Bridge` the instance, a lambda with the base method and the
 * arguments.
 */
#include <benchmark/benchmark.h>

#include "base/describe.h"
#include "host/script/bridge.h"
#include "host/script/domain.h"

namespace velmora::host {
namespace {

struct Widget : Tracked {
  virtual void OnUpdate() {}
  virtual void OnShow(const Value&) {}
};
struct WidgetAdaptor final : Widget, HasInstance {
  void OnUpdate() override {
    // The class name in front makes this a direct call of the base method; a plain `OnUpdate()`
    // would be virtual and end up here again.
    update.Call(*instance, [this] { Widget::OnUpdate(); });
  }
  void OnShow(const Value& param) override {
    show.Call(
        *instance, [&] { Widget::OnShow(param); }, param);
  }
  Bridge update{"OnUpdate"}, show{"OnShow"};
};
struct Item : Instance {
  void OnShow(Value param) { shown += !param.IsNone(); }
  int shown = 0;
};

std::shared_ptr<Widget> MakeItem() {
  // Static, so the types are described once however often `MakeItem` runs.
  static const bool described = [] {
    Describe<Widget>("Widget");
    Describe<Item>("Item").Script().Extends<Widget>().Method("OnShow", &Item::OnShow);
    return true;
  }();
  benchmark::DoNotOptimize(described);
  Domain domain(Jit::None);
  domain.Adapter(*Types::Named("Widget"), [] { return std::make_shared<WidgetAdaptor>(); });
  return std::dynamic_pointer_cast<Widget>(domain.Create(*Types::Named("Item")));
}

/// What each script widget costs in each frame when its class has no `OnUpdate`.
void OperationWithoutOverride(benchmark::State& state) {
  const auto item = MakeItem();
  for (auto _ : state) item->OnUpdate();
}
BENCHMARK(OperationWithoutOverride);

void OverrideWithOneArgument(benchmark::State& state) {
  const auto item = MakeItem();
  const Value param = 5;
  for (auto _ : state) item->OnShow(param);
}
BENCHMARK(OverrideWithOneArgument);

}  // namespace
}  // namespace velmora::host
