#pragma once

#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "config/conf.h"
#include "host/tree/node.h"
#include "scene/area/trigger_area.h"

namespace velmora::Game {

/// Whose coming and going an area watches. `Custom`: an object that the scripts name.
struct TriggerTypeConst {
  static constexpr int Hero = 0, MainCam = 1, Custom = 2;
};
/// What it does then. `Custom`: what the scripts say.
struct TriggerSubTypeConst {
  static constexpr int Custom = 0, NewPlayerMirror = 1, ModifyMoveFlag = 2, CreateMonsterForTranscript = 3,
                       PlayAnimation = 4, TriggerScenario = 5, TriggerScenarioEvent = 6, TriggerScenarioGuideUI = 7;
};
struct TriggerAreaShapeConst {
  static constexpr int Circle = 0, Rectangle = 1, Fanshaped = 2, Polygon = 3;
};

class TriggerParam;
using TriggerAction = Delegate<void(std::shared_ptr<TriggerParam>)>;

/// What an area's actions are called with; the scripts also bring target and actions in it.
class TriggerParam : public Tracked {
 public:
  /// Under any key but none; it takes the place of what stood there.
  void addParam(const Value& key, Value param);
  /// None when there is no such entry.
  Value getParam(const Value& key) const;

  Ref<host::Node> Target;
  // See `TriggerAreaDef`.
  TriggerAction InitEnterAction, EnterAction, InitLeaveAction, LeaveAction;

 private:
  std::vector<std::pair<Value, Value>> parameters_;
};

/// A shape on the ground that tells when its target comes and goes: hero, camera, or an object that the scripts name.
class TriggerAreaDef : public Tracked {
 public:
  static constexpr const char* AREA_DEF_KEY = "AreaDef";
  static constexpr const char* PARAM_KEY = "Param";

  explicit TriggerAreaDef(std::shared_ptr<Config::ConfTriggerArea> conf);

  const Config::ConfTriggerArea& ConfArea() const { return *confArea_; }
  int SN() const { return confArea_->sn; }
  int TriggerType() const { return confArea_->triggerType; }
  int TriggerSubType() const { return confArea_->triggerSubType; }
  int ShapeType() const { return confArea_->shapeType; }
  // A circle and a fan have a radius, the fan also the degrees of its opening; a rectangle has width and height.
  float radius() const { return confArea_->width; }
  float width() const { return confArea_->width; }
  float height() const { return confArea_->height; }
  float angle() const { return confArea_->height; }
  /// Where its target is now.
  Vec3 TargetPos() const;
  const std::shared_ptr<TriggerParam>& Param() const { return param_; }
  /// Also enters this area and its text in `value`.
  void Param(std::shared_ptr<TriggerParam> value);

  /// Once per frame: looks where the target is, and calls the action that fits.
  void Update();
  // What it then does; called by hand, as if the target had come or gone.
  void OnInitEnter() { Enter(InitEnterAction); }
  void OnInitLeave() { Leave(InitLeaveAction); }
  void OnEnter() { Enter(EnterAction); }
  void OnLeave() { Leave(LeaveAction); }
  bool InArea(Vec3 point);
  /// A corner counts as inside.
  static bool isPointInPolygon(float p_x, float p_y, std::span<const Vec2> points) {
    return TriggerArea::InPolygon({p_x, p_y}, points);
  }

  /// How many enter actions there have been. An area that has had all of its own switches itself off; to arm it anew,
  /// set the count back and enable it.
  int triggerCnt() const { return triggerCount_; }
  void triggerCnt(int count);
  bool Enable = false;  // it looks
  Ref<host::Node> Target;
  // The first look calls one of the two "Init" actions, whichever holds; the others tell changes.
  TriggerAction InitEnterAction, EnterAction, InitLeaveAction, LeaveAction;

 private:
  bool IsUsedUp() const { return confArea_->triggerCnt != -1 && triggerCount_ >= confArea_->triggerCnt; }
  // Copies: an action may give the area other ones.
  void Enter(TriggerAction action);
  void Leave(TriggerAction action);

  std::shared_ptr<Config::ConfTriggerArea> confArea_;
  std::shared_ptr<TriggerParam> param_;
  std::vector<Vec2> polygonPoints_;
  Mat4 toArea_;               // from the world to the area's own space
  bool isWrongArea_ = false;  // its polygon is none: it never looks
  bool hasLooked_ = false;
  bool wasInside_ = false;  // the target, at the last look
  int triggerCount_ = 0;
};

}  // namespace velmora::Game
