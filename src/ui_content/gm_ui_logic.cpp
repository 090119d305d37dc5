#include "ui_content/gm_ui_logic.h"

#include "base/describe.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "net/gm_toggles.h"
#include "protocol/msg_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/lists/game_ui_container.h"
#include "ui/widgets/game_button.h"

namespace velmora::Game::UI {

namespace {

std::string NameOf(const Type& type) {
  const auto names = type.Notes<ClientGmDisplayNameAttribute>();
  return names.empty() ? std::string(type.ShortName()) : names.front().Name;
}

std::string NameOf(const Member& member) {
  const auto* name = member.Note<ClientGmDisplayNameAttribute>();
  return name ? name->Name : member.name;
}

/// What was typed, as a value for members of that C++ type. Throws BadFormat.
Value Typed(const std::string& text, std::type_index type) {
  if (type == typeid(int32_t)) return NumberIn<int32_t>(text);
  if (type == typeid(int64_t)) return NumberIn<int64_t>(text);
  if (type == typeid(float)) return NumberIn<float>(text);
  if (type == typeid(bool)) return text == "1";
  return text;
}

}  // namespace

void GMItem::Selected(bool value) {
  selected_ = value;
  SetGrayColor(!value);
}

void GMField::OnInit() {
  GameLabel::OnInit();
  valueLbl = Make<GameInputField>("InputField");
}

void GMUILogic::InitGms() {
  const Type& toggle = *Types::Of(typeid(ClientGmObject));
  for (const Type* type : Types::All()) {
    if (type == &toggle || type->script) continue;
    if (type->ShortName().starts_with("CSGm") || type->Is(toggle)) gmTypes_.push_back(type);
  }
}

void GMUILogic::OnInit() {
  UILogicBase::OnInit();
  InitGms();
  SetCloseBtnID("GMBox/Bottom-Box/btnExit");
  requestList_ = Make<GameTile>("GMBox/Center-Box-Left/Scrollview/Panel");
  fieldList_ = Make<GameTile>("GMBox/Center-Box-Right/DaoJuMingZi-Text/fieldGrid");
  sendButton_ = Make<GameButton>("GMBox/Bottom-Box/btnZhixing");
  sendButton_->AddClickCallBack(Bind<&GMUILogic::onSend>(this));

  const int count = static_cast<int>(gmTypes_.size());
  requestList_->EnsureSize<GMItem>(count);
  for (int i = 0; i < count; ++i) {
    const auto item = requestList_->GetChild<GMItem>(i);
    if (!item) return;  // the layout has no template for them
    item->GMName(NameOf(*gmTypes_[static_cast<size_t>(i)]));
    item->Selected(false);
    item->Index = i;
    item->AddClickCallBack(Bind<&GMUILogic::onGMSelect>(this));
  }
  onGMSelect(requestList_->GetChildByIndex(0));
}

void GMUILogic::onGMSelect(Ref<host::Node> go) {
  const auto item = UIExtensions::ToGameUIComponent<GMItem>(go);
  if (!item || item == currentItem_) return;
  if (currentItem_) currentItem_->Selected(false);
  currentItem_ = item;
  item->Selected(true);
  currentType_ = gmTypes_[static_cast<size_t>(item->Index)];
  fieldList_->Clear();
  for (const Member& member : currentType_->members) {
    const auto field = fieldList_->AddChild<GMField>();
    if (!field) return;
    field->Name(NameOf(member));
    field->Field = &member;
    field->valueLbl->Text("");  // it may have served another command
  }
}

void GMUILogic::onSend(Ref<host::Node>) {
  if (!currentType_) return D::error(tip_);
  const Ref<GMUILogic> self(this);  // the game may close the screen while it looks at a command
  const std::shared_ptr<Tracked> command = currentType_->make();
  try {
    for (int i = 0; i < fieldList_->ChildCount(); ++i) {
      const auto field = fieldList_->GetChild<GMField>(i);
      const Value value = Typed(field->GetValue(), field->Field->kind->cppType);
      if (value.If<std::string>() && (DealClientGM(field->GetValue()) || !self)) return;
      field->Field->Set(currentType_->self(*command), value);
    }
  } catch (const std::exception& error) {
    return D::error(std::string(tip_) + error.what());
  }
  if (const auto toggle = std::dynamic_pointer_cast<ClientGmObject>(command)) {
    Events::Common::OnClientGmObject.SafeInvoke(toggle);
  } else {
    Functions::Net::Send.SafeInvoke(std::dynamic_pointer_cast<MsgUtils::msg_base>(command));
  }
}

bool GMUILogic::DealClientGM(const std::string& text) {
  return Functions::ClientGM::DealClientGM.SafeInvoke(text);
}

void GMUILogic::OpenAllSkill() {
  constexpr int firstItem = 30'000'001, skills = 27;
  for (int i = 0; i < skills; ++i) {
    Functions::ClientGM::SendGMCommand.SafeInvoke(Format("item_add {0} {1}", firstItem + i, 1));
  }
}

void GMUILogic::Describe() {
  velmora::Describe<GMUILogic>("Game.UI.GMUILogic").Base<UILogicBase>().Note(UILogicHandler{"UI-GMTips.prefab"});
}

}  // namespace velmora::Game::UI
