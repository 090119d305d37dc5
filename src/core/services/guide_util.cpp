#include "core/services/guide_util.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/text/format.h"
#include "base/text/split.h"
#include "host/ui/controls.h"
#include "ui/frames/frame_mgr.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora {

Ref<host::Node> GuideUtil::GetUITransformByID(std::string_view id) {
  Ref<host::Node> tran = Game::UI::FrameMgr::GetRoot();
  std::string names;  // since the last number, joined by "/"
  const auto follow = [&tran, &names] {
    if (tran && !names.empty()) tran = tran->Find(std::exchange(names, {}));
  };
  for (const std::string_view part : Split(id, "/")) {
    if (part.starts_with('#')) {
      follow();
      tran = getChildByFunc(tran, part);
    } else {
      if (!names.empty()) names += '/';
      names += part;
    }
  }
  follow();
  return tran;
}

Ref<host::Node> GuideUtil::getChildByFunc(Ref<host::Node> tran, std::string_view func) {
  if (!func.starts_with("#0")) return tran;
  const std::optional<int32_t> index = ParseInt(func.substr(2));
  return index ? getChildByIndex(tran, *index) : nullptr;
}

Ref<host::Node> GuideUtil::getChildByIndex(Ref<host::Node> tran, int index) {
  if (!tran || index < 0) return nullptr;
  const std::vector<Ref<host::Node>> children = tran->Children();
  size_t place = static_cast<size_t>(index);
  for (size_t i = 0; i < std::min<size_t>(2, children.size()); ++i) {
    if (children[i]->Name() == "Template" || children[i]->Name().starts_with("pool_")) ++place;
  }
  return place < children.size() ? children[place] : nullptr;
}

int GuideUtil::InvalidRaycastTarget(const Ref<host::Node>& gameObject, const Game::UI::GameUIComponent* curui) {
  std::vector<Ref<host::Graphic>> spared;
  if (gameObject) spared.push_back(gameObject->Get<host::Graphic>());
  if (const Ref<host::Node> own = gameObject && curui ? curui->gameObject : nullptr) {
    if (const Ref<host::Toggle> toggle = own->Get<host::Toggle>()) spared.push_back(toggle->check);
    if (own->Get<host::Button>()) spared.push_back(own->Get<host::Image>());
  }

  SwitchedOff& off = switchedOff_[++callCount_];
  const Ref<host::Node> root = Game::UI::FrameMgr::GetRoot();
  if (!root) return callCount_;
  for (const Ref<host::Graphic>& graphic : root->GetAllBelow<host::Graphic>(false)) {
    if (std::find(spared.begin(), spared.end(), graphic) != spared.end()) continue;
    if (const Ref<host::Button> button = graphic->Self().Get<host::Button>(); button && button->Interactable()) {
      button->Interactable(false);
      off.buttons.push_back(button);
    }
    if (graphic->Catches()) {
      graphic->Catches(false);
      off.graphics.push_back(graphic);
    }
  }
  return callCount_;
}

void GuideUtil::ValidateCollider(int id) {
  const auto call = switchedOff_.extract(id);
  if (!call) return;
  for (const Ref<host::Button>& button : call.mapped().buttons) {
    if (button) button->Interactable(true);
  }
  for (const Ref<host::Graphic>& graphic : call.mapped().graphics) {
    if (graphic) graphic->Catches(true);
  }
}

}  // namespace velmora
