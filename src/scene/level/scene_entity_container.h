#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/tracked.h"
#include "scene/level/scene_component.h"
#include "scene/movement/neighbours.h"

namespace velmora {

class Entity;

/// Owns everything in the scene and updates it in the order of its coming. What is added or removed during an update
/// pass comes or goes after the pass.
class SceneEntityContainer : public SceneComponent {
 public:
  void AddEntity(std::shared_ptr<Entity> obj);
  /// Destroys it, also when it never was in the scene. None is fine.
  void DelEntity(const Ref<Entity>& obj);
  void DelEntity(const std::string& id);
  void DelEntity(int idx);
  /// Lets go of all without destroying them.
  void Clear();

  // None when there is no such one; those who wait for the end of the pass are not there yet.
  Entity* GetEntityByID(const std::string& id) const;
  Entity* GetEntityByIndex(int index) const {
    return index >= 0 && index < GetEntityCount() ? entities_[static_cast<size_t>(index)].get() : nullptr;
  }
  int GetEntityCount() const { return static_cast<int>(entities_.size()); }

  /// The indices of those who may touch somebody of that radius, in their order; some others may be among them. Valid
  /// until the next call. During a pass they are looked for where it has found them.
  const std::vector<int>& Near(Vec3 place, float radius);

  /// Stops all that are there, and all that come until `Restart`.
  void Pause();
  void Restart();

  void Update() override;
  void OnLeave() override;
  void OnDestroy() override;

 private:
  void Remove(size_t index);

  std::vector<std::shared_ptr<Entity>> entities_;
  std::vector<std::shared_ptr<Entity>> adding_;
  std::vector<Ref<Entity>> removing_;
  std::vector<std::shared_ptr<Entity>> removed_;  // until the next pass: they may still be at work
  bool isPaused_ = false;
  bool isUpdating_ = false;
  Neighbours neighbours_;
  bool areNeighboursNoted_ = false;  // in this pass
};

}  // namespace velmora
