#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/clock.h"
#include "base/delegate.h"
#include "engine/assets/i_project_resource.h"
#include "host/math.h"
#include "host/tree/node.h"

namespace velmora {

class TweenGroup;
class UITweener;

namespace host {
class Camera;
class UIRect;
}  // namespace host
namespace Game::UI {
class GameUIComponent;
}

/// A tick of a countdown: the time left, and whether it has finished.
using CountdownAction = Delegate<void(TimeSpan span, bool finished)>;

/// A side or corner of a rectangle.
enum class UISide {
  Bottom = 0,
  BottomLeft = 1,
  BottomRight = 2,
  Left = 3,
  Right = 4,
  Top = 5,
  TopLeft = 6,
  TopRight = 7,
  Center = 8
};

/// Small services that UI code shares. The slots are filled by other parts of the client, so that UI code reaches them
/// without depending on them.
struct UITools {
  static inline Delegate<void(std::string name, AssetCallback callback, LoadPriority priority, Delegate<void()> error)>
      GetAssetAction;
  static inline Delegate<void(std::string name, Ref<host::Object> object)> ReleaseAssetAction;
  static inline Ref<host::Camera> UICamera;
  static inline Delegate<void(CountdownAction callback, float length, float interval)> GetCountDownAction;
  static inline Delegate<bool(CountdownAction callback, bool force)> GetCountDownActionCallBack;
  static inline Delegate<void(Delegate<void()> action, float delay, bool loop, bool canPause)> SetTimeout;
  static inline Delegate<void(Delegate<void()> action)> RemoveTimeaction;
  static inline Delegate<void(Delegate<void()> action)> GetTimeAction;
  static inline Delegate<std::string(std::string key)> GetRawResByKey;

  /// The tweeners on the object itself, by their group numbers. `onProcessTweener` gets each before it is added.
  using ProcessTweener = Delegate<void(int group, Ref<UITweener> tweener)>;
  static std::map<int, TweenGroup> GetTweenGroup(const Ref<host::Node>& go,
                                                 const ProcessTweener& onProcessTweener = {});
  /// Those of a widget's object and all below it.
  static std::map<int, TweenGroup> GetTweenGroup(const Game::UI::GameUIComponent& comp,
                                                 const ProcessTweener& onProcessTweener = {});

  /// A copy of the template at the parent's origin; its scale stays.
  static Ref<host::Node> AddChild(Ref<host::Node> parent, const Ref<host::Node>& templ);
  /// "GameButton/OnInit"; "<null>" without an object.
  static std::string GetFuncName(const Value& obj, std::string_view method);
  template <class T>
  static Ref<T> AddMissingComponent(const Ref<host::Node>& go) {
    const Ref<T> present = go->Get<T>();
    return present ? present : go->Add<T>();
  }
  // For an editor that there is none of.
  static void RegisterUndo(const Ref<host::Object>&, std::string_view) {}
  static void SetDirty(const Ref<host::Object>&) {}

  /// From that side of the box to its centre.
  static Vec2 GetBoundsOffset(const Box& bounds, UISide side);
  /// Puts a panel beside a control: its `srcSide` touches the control's `tarSide` where `srcDetla` is 1, 1; other
  /// factors move it in or out. Each canvas is the one that the rectangle stands on.
  static void AnchorTo(const Ref<host::UIRect>& srcCanvasTrans, const Ref<host::UIRect>& srcUITrans, UISide srcSide,
                       const Ref<host::UIRect>& tarCanvasTrans, const Ref<host::UIRect>& tarUITrans, UISide tarSide,
                       Vec2 srcDetla);
  /// The same, kept between the left and the right edge of the canvas and clear of the notch, whichever side it is on.
  static void AnchorTo_Pro(const Ref<host::UIRect>& srcCanvasTrans, const Ref<host::UIRect>& srcUITrans, UISide srcSide,
                           const Ref<host::UIRect>& tarCanvasTrans, const Ref<host::UIRect>& tarUITrans, UISide tarSide,
                           Vec2 srcDetla);
  /// Pushes a panel into an area, whose fields are its left, lower, right and upper limits. True when it moved.
  static bool SetUIArea(const Ref<host::UIRect>& target, const Rect& area, const Ref<host::UIRect>& canvas);
  /// Puts a tip beside a control and holds it inside an area. One that would stand far away comes to 0, 0. `once` has
  /// no effect.
  static void EquipTipsAnchorTo(const Ref<host::UIRect>& srcCanvasTrans, const Ref<host::UIRect>& srcUITrans,
                                UISide srcSide, const Ref<host::UIRect>& tarCanvasTrans,
                                const Ref<host::UIRect>& tarUITrans, UISide tarSide, Vec2 srcDetla, const Rect& area,
                                bool once = false);
};

}  // namespace velmora
