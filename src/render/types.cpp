#include "render/types.h"

#include "render/camera/scene_animal.h"
#include "render/camera/shake_on_train.h"
#include "render/effect/alpha_control.h"
#include "render/effect/effect_black_scene.h"
#include "render/effect/effect_move_this.h"
#include "render/effect/effect_switches.h"
#include "render/effect/effect_turns.h"
#include "render/effect/flash.h"
#include "render/effect/ghost.h"
#include "render/effect/indicator_render.h"
#include "render/effect/link_effect.h"
#include "render/effect/nc_effect_quality_control.h"
#include "render/light/environment_area.h"
#include "render/light/light_area.h"
#include "render/light/light_face_effect.h"
#include "render/light/main_light_face.h"
#include "render/light/sun_shine.h"
#include "render/light/transparent_area.h"
#include "render/screen/render_image.h"
#include "render/screen/screen_effects.h"
#include "render/screen/x_bloom.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/terrain/lightmap_settings.h"
#include "render/terrain/lod_behaviour.h"
#include "render/terrain/terrain_behaviour.h"
#include "render/water/mirrors.h"
#include "render/water/rain.h"
#include "render/water/water.h"

namespace velmora {

void DescribeRender() {
  TerrainBehaviour::Describe();
  LODBehaviour::Describe();
  MeshLightmapSetting::Describe();
  SceneLightmapSetting::Describe();
  DynamicLinkedArea::Describe();

  LightFaceEffect::Describe();
  MainLightFace::Describe();
  LightFaceGroup::Describe();
  EnvironmentArea::Describe();
  LightArea::Describe();
  LightAreaObject::Describe();
  TransparentArea::Describe();
  SunShine::Describe();
  SunShineArea::Describe();

  XBloom::Describe();
  RenderImage::Describe();
  ScreenGlow::Describe();
  Dissolve::Describe();
  LowHp::Describe();
  Soul::Describe();

  NcEffectQualityControl::Describe();
  EffectTransformAnimation::Describe();
  EffectMoveThis::Describe();
  EffectRotateThis::Describe();
  EffectKeepRotate::Describe();
  AdjustHeadRot::Describe();
  FloatingObjAnim::Describe();
  Billboard::Describe();
  BillBoardOnlyY::Describe();
  EffectAutoVisible::Describe();
  ParStartRotation::Describe();
  AnimationSpdSetter::Describe();
  DelayActiveChild::Describe();
  DelayAnim::Describe();
  LoginShuiingqiuFade::Describe();
  EffectBlackScene::Describe();
  Flash::Describe();
  AlphaControl::Describe();
  AlphaControlByTime::Describe();
  Ghost::Describe();
  IndicatorRender::Describe();
  LinkEffect::Describe();
  Shake_on_train::Describe();
  SceneAnimal::Describe();

  PlaneMirrorReflection::Describe();
  SpecialMirror::Describe();
  CommandBufferRefraction::Describe();
  CausticModule::Describe();
  Water::Describe();
  RainManager::Describe();
  RainBox::Describe();
}

}  // namespace velmora
