/*
 * Lets script classes serve as entity controllers and as full-screen effects. For a controller,
 * the native body is passed along with the script call. For an effect there is no native body to
 * pass, so its operations demand the script's method, except `Dispose`, which does nothing.
 */
#pragma once

#include "action/camera/i_camera.h"
#include "host/draw/material.h"
#include "host/script/bridge.h"
#include "render/light/light_face_effect.h"
#include "scene/entity/entity_controller.h"

namespace velmora::Game {

/// Controllers of entities that the scripts write.
struct EntityControllerAdapter {
  using Native = Engine::EntityController;

  class Adaptor final : public Native, public host::HasInstance {
   public:
    void CreateEntity() override {
      // Unlike `OnDispose`, this goes through `Try`, which logs what the script throws.
      createEntity_.Try(*instance, [this] { Native::CreateEntity(); });
    }
    void OnDispose() override {
      onDispose_.Call(*instance, [this] { Native::OnDispose(); });
    }

   private:
    host::Bridge createEntity_{"CreateEntity"}, onDispose_{"OnDispose"};
  };
};

/// Full-screen effects that the scripts write.
struct IPostEffectAdapter {
  using Native = Engine::IPostEffect;

  class Adaptor final : public Tracked, public Native, public host::HasInstance {
   public:
    bool Enabled() const override { return getEnabled_.Demand<bool>(*instance); }
    void Enabled(bool value) override { setEnabled_.Demand<Value>(*instance, value); }
    Ref<host::Material> EffectMaterial() const override {
      return effectMaterial_.Demand<Ref<host::Material>>(*instance);
    }
    void Initialize(const Ref<LightFaceEffect>& lfe) override { initialize_.Demand<Value>(*instance, lfe); }
    void UpdateMaterialParameter() override { updateMaterialParameter_.Demand<Value>(*instance); }
    /// The first time switches it on.
    void Update(const Ref<LightFaceEffect>& lfe) override {
      // The flag is set before the switch-on, so an `Enabled(true)` that throws isn't repeated at
      // the next update. On the first call the script gets its setter and then `Update`, from the
      // second on just `Update`.
      if (!std::exchange(started_, true)) Enabled(true);
      update_.Demand<Value>(*instance, lfe);
    }
    void Dispose() override {}

   private:
    // Mutable because the const getters call through them.
    mutable host::Bridge getEnabled_{"Enabled"}, effectMaterial_{"EffectMaterial"};
    // `setEnabled_` has the same script name as the getter's bridge; this one passes a bool, that
    // one nothing.
    host::Bridge setEnabled_{"Enabled"}, initialize_{"Initialize"}, update_{"Update"};
    host::Bridge updateMaterialParameter_{"UpdateMaterialParameter"};
    bool started_ = false;
  };
};

}  // namespace velmora::Game
