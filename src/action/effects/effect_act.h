#pragma once

#include <string>
#include <vector>

#include "action/acts/act_component.h"
#include "host/math.h"

namespace velmora {
namespace host {
class Node;
}
class IEntity;
}  // namespace velmora

namespace velmora::Engine::Implement {

/// The base of acts that show effects, which are entities of the scene, until their time or the act is over.
class EffectAct : public ActComponent {
 public:
  // The act's text.
  std::string EffectName;          // an asset
  float MaxTime = 0;               // seconds; 0: until the end of the act
  bool MbNeedUpdateScale = false;  // they grow, with these three
  Vec3 SrcScale{1, 1, 1}, DstScale{1, 1, 1};
  float ScaleDuration = 1;
  bool ForceRenderAnimation = false;  // they are animated out of sight, too

  Engine::ActType ActType() const override { return Engine::ActType::SceneEffect; }
  void Start() override {
    ActComponent::Start();
    time = 0;  // a pause before the trigger starts the clock
  }
  void OnTrigger() override { time = 0; }
  void Update() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  void GetResAsset(std::set<std::string>& names) override;

  /// Of a growing effect, so many seconds after the trigger.
  Vec3 UpdateScaler(float t) const;

  static void Describe();

 protected:
  /// Every frame, as long as they are shown.
  virtual void Follow();
  /// The asset, or its "_low" variant on weak devices and when the play wants it.
  std::string GetEffectNameByQuality();
  /// Where the entity looks, or will when it has turned.
  Quat EntityRotation() const;
  /// Loads it behind all that is more urgent.
  void Show(const Ref<IEntity>& effect);

  std::vector<Ref<velmora::Entity>> mEffect;
  float time = 0;  // since the trigger

 private:
  std::string lowEffectName_;
  bool knowsLowEffect_ = false;
};

}  // namespace velmora::Engine::Implement
