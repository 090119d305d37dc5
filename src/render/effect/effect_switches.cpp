#include "render/effect/effect_switches.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/motion/animation.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

void EffectAutoVisible::Start() {
  if (!Self().Get<host::MeshRenderer>()) Self().Add<host::MeshRenderer>();  // only what draws can be seen
  objs.clear();
  Collect(Self());
}

void EffectAutoVisible::Collect(const host::Node& node) {
  for (const Ref<host::Node>& child : node.Children()) {
    if (!child->ActiveInTree()) continue;
    objs.push_back(child);
    Collect(*child);
  }
}

void EffectAutoVisible::Show(bool visible) {
  for (const Ref<host::Node>& object : objs) {
    if (object) object->Active(visible);
  }
}

void EffectAutoVisible::Describe() {
  velmora::Describe<EffectAutoVisible>("EffectAutoVisible").Base<host::Component>();
}

void ParStartRotation::SwitchedOn() {
  if (target && par) par->startRotation = glm::radians(target->Angles());
}

void ParStartRotation::Describe() {
  velmora::Describe<ParStartRotation>("ParStartRotation")
      .Base<host::Component>()
      .Field("target", &ParStartRotation::target)
      .Field("par", &ParStartRotation::par);
}

void AnimationSpdSetter::Set() {
  const Ref<host::Animation> animation = Self().Get<host::Animation>();
  if (!animation) return;
  for (const SpdSetter& setter : Ary) {
    host::Animation::State* state = animation->Named(setter.animationName);
    if (state && setter.speed != 1) state->speed = setter.speed;
  }
}

void AnimationSpdSetter::Describe() {
  velmora::Describe<SpdSetter>("SpdSetter")
      .Field("animationName", &SpdSetter::animationName)
      .Field("speed", &SpdSetter::speed);
  velmora::Describe<AnimationSpdSetter>("AnimationSpdSetter")
      .Base<host::Component>()
      .Field("Ary", &AnimationSpdSetter::Ary);
}

void DelayActiveChild::SwitchedOn() {
  for (const Ref<host::Node>& object : objAry) {
    if (object) object->Active(false);
  }
  After(delayTime, Bind<&DelayActiveChild::ShowAll>(this));
}

void DelayActiveChild::SwitchedOff() {
  Cancel(Bind<&DelayActiveChild::ShowAll>(this));
}

void DelayActiveChild::ShowAll() {
  for (const Ref<host::Node>& object : objAry) {
    if (object) object->Active(true);
  }
  for (const Ref<host::TrailRenderer>& trail : traills) {
    if (trail) trail->Clear();
  }
}

void DelayActiveChild::Describe() {
  velmora::Describe<DelayActiveChild>("DelayActiveChild")
      .Base<host::Component>()
      .Field("delayTime", &DelayActiveChild::delayTime)
      .Field("objAry", &DelayActiveChild::objAry)
      .Field("traills", &DelayActiveChild::traills);
}

void DelayAnim::SwitchedOn() {
  Run(PlayLater());
}

Routine DelayAnim::PlayLater() {
  const float start = host::Time().Real();
  while (host::Time().Real() - start <= delayTime) co_await NextFrame{};
  if (const Ref<host::Animation> animation = Self().Get<host::Animation>()) animation->Play();
}

void DelayAnim::Describe() {
  velmora::Describe<DelayAnim>("DelayAnim").Base<host::Component>().Field("delayTime", &DelayAnim::delayTime);
}

void LoginShuiingqiuFade::Created() {
  if (step_ == 0) Enabled(false);
  const Ref<host::Node> ball = GameObjectUtil::GetGameObjectByName(&Self(), "shuijingqiu02");
  const Ref<host::SkinnedRenderer> renderer = ball ? ball->Get<host::SkinnedRenderer>() : nullptr;
  if (renderer) material_ = renderer->SharedMaterial();
  if (!material_) return;
  material_->Shader(host::Shader::Find("Standard"));
  color_ = material_->Colour("_Color");
  color_.a = 1;
  material_->Set("_Color", color_);
}

void LoginShuiingqiuFade::PlayFade(float interval) {
  constexpr float framesPerSecond = 30;
  const float frames = (interval - 0.8f) * framesPerSecond;
  color_.a = 1;
  step_ = frames == 0 ? 1 : 1 / frames;
  Enabled(true);
}

void LoginShuiingqiuFade::Update() {
  color_.a = std::clamp(color_.a - step_, 0.f, 1.f);
  if (material_) material_->Set("_Color", color_);
  if (color_.a == 0 || step_ < 0) Enabled(false);
}

void LoginShuiingqiuFade::Describe() {
  velmora::Describe<LoginShuiingqiuFade>("LoginShuiingqiuFade").Base<host::Component>();
}

}  // namespace velmora
