#include "render/effect/nc_effect_quality_control.h"

#include "base/describe.h"

namespace velmora {

void NcEffectQualityControl::ChangeQuality(int quality) {
  defaultQuality = quality;
  for (const Ref<NcEffectQualityControl>& effect : effectList) {
    if (effect && !effect->useSelfQuality) effect->quality = quality;
  }
  UpdateAll();
}

void NcEffectQualityControl::UpdateAll() {
  const std::vector<Ref<NcEffectQualityControl>> effects = effectList;  // what they show may hold more of them
  for (auto effect = effects.rbegin(); effect != effects.rend(); ++effect) {
    if (*effect) (*effect)->UpdateQuality();
  }
}

void NcEffectQualityControl::SwitchedOn() {
  effectList.push_back(this);
  UpdateQuality();
}

void NcEffectQualityControl::SwitchedOff() {
  std::erase_if(effectList, [this](const Ref<NcEffectQualityControl>& effect) { return !effect || effect == this; });
}

void NcEffectQualityControl::UpdateQuality() {
  if (isControlAll && !useSelfQuality) quality = defaultQuality;
  if (quality < 0 || quality > 2) return;
  const auto show = [](const Ref<host::Node>& one, const std::vector<Ref<host::Node>>& more, bool visible) {
    HandleOneEffect(one, visible);
    for (const Ref<host::Node>& effect : more) HandleOneEffect(effect, visible);
  };
  show(minEffect, minEffectAry, quality == 2);
  show(maxEffect, maxEffectAry, quality >= 1);
}

void NcEffectQualityControl::HandleOneEffect(const Ref<host::Node>& obj, bool visiable) {
  if (obj) obj->Active(visiable);
}

void NcEffectQualityControl::Describe() {
  velmora::Describe<NcEffectQualityControl>("NcEffectQualityControl")
      .Base<host::Component>()
      .Field("quality", &NcEffectQualityControl::quality)
      .Field("minEffect", &NcEffectQualityControl::minEffect)
      .Field("maxEffect", &NcEffectQualityControl::maxEffect)
      .Field("minEffectAry", &NcEffectQualityControl::minEffectAry)
      .Field("maxEffectAry", &NcEffectQualityControl::maxEffectAry);
}

}  // namespace velmora
