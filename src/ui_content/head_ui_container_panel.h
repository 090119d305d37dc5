#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <unordered_map>

#include "ui/frames/ui_logic_base.h"
#include "ui_content/head_ui_container.h"
#include "ui_content/head_ui_info_entry.h"
#include "ui_content/head_ui_pool.h"

namespace velmora {

namespace Game::UI {
class ClientGmObject;
class GameUIContainer;
}  // namespace Game::UI

/// Names, bars and marks over the heads of all actors. The scripts make the widgets, and reach the panel through
/// `Game::Functions::UI` while it is shown: it keeps who wears what, lets the widgets follow, and stores those that are
/// given back for the next actor.
class HeadUIContainerPanel : public Game::UI::UILogicBase {
 public:
  using Widget = std::shared_ptr<Game::UI::HeadUIComponent>;

  /// A stored widget of that kind; none: the caller makes one.
  Widget GetHeadUI(int prefabType);
  /// Attaches the widget to an actor. It goes back to the store of its kind; one of kind -1 has none and stays with the
  /// caller. `layer`: -1, or the one of a scene that is shown inside the user interface.
  void ManageHeadUI(int64_t actorID, Ref<host::Node> bindingPoint, int prefabType, Widget ui, int layer);
  // Takes all widgets of the actor, or one, back.
  void FreeHeadUI(int64_t actorID);
  void FreeHeadUIComponent(int64_t actorID, Widget ui);
  void ReleaseAllHeadUI() { ReleaseAllHeadUIExcept(0); }
  /// Takes back those of all actors but one; 0: of all.
  void ReleaseAllHeadUIExcept(int64_t except);
  /// How many actors have any.
  int GetTotalHeadUICount() const;

  void ResetAllHeadUILayer();
  void HideAllHeadUI(bool hide);
  void OnScreenRatioChanged(float matchWidthOrHeight);
  /// Writes the measures of the layout to the log.
  void OutputHeadUIParam();

  void OnInit() override;
  void OnShow(const Value& param) override;
  void OnHide() override;
  void Update() override;

  int Instantiated = 0;         // widgets that have moved into their containers in this frame
  bool showParamForGM = false;  // a developer has asked for the measures

  static void Describe();

 private:
  void Provide(bool on);
  void OnClientGmObject(std::shared_ptr<Game::UI::ClientGmObject> obj);
  void UpdateContainerScaleFactor();

  HeadUIInfoEntry& EntryOf(int64_t actorID);
  HeadUIContainer& GetFreeContainer(int layer);
  HeadUIContainer& AddContainer();
  /// None for kind -1.
  HeadUIPool* GetPool(int prefabType);
  /// Takes the widget back, and leaves the detail for another one.
  void Release(HeadUIInfoDetail& detail);
  void Forget(HeadUIInfoEntry& entry);

  std::shared_ptr<Game::UI::GameUIContainer> headContainer_, poolContainer_;
  // None of these ever shrinks, or moves what it holds.
  std::deque<HeadUIContainer> containers_;
  std::deque<HeadUIInfoEntry> managedHeadUIs_;
  std::unordered_map<int64_t, HeadUIInfoEntry*> headUIMapping_;  // those in use
  std::unordered_map<int, HeadUIPool> pools_;
};

}  // namespace velmora
