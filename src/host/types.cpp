#include "host/types.h"

#include "base/describe.h"
#include "host/assets/stored.h"
#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/media/sound.h"
#include "host/media/video.h"
#include "host/motion/animation.h"
#include "host/physics/physics.h"
#include "host/ui/canvas.h"
#include "host/ui/controls.h"
#include "host/ui/font.h"
#include "host/ui/layout.h"
#include "host/ui/mask.h"
#include "host/ui/text.h"

namespace velmora::host {

void DescribeTypes() {
  if (Types::Of(typeid(Component))) return;
  Describe<Component>("Component");
  StoredNode::Describe();
  StoredLevel::Describe();

  Sprite::Describe();
  Shader::Describe();
  Material::Describe();
  Mesh::Describe();
  AudioClip::Describe();
  AnimationClip::Describe();
  Font::Describe();

  Renderer::Describe();
  MeshHolder::Describe();
  MeshRenderer::Describe();
  SkinnedRenderer::Describe();
  SpriteRenderer::Describe();
  TrailRenderer::Describe();
  LineRenderer::Describe();
  ParticleRenderer::Describe();
  ParticleSystem::Describe();
  Light::Describe();
  Camera::Describe();
  FlareLayer::Describe();
  AudioListener::Describe();
  AudioSource::Describe();
  VideoPlayer::Describe();
  Animation::Describe();
  Animator::Describe();
  BoxCollider::Describe();
  SphereCollider::Describe();
  CapsuleCollider::Describe();
  MeshCollider::Describe();
  Body::Describe();
  Joint::Describe();

  UIRect::Describe();
  Canvas::Describe();
  CanvasScaler::Describe();
  CanvasGroup::Describe();
  Raycaster::Describe();
  CanvasElement::Describe();
  Graphic::Describe();
  Image::Describe();
  RawImage::Describe();
  Text::Describe();
  Shadow::Describe();
  Outline::Describe();
  Mask::Describe();

  LayoutElement::Describe();
  Padding::Describe();
  LayoutGroup::Describe();
  GridGroup::Describe();
  LineGroup::Describe();
  RowGroup::Describe();
  ColumnGroup::Describe();
  SizeFitter::Describe();

  Control::Colours::Describe();
  Control::Describe();
  Button::Describe();
  ToggleGroup::Describe();
  Toggle::Describe();
  Slider::Describe();
  InputField::Describe();
  ScrollView::Describe();
}

}  // namespace velmora::host
