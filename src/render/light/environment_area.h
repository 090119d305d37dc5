#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/tree/node.h"
#include "render/light/delta_data.h"

namespace velmora {

/// A sphere with light, fog and glow of its own, which blend in as the hero comes near. Of several the nearest counts.
class EnvironmentArea : public host::Component {
 public:
  // For all areas at once: whose place counts, or which place. Both tell the lighting, too.
  static void SetTarget(Ref<host::Node> target);
  static void SetTargetPos(Vec3 pos);
  /// `now` stands in for `before`: the hero has got another model.
  static void ChangeTarget(const Ref<host::Node>& before, const Ref<host::Node>& now);
  /// Brings back a closed area; none, and a line in the log, when there is no such object or it has no area.
  static Ref<EnvironmentArea> Open(const std::string& name);
  /// Blends back to the level's own values and stays there.
  void Close();
  /// For the lighting, each frame.
  static void AllUpdate();

  Vec3 TargetPos() const { return target ? target->Position() : targetPos; }
  /// Follows whatever the lighting follows.
  void FindTarget();
  /// Measures anew what the area wants to add.
  void InArea();
  /// 0 at the edge of the core, 1 at the outer one.
  float Ratio();
  /// Arrives there at once, if it is the nearest.
  void Reset();

  // The level's data.
  float radius = 1, radiusCore = 0.5f;  // it begins at the first and is complete from the second on
  float timeLong = 0.1f;                // seconds, for the blending
  Ref<host::Node> target;
  Vec3 targetPos;
  float lightScale = 3, roleLightAdjust = 1;
  float glowIntensity = 0.5f, glowThreshhold = 0.2f;
  Rgba fogColor{1, 1, 1, 1};
  float fogIntensity = 1, fogStart = 5, fogEnd = 100, fogHeight = 50;
  Ref<host::Node> showEff, hideEff;  // shown inside, shown outside

  void Start() override;
  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  static std::vector<Ref<EnvironmentArea>> areas_;
  static inline Ref<EnvironmentArea> chosen_;  // the nearest one in the last frame
  /// What they add now. There is only one: whichever area is the next goes on from what is seen.
  static inline const std::shared_ptr<DeltaData> seen_ = std::make_shared<DeltaData>();

  /// None outside of all.
  static EnvironmentArea* Nearest();
  void UpdateChosen();
  void ShowEffects();

  DeltaData goal_;  // what the area wants to add
  float distance_ = 999;
  float takeover_ = 0;  // seconds until it looks like itself, after another one
  bool isClosing_ = false, isFirstRun_ = true;
  bool showsInside_ = false;
};

}  // namespace velmora
