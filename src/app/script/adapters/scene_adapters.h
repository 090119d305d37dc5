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
      mCreateEntity.Try(*instance, [this] { Native::CreateEntity(); });
    }
    void OnDispose() override {
      mOnDispose.Call(*instance, [this] { Native::OnDispose(); });
    }

   private:
    host::Bridge mCreateEntity{"CreateEntity"}, mOnDispose{"OnDispose"};
  };
};

/// Full-screen effects that the scripts write.
struct IPostEffectAdapter {
  using Native = Engine::IPostEffect;

  class Adaptor final : public Tracked, public Native, public host::HasInstance {
   public:
    bool Enabled() const override { return mgetEnabled.Demand<bool>(*instance); }
    void Enabled(bool value) override { msetEnabled.Demand<Value>(*instance, value); }
    Ref<host::Material> EffectMaterial() const override {
      return mEffectMaterial.Demand<Ref<host::Material>>(*instance);
    }
    void Initialize(const Ref<LightFaceEffect>& lfe) override { mInitialize.Demand<Value>(*instance, lfe); }
    void UpdateMaterialParameter() override { mUpdateMaterialParameter.Demand<Value>(*instance); }
    /// The first time switches it on.
    void Update(const Ref<LightFaceEffect>& lfe) override {
      if (!std::exchange(started, true)) Enabled(true);
      mUpdate.Demand<Value>(*instance, lfe);
    }
    void Dispose() override {}

   private:
    mutable host::Bridge mgetEnabled{"Enabled"}, mEffectMaterial{"EffectMaterial"};
    host::Bridge msetEnabled{"Enabled"}, mInitialize{"Initialize"}, mUpdate{"Update"};
    host::Bridge mUpdateMaterialParameter{"UpdateMaterialParameter"};
    bool started = false;
  };
};

}  // namespace velmora::Game
