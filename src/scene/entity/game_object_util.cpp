#include "scene/entity/game_object_util.h"

#include <algorithm>
#include <array>

#include "host/draw/renderers.h"
#include "render/layer_def.h"

namespace velmora {

Ref<host::Node> GameObjectUtil::GetGameObjectByName(const Ref<host::Node>& obj, std::string_view name) {
  if (!obj || obj->Name() == name) return obj;
  for (size_t i = 0; i < obj->ChildCount(); ++i) {
    if (Ref<host::Node> found = GetGameObjectByName(obj->Child(i), name)) return found;
  }
  return {};
}

Ref<host::Node> GameObjectUtil::GetBindPoint(const Ref<host::Node>& obj, std::string_view name) {
  return name == "self" ? obj : GetGameObjectByName(obj, name);
}

std::vector<Ref<host::Node>> GameObjectUtil::GetAllGameObjects(const Ref<host::Node>& obj, bool inactiveToo) {
  std::vector<Ref<host::Node>> all;
  if (!obj || (!inactiveToo && !obj->ActiveInTree())) return all;
  all.push_back(obj);
  for (const Ref<host::Node>& child : obj->Children()) {
    const std::vector<Ref<host::Node>> below = GetAllGameObjects(child, inactiveToo);
    all.insert(all.end(), below.begin(), below.end());
  }
  return all;
}

void GameObjectUtil::SetLayer(const Ref<host::Node>& obj, int layer, bool enforceSet) {
  if (!obj) return;
  const int spared =
      1 << LayerDef::LIGHT_FACE | 1 << LayerDef::Effect | 1 << LayerDef::Shadow_Light_Face | 1 << LayerDef::FakeShadow;
  if (enforceSet || !obj->IsOn(spared)) obj->Layer(layer);
  for (size_t i = 0; i < obj->ChildCount(); ++i) SetLayer(obj->Child(i), layer, enforceSet);
}

Box GameObjectUtil::GetGameObjectBounds(const Ref<host::Node>& obj) {
  Box bounds;
  if (!obj) return bounds;
  for (const Ref<host::Renderer>& renderer : obj->GetAllBelow<host::Renderer>()) {
    if (!renderer.As<host::MeshRenderer>() && !renderer.As<host::SkinnedRenderer>()) continue;
    const bool flat = Near(bounds.size.x, 0) || Near(bounds.size.y, 0) || Near(bounds.size.z, 0);
    flat ? void(bounds = renderer->Bounds()) : bounds.Grow(renderer->Bounds());
  }
  bounds.centre -= obj->Position();
  return bounds;
}

}  // namespace velmora
