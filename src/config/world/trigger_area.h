#pragma once

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "config/conf.h"
#include "host/tree/node.h"

namespace velmora::Game {

struct TriggerTypeConst {
  static constexpr int Hero = 0, MainCam = 1, Custom = 2;
};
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
  void addParam(const std::string& key, Value param) { paramDic[key] = std::move(param); }
  /// None when there is no such entry.
  Value getParam(const std::string& key) const;

  Ref<host::Node> Target;
  TriggerAction InitEnterAction, EnterAction, InitLeaveAction, LeaveAction;

 private:
  std::unordered_map<std::string, Value> paramDic;
};

/// A shape on the ground that tells when its target comes and goes: hero, camera, or an object that the scripts name.
class TriggerAreaDef : public Tracked {
 public:
  static constexpr const char* AREA_DEF_KEY = "AreaDef";
  static constexpr const char* PARAM_KEY = "Param";

  explicit TriggerAreaDef(std::shared_ptr<Config::ConfTriggerArea> conf);

  const Config::ConfTriggerArea& ConfArea() const { return *confArea; }
  const std::shared_ptr<TriggerParam>& Param() const { return param; }
  /// Also enters this area and its text in `value`.
  void Param(std::shared_ptr<TriggerParam> value);

  void Update();
  bool InArea(Vec3 point);
  /// `point` stands in the space of the shape; `points` are the corners of a polygon.
  static bool InShape(int shape, Vec2 size, std::span<const Vec2> points, Vec3 point);
  /// A corner counts as inside.
  static bool isPointInPolygon(float p_x, float p_y, std::span<const Vec2> points);

  bool Enable = false;  // it tests
  Ref<host::Node> Target;
  TriggerAction InitEnterAction, EnterAction, InitLeaveAction, LeaveAction;

 private:
  Vec3 TargetPos() const;
  // Copies: an action may give the area other ones.
  void Enter(TriggerAction action);
  void Leave(TriggerAction action);

  std::shared_ptr<Config::ConfTriggerArea> confArea;
  std::shared_ptr<TriggerParam> param;
  std::vector<Vec2> polygonPoints;
  Mat4 toArea;
  bool isWrongArea = false, inited = false, inArea = false;
  int _triggerCnt = 0;  // enter actions so far
};

}  // namespace velmora::Game
