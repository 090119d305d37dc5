#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/describe.h"
#include "core/safe_action.h"
#include "host/app/log.h"
#include "host/input/input.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/frame.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"

namespace velmora::Game::UI {

/// Whatever a widget calls back may fail, close its screen, or destroy the widget, its object or both: `Try` has one
/// callback do all of that, each time on a new screen. Built with sanitizers, nothing may be touched afterwards that is
/// gone. `Base` is the fixture that the widgets need.
template <class Base>
class CallbackTest : public Base {
 protected:
  static constexpr const char* screenName = "UI-Test.prefab";

  class Screen : public UILogicBase {
   public:
    /// As most callbacks of scripts: it goes on after it has closed its screen.
    void OnClick(Ref<host::Node>) {
      Act();
      ++clicks_;
    }

   private:
    int clicks_ = 0;
  };

  using Base::Base;
  /// Once all types are described: `controls` stand on the screen, the JSON of its children.
  void Stand(const std::string& controls) {
    Describe<Screen>("Test.Screen").template Base<UILogicBase>().Note(UILogicHandler{screenName});
    UILogicFact::VettoInitialize();
    Screens::AddLayout(
        screenName,
        R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"}, {"$type": "Raycaster"}], "children": [)" +
            controls + "]}");
  }

  /// The callback under test calls this. Only the first call does anything.
  static void Act() { std::exchange(act_, {})(); }
  static constexpr auto calls = [](auto&&...) { Act(); };
  static constexpr auto fails = [](auto&&...) { throw std::runtime_error("on purpose"); };
  /// For callbacks that everybody shares: `handler` hears them until the present trial is over.
  template <class D>
  void Hear(Utils::SafeSlot<D>& slot, const std::type_identity_t<D>& handler = calls) {
    slot += handler;
    undo_.push_back([&slot, handler] { slot -= handler; });
  }

  /// `use` has the widget on the control `id` call back.
  template <class W>
  void Try(const std::string& id, const std::string& callback, const std::function<void(W& widget)>& use) {
    Ref<GameUIComponent> widget;
    const std::pair<const char*, Delegate<void()>> ends[] = {
        {"closed", [] { FrameMgr::Instance()->HideFrame(screenName); }},
        {"closed for good", [] { Close(); }},
        {"object destroyed", [&] { host::Destroy(widget->gameObject); }},
        {"object destroyed at once", [&] { host::DestroyNow(widget->gameObject); }},
        {"widget disposed", [&] { widget->Dispose(false); }},
        {"failed", fails},
    };
    for (const auto& [what, end] : ends) {
      SCOPED_TRACE(id + " " + callback + ": " + what);
      const Ref<UILogicBase> logic = Open();
      W* made = logic->template Make<W>(id).get();  // nobody but the screen holds it
      widget = made;
      act_ = end;
      host::Safely(use, *made);
      EXPECT_TRUE(this->StepUntil([] { return !act_; })) << "nobody called";
      this->Step(10);
      for (const std::function<void()>& undo : std::exchange(undo_, {})) undo();
      host::Input().ReleaseAll();
      Close();
      EXPECT_FALSE(FrameMgr::Instance()->GetFrame(screenName));
      this->Step();
      if (std::string_view(what) == "failed") this->TakeLog(host::LogKind::Exception);
    }
  }

  /// The screen of the present trial.
  Screen& Logic() { return dynamic_cast<Screen&>(*FrameMgr::Instance()->GetFrame(screenName)->LogicHandler); }

 private:
  Ref<UILogicBase> Open() {
    FrameMgr& frames = *FrameMgr::Instance();
    frames.ShowFrame(screenName);
    EXPECT_TRUE(this->StepUntil([&] { return frames.GetFrame(screenName)->LogicHandler != nullptr; }));
    this->Step(2);
    return frames.GetFrame(screenName)->LogicHandler.get();
  }
  static void Close() { FrameMgr::Instance()->HideFrame(screenName, {}, true, false, 0); }

  static inline Delegate<void()> act_;
  std::vector<std::function<void()>> undo_;
  const Screens screens_;
};

}  // namespace velmora::Game::UI
