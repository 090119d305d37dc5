#include "scene/entity/model_record.h"

#include <algorithm>

#include "host/draw/renderers.h"
#include "host/physics/physics.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

void ModelRecord::NoteRenderers(EngineComponentsCache& model) {
  ordered = &model;
  for (const Ref<host::Renderer>& part : model.renderers) {
    if (part) renderers.try_emplace(part->Id(), Look{part, part->Shared(), part->CastsShadows(), part->Order()});
  }
}

void ModelRecord::NoteLayers(const Ref<host::Node>& model) {
  if (!layers.empty()) return;
  for (const Ref<host::Node>& node : GameObjectUtil::GetAllGameObjects(model)) layers.emplace_back(node, node->Layer());
}

void ModelRecord::NoteColliders(const host::Node& model) {
  if (!colliders.empty()) return;
  for (const Ref<host::Collider>& part : model.GetAllBelow<host::Collider>()) {
    colliders.emplace_back(part, part->Enabled());
  }
}

void ModelRecord::NotePart(const Ref<host::Node>& part) {
  const bool isKnown =
      std::any_of(parts.begin(), parts.end(), [&part](const Part& known) { return known.node == part; });
  if (!isKnown) parts.push_back({part, part->Active(), part->Scale()});
}

bool ModelRecord::PutBack() {
  const ModelRecord noted = std::exchange(*this, {});
  for (const auto& [id, look] : noted.renderers) {
    if (!look.renderer) continue;
    look.renderer->Shared(look.materials);
    look.renderer->CastsShadows(look.castsShadows);
    look.renderer->Order(look.order);
  }
  if (noted.ordered) noted.ordered->bIsSeting = false;
  for (const auto& [node, layer] : noted.layers) {
    if (node) node->Layer(layer);
  }
  for (const auto& [collider, isOn] : noted.colliders) {
    if (collider) collider->Enabled(isOn);
  }
  for (const Part& part : noted.parts) {
    if (!part.node) continue;
    part.node->Active(part.isOn);
    part.node->Scale(part.scale);
  }
  return noted.isWhole;
}

}  // namespace velmora
