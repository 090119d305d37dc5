#pragma once

#include <vector>

#include "host/tree/node.h"

namespace velmora {

/// Leaves parts of an effect out at lower quality: level 2 shows all, 1 hides the "min" group, 0 both groups; any other
/// level changes nothing.
class NcEffectQualityControl : public host::Component {
 public:
  /// Sets the level of all effects.
  static void ChangeQuality(int quality);
  /// Applies the present rule to all effects.
  static void UpdateAll();
  void UpdateQuality();
  static void HandleOneEffect(const Ref<host::Node>& obj, bool visiable);

  static inline int defaultQuality = 2;
  static inline bool isControlAll = true;  // all follow the default, but for those with their own
  static inline std::vector<Ref<NcEffectQualityControl>> effectList;  // those that are on

  int quality = 2;
  bool useSelfQuality = false;
  Ref<host::Node> minEffect, maxEffect;
  std::vector<Ref<host::Node>> minEffectAry, maxEffectAry;

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();
};

}  // namespace velmora
