#include "scene/level/scene_entity_container.h"

#include <algorithm>

#include "host/app/log.h"
#include "scene/entity/entity.h"

namespace velmora {

void SceneEntityContainer::AddEntity(std::shared_ptr<Entity> obj) {
  if (isUpdating_) return adding_.push_back(std::move(obj));
  if (isPaused_) obj->Pause();
  entities_.push_back(std::move(obj));
}

void SceneEntityContainer::DelEntity(const Ref<Entity>& obj) {
  if (!obj) return;
  const auto isIt = [&](const std::shared_ptr<Entity>& other) { return other.get() == obj.Get(); };
  const auto found = std::find_if(entities_.begin(), entities_.end(), isIt);
  if (found == entities_.end() && std::none_of(adding_.begin(), adding_.end(), isIt)) return obj->Destroy();
  if (isUpdating_) return removing_.push_back(obj);
  Remove(static_cast<size_t>(found - entities_.begin()));
}

void SceneEntityContainer::DelEntity(const std::string& id) {
  DelEntity(GetEntityByID(id));
}

void SceneEntityContainer::DelEntity(int idx) {
  DelEntity(GetEntityByIndex(idx));
}

void SceneEntityContainer::Remove(size_t index) {
  removed_.push_back(entities_[index]);
  entities_.erase(entities_.begin() + static_cast<std::ptrdiff_t>(index));
  std::shared_ptr(removed_.back())->Destroy();
}

void SceneEntityContainer::Clear() {
  std::move(entities_.begin(), entities_.end(), std::back_inserter(removed_));
  entities_.clear();
}

Entity* SceneEntityContainer::GetEntityByID(const std::string& id) const {
  const auto found =
      std::find_if(entities_.begin(), entities_.end(), [&](const auto& listed) { return listed->ID() == id; });
  return found != entities_.end() ? found->get() : nullptr;
}

const std::vector<int>& SceneEntityContainer::Near(Vec3 place, float radius) {
  if (!std::exchange(areNeighboursNoted_, isUpdating_)) neighbours_.Note(entities_);
  return neighbours_.Near(place, radius);
}

void SceneEntityContainer::Update() {
  for (const std::shared_ptr<Entity>& entity : std::exchange(removed_, {})) {
    if (entity.use_count() == 1) entity->Destroy();  // nobody else will
  }
  if (entities_.empty()) return;

  isUpdating_ = true;
  for (size_t i = 0; i < entities_.size(); ++i) {
    Entity& entity = *entities_[i];
    if (!entity.LifeOver()) host::Safely([&] { entity.Update(); });
  }
  isUpdating_ = areNeighboursNoted_ = false;

  std::move(adding_.begin(), adding_.end(), std::back_inserter(entities_));
  adding_.clear();
  for (const Ref<Entity>& entity : std::exchange(removing_, {})) DelEntity(entity);
  // Some end by themselves, or with what they hang on.
  std::erase_if(entities_, [](const auto& entity) { return entity->LifeOver(); });
}

void SceneEntityContainer::Pause() {
  isPaused_ = true;
  for (size_t i = 0; i < entities_.size(); ++i) entities_[i]->Pause();
}

void SceneEntityContainer::Restart() {
  isPaused_ = false;
  for (size_t i = 0; i < entities_.size(); ++i) entities_[i]->Restart();
}

void SceneEntityContainer::OnLeave() {
  for (size_t i = 0; i < entities_.size(); ++i) entities_[i]->OnLeaveScene();
}

void SceneEntityContainer::OnDestroy() {
  for (const std::shared_ptr<Entity>& entity : std::exchange(entities_, {})) entity->Destroy();
}

}  // namespace velmora
