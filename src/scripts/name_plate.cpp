#include "scripts/name_plate.h"

#include "base/describe.h"
#include "core/hub.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "scripts/script.h"
#include "ui_content/head_ui_component.h"

namespace velmora::Game::UI {

namespace {

constexpr int kind = 1;
constexpr Vec3 aboveTheHead{0, 2.2f, 0};

using Widget = std::shared_ptr<HeadUIComponent>;

NamePlate& ScriptOf(const Widget& widget) {
  return *host::ToScript(widget).As<NamePlate>();
}

}  // namespace

void NamePlate::HangOver(const Ref<host::Node>& body, const msg::DStageObject& who) {
  host::Safely(Functions::UI::FreeHeadUI, who.objId);
  if (const Widget used = Functions::UI::GetHeadUI.SafeInvoke(kind)) return ScriptOf(used).Show(body, who);
  const auto arrived = [body, who](const std::string& name, const Ref<host::Object>& asset) {
    const Ref<host::Node> layout = asset.As<host::Node>();
    if (!body || !layout) {  // he has left meanwhile, or there is nothing to show
      RootCore::ResMgr()->ReleaseAsset(name, asset);
      return host::Destroy(layout);
    }
    const std::shared_ptr<Tracked> made = Main::Inst->AppDomain()->Create(ScriptClass("Game.UI.NamePlate"));
    const auto plate = std::dynamic_pointer_cast<HeadUIComponent>(made);
    plate->Init(layout);
    ScriptOf(plate).Show(body, who);
  };
  RootCore::ResMgr()->GetAsset("UI-NamePlate.prefab", arrived);
}

void NamePlate::OnInit() {
  auto& self = Base<HeadUIComponent>();
  self.OnInit();
  self.BasePosition(aboveTheHead);
  name_ = self.Make<GameLabel>("Name");
  health_ = self.Make<GameProgressBar>("Health");
}

void NamePlate::Show(const Ref<host::Node>& body, const msg::DStageObject& who) {
  name_->Text(who.name);
  health_->Value(static_cast<float>(who.human->hpCur) / static_cast<float>(who.human->hpMax));
  const Widget self = std::static_pointer_cast<HeadUIComponent>(Base<HeadUIComponent>().shared_from_this());
  Functions::UI::ManageHeadUI.SafeInvoke(who.objId, body, kind, self, -1);
}

void NamePlate::Describe() {
  velmora::Describe<NamePlate>("Game.UI.NamePlate").Script().Extends<HeadUIComponent>();
}

}  // namespace velmora::Game::UI
