/*
 * Lets script classes extend native screens, widgets, progress bars, head displays and developer
 * switches. A virtual call lands in the adaptor, which forwards it by name to the script object in
 * `instance`. For screens and widgets the native body goes along as a lambda; most head display
 * operations instead call the native method themselves after the script's. The widget adaptor is
 * one template, which the aliases below it fill in for nine native classes and which the progress
 * bar extends.
 */
#pragma once

#include "host/script/bridge.h"
#include "net/gm_toggles.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_tile_item.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/widgets/game_button.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui_content/head_ui_component.h"

namespace velmora::Game {

/// Screens of the scripts.
struct UILogicBaseAdapter {
  using Native = UI::UILogicBase;

  class Adaptor final : public Native, public host::HasInstance {
   public:
    void OnInit() override {
      onInit_.Call(*instance, [this] { Native::OnInit(); });
    }
    void OnShow(const Value& param) override {
      // `param` travels twice: to the script as an argument and, by reference, into the native
      // body. The lambda must therefore run before this method returns and not be kept.
      onShow_.Call(
          *instance, [&] { Native::OnShow(param); }, param);
    }
    void OnShowRefresh(const Value& param) override {
      onShowRefresh_.Call(
          *instance, [&] { Native::OnShowRefresh(param); }, param);
    }
    void OnHide() override {
      onHide_.Call(*instance, [this] { Native::OnHide(); });
    }
    void Update() override {
      update_.Call(*instance, [this] { Native::Update(); });
    }
    void Dispose() override {
      dispose_.Call(*instance, [this] { Native::Dispose(); });
    }

   private:
    host::Bridge onInit_{"OnInit"}, onShow_{"OnShow"}, onShowRefresh_{"OnShowRefresh"}, onHide_{"OnHide"};
    host::Bridge update_{"Update"}, dispose_{"Dispose"};
  };
};

/// Widgets of the scripts, for each native widget class that they may extend.
template <class N>
struct WidgetAdapter {
  using Native = N;

  // Not final, unlike the other adaptors here, since the progress bar's adaptor derives from it.
  class Adaptor : public Native, public host::HasInstance {
   public:
    void OnInit() override {
      onInit_.Call(*instance, [this] { Native::OnInit(); });
    }
    void OnShow(const Value& param) override {
      onShow_.Call(
          *instance, [&] { Native::OnShow(param); }, param);
    }
    void OnHide() override {
      onHide_.Call(*instance, [this] { Native::OnHide(); });
    }
    void OnUpdate() override {
      const auto native = [this] { Native::OnUpdate(); };
      // Plain components log what the script's update throws; the other widget classes use `Call`.
      // `GameUIComponentAdapter` compiles to the first branch, `GameButtonAdapter` to the second.
      // The comparison is for the exact class, so a native class derived from `GameUIComponent`
      // takes the second.
      if constexpr (std::is_same_v<Native, UI::GameUIComponent>) {
        onUpdate_.Try(*instance, native);
      } else {
        onUpdate_.Call(*instance, native);
      }
    }
    void Dispose() override {
      dispose_.Call(*instance, [this] { Native::Dispose(); });
    }

   private:
    host::Bridge onInit_{"OnInit"}, onShow_{"OnShow"}, onHide_{"OnHide"}, onUpdate_{"OnUpdate"}, dispose_{"Dispose"};
  };
};
using GameUIComponentAdapter = WidgetAdapter<UI::GameUIComponent>;
using GameButtonAdapter = WidgetAdapter<UI::GameButton>;
using GameCheckBoxAdapter = WidgetAdapter<UI::GameCheckBox>;
using GameLabelComponentAdapter = WidgetAdapter<UI::GameLabel>;
using GameTextureComponentAdapter = WidgetAdapter<UI::GameTexture>;
using GameImageComponentAdapter = WidgetAdapter<UI::GameImage>;
using GameTileAdapter = WidgetAdapter<UI::GameTile>;
using GameTileLoopComponentAdapter = WidgetAdapter<UI::GameTileLoop>;
using GameTileItemComponentAdapter = WidgetAdapter<UI::GameTileItem>;

/// Progress bars of the scripts, which may have a value of their own.
struct GameProgressBarComponentAdapter {
  using Native = UI::GameProgressBar;

  class Adaptor final : public WidgetAdapter<Native>::Adaptor {
   public:
    float Value() const override {
      return getValue_.Call(*instance, [this] { return Native::Value(); });
    }
    void Value(float value) override {
      setValue_.Call(
          *instance, [&] { Native::Value(value); }, value);
    }

   private:
    // Mutable because the getter is const. Getter and setter share one script name and differ in
    // whether an argument is passed.
    mutable host::Bridge getValue_{"Value"};
    host::Bridge setValue_{"Value"};
  };
};

/// What the scripts show over actors' heads. But for `OnInit` the native operation always follows the script's.
struct HeadUIComponentAdapter {
  using Native = UI::HeadUIComponent;

  class Adaptor final : public Native, public host::HasInstance {
   public:
    void OnInit() override {
      onInit_.Call(*instance, [this] { Native::OnInit(); });
    }
    void SynBufState(bool flag1, bool flag2, const std::string& spriteName1, const std::string& spriteName2) override {
      // The native body given here is empty because the real one follows below; in both places it
      // could run twice. An exception that leaves the script call skips the native update.
      synBufState_.Call(
          *instance, [] {}, flag1, flag2, spriteName1, spriteName2);
      Native::SynBufState(flag1, flag2, spriteName1, spriteName2);
    }
    void SynGuardState(bool show, const std::string& spriteName) override {
      synGuardState_.Call(
          *instance, [] {}, show, spriteName);
      Native::SynGuardState(show, spriteName);
    }
    bool GetShowHp() override {
      // The script's answer is dropped: the script hears the question, but the caller gets the
      // native value. A script that merely returns true while the native side says false changes
      // nothing for the caller.
      getShowHp_.Call(*instance, [] {});
      return Native::GetShowHp();
    }
    void SetShowHpValue(bool showHp) override {
      setShowHpValue_.Call(
          *instance, [] {}, showHp);
      Native::SetShowHpValue(showHp);
    }

   private:
    host::Bridge onInit_{"OnInit"}, synBufState_{"SynBufState"}, synGuardState_{"SynGuardState"};
    host::Bridge getShowHp_{"GetShowHp"}, setShowHpValue_{"SetShowHpValue"};
  };
};

/// Switches for developers that the scripts know.
struct ClientGmObjectAdapter {
  using Native = UI::ClientGmObject;

  // Has no bridges, so this class forwards no virtual call to the script; it just joins a script
  // object to the native one.
  class Adaptor final : public Native, public host::HasInstance {};
};

}  // namespace velmora::Game
