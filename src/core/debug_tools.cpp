#include "core/debug_tools.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/describe.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/rect.h"
#include "host/web/web.h"
#include "protocol/catalogue.h"

namespace velmora {

void DebugScreen::UpdateTick() {
  ++frameCount_;
  const auto now = static_cast<int64_t>(Clock::Main().Seconds() * 1000);
  if (lastFrameTime_ == 0) lastFrameTime_ = now;
  const int64_t elapsed = now - lastFrameTime_;
  if (elapsed < 1000) return;
  mLastFps = frameCount_ * 1000 / elapsed;
  frameCount_ = 0;
  lastFrameTime_ = now;
}

void CanvasRebuildCheck::LateUpdate() {
  for (const Ref<host::UIRect>& rect : host::WaitingLayouts()) {
    const Ref<host::Graphic> graphic = rect ? rect->Self().Get<host::Graphic>() : nullptr;
    if (graphic) Note(*graphic);
  }
  for (const Ref<host::Graphic>& graphic : host::WaitingGraphics()) {
    if (graphic) Note(*graphic);
  }
}

void CanvasRebuildCheck::Note(const host::Graphic& graphic) {
  std::string path = graphic.Self().Name();
  for (Ref<host::Node> above = graphic.Self().Parent(); above && above->Name() != rootName; above = above->Parent()) {
    path = above->Name() + "/" + path;
  }
  const auto known = std::find_if(rebuildDict.begin(), rebuildDict.end(),
                                  [&path](const RebuildInfo& info) { return info.path == path; });
  if (known != rebuildDict.end()) {
    ++known->count;
    return;
  }
  const Ref<host::Canvas> canvas = graphic.Canvas();
  rebuildDict.push_back({path, canvas ? canvas->Self().Name() : "", 1});
}

Routine DebugMain::ShowLoginPanel() {
  co_await Seconds{2};
  host::DropUnused();
  const std::string address = "file://" + host::Places().data + "/../../bin/res/LoginPanel.assetbundle";
  const host::WebRequest request = co_await host::Web().Get(address);
  co_await Seconds{0.2f};
  const Ref<host::Bundle> bundle = request.Bundle();
  co_await Seconds{0.2f};
  const Ref<host::Node> panel = bundle->LoadNow("LoginPanel").As<host::Node>();
  bundle->Close(false);
  const Ref<host::Node> instance = panel->Copy();
  co_await Seconds{2};
  host::Destroy(instance);
  host::DropUnused();
}

void TestConvertMSG::Test() {
  const MsgUtils::MessageType& record = *msg::TypeOf("DHpChgOnce");
  std::string source = "using Game.Message;\nusing msg;\n\nnamespace Game\n{\nclass MSGConvertor\n{\n";
  source += Format(" public static msg.{0} Convert(Game.Message.{1} t)", record.name, record.name) + "\n{\n";
  source += Format(" msg.{0} res = new msg.{1}();", record.name, record.name) + "\n";
  for (const MsgUtils::Field& field : record.fields) {
    if (field.kind == MsgUtils::Kind::None) continue;
    std::string upper = field.name;
    upper[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(upper[0])));
    source += Format(" res.{0} = t.{1};", field.name, upper) + "\n";
  }
  D::log(source + "return res;\n}\n}\n}\n");
}

void TestSomething::testAction(Ref<host::Object> obj) {
  D::error("testAction " + obj->Name());
}

void TestSomething::Update() {
  if (std::exchange(bTest, false)) Game::Functions::Common::TestSomething.SafeInvoke();
  if (std::exchange(bTest1, false)) {
    std::vector<Vec3> list;
    list.reserve(32);
    list.resize(4);
    list.emplace_back();
  }
}

void DescribeDebugTools() {
  Describe<DebugMain>("DebugMain");
  Describe<DebugScreen>("DebugScreen");
  Describe<CanvasRebuildCheck>("CanvasRebuildCheck").Field("rootName", &CanvasRebuildCheck::rootName);
  Describe<TestOnDisable>("TestOnDisable");
  Describe<TestSomething>("TestSomething")
      .Field("lastSrvList", &TestSomething::lastSrvList)
      .Field("bTest", &TestSomething::bTest)
      .Field("bTest1", &TestSomething::bTest1)
      .Field("funSN", &TestSomething::funSN)
      .Field("skillSN", &TestSomething::skillSN)
      .Field("trans", &TestSomething::trans)
      .Field("rootTrans", &TestSomething::rootTrans)
      .Field("elemTrans", &TestSomething::elemTrans)
      .Field("dirPos", &TestSomething::dirPos);
}

}  // namespace velmora
