#include "scene/level/scene_entity_container.h"

#include <algorithm>

#include "host/app/log.h"
#include "scene/entity/entity.h"

namespace velmora {

void SceneEntityContainer::AddEntity(std::shared_ptr<Entity> obj) {
  if (_isUpdating) return _adding.push_back(std::move(obj));
  if (pause) obj->Pause();
  mListEntity.push_back(std::move(obj));
}

void SceneEntityContainer::DelEntity(const Ref<Entity>& obj) {
  if (!obj) return;
  const auto isIt = [&](const std::shared_ptr<Entity>& other) { return other.get() == obj.Get(); };
  const auto found = std::find_if(mListEntity.begin(), mListEntity.end(), isIt);
  if (found == mListEntity.end() && std::none_of(_adding.begin(), _adding.end(), isIt)) return obj->Destroy();
  if (_isUpdating) return _deling.push_back(obj);
  Remove(static_cast<size_t>(found - mListEntity.begin()));
}

void SceneEntityContainer::DelEntity(const std::string& id) {
  DelEntity(GetEntityByID(id));
}

void SceneEntityContainer::DelEntity(int idx) {
  DelEntity(GetEntityByIndex(idx));
}

void SceneEntityContainer::Remove(size_t index) {
  removed.push_back(mListEntity[index]);
  mListEntity.erase(mListEntity.begin() + static_cast<std::ptrdiff_t>(index));
  std::shared_ptr(removed.back())->Destroy();
}

void SceneEntityContainer::Clear() {
  std::move(mListEntity.begin(), mListEntity.end(), std::back_inserter(removed));
  mListEntity.clear();
}

Entity* SceneEntityContainer::GetEntityByID(const std::string& id) const {
  const auto found =
      std::find_if(mListEntity.begin(), mListEntity.end(), [&](const auto& listed) { return listed->ID() == id; });
  return found != mListEntity.end() ? found->get() : nullptr;
}

const std::vector<int>& SceneEntityContainer::Near(Vec3 place, float radius) {
  if (!std::exchange(areNoted, _isUpdating)) neighbours.Note(mListEntity);
  return neighbours.Near(place, radius);
}

void SceneEntityContainer::Update() {
  for (const std::shared_ptr<Entity>& entity : std::exchange(removed, {})) {
    if (entity.use_count() == 1) entity->Destroy();  // nobody else will
  }
  if (mListEntity.empty()) return;

  _isUpdating = true;
  for (size_t i = 0; i < mListEntity.size(); ++i) {
    Entity& entity = *mListEntity[i];
    if (!entity.LifeOver()) host::Safely([&] { entity.Update(); });
  }
  _isUpdating = areNoted = false;

  std::move(_adding.begin(), _adding.end(), std::back_inserter(mListEntity));
  _adding.clear();
  for (const Ref<Entity>& entity : std::exchange(_deling, {})) DelEntity(entity);
  // Some end by themselves, or with what they hang on.
  std::erase_if(mListEntity, [](const auto& entity) { return entity->LifeOver(); });
}

void SceneEntityContainer::Pause() {
  pause = true;
  for (size_t i = 0; i < mListEntity.size(); ++i) mListEntity[i]->Pause();
}

void SceneEntityContainer::Restart() {
  pause = false;
  for (size_t i = 0; i < mListEntity.size(); ++i) mListEntity[i]->Restart();
}

void SceneEntityContainer::OnLeave() {
  for (size_t i = 0; i < mListEntity.size(); ++i) mListEntity[i]->OnLeaveScene();
}

void SceneEntityContainer::OnDestroy() {
  for (const std::shared_ptr<Entity>& entity : std::exchange(mListEntity, {})) entity->Destroy();
}

}  // namespace velmora
