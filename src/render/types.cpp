#include "render/types.h"

#include "render/light/environment_area.h"
#include "render/light/light_area.h"
#include "render/light/light_face_effect.h"
#include "render/light/main_light_face.h"
#include "render/light/sun_shine.h"
#include "render/light/transparent_area.h"
#include "render/screen/render_image.h"
#include "render/screen/x_bloom.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/terrain/lightmap_settings.h"
#include "render/terrain/lod_behaviour.h"
#include "render/terrain/terrain_behaviour.h"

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
}

}  // namespace velmora
