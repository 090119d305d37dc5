#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "action/acts/act_component.h"
#include "action/acts/act_text.h"
#include "action/acts/i_entity_act.h"
#include "scene/entity/entity_component.h"

namespace velmora::Engine::Implement {

/// One play of an act on an entity: a timeline of components. Its clock runs with real time, the act's speed and the
/// game's time scale, from the frame after the entity has loaded. What was read from the text goes back to a pool at
/// the end, for the next play; this object does not.
class EntityAct : public EntityComponent, public IEntityAct, public std::enable_shared_from_this<EntityAct> {
 public:
  /// For a play of `name`: with its text when there is one in the pool, else without anything.
  static std::shared_ptr<EntityAct> GetActInstance(const std::string& name);
  /// The scene is being left.
  static void ClearPool();

  // How it is played.
  std::string ActName;                                                            // the asset that holds its text
  Engine::ActType TypeFilters = ActType::AnimationQueue | ActType::ActorVisible;  // what is left out
  float ActSpeed = 1;
  bool ImmediatelyRun = false;     // what stands at time 0 fires inside `play`
  bool IsNotCheckPreLoad = false;  // also what fires soon loads its assets beforehand
  float FadeToLenth = -10;         // of its animations, in seconds; below 0: as each has it
  bool BackToStand = true;         // after its animations

  // Each fetches the text first. When there is none, nothing follows.

  void LoadAndPlay();
  /// Loads all that a play needs, and puts the text into the pool.
  void LoadWithNotPlay(Delegate<void(const std::string& name)> callback);
  /// For tools that list its assets.
  void LoadForGetRes();

  /// Takes what the text says in place of what it has. The log tells what is wrong with it.
  void Clone(const std::string& text);

  /// Whether it came from the pool, with the text of this name.
  bool HasTextOf(const std::string& name) const { return ActName == name; }
  /// From its beginning.
  void play();
  void Stop() override;
  void Pause();
  void Restart();
  float LocalTime() const { return localTime_; }

  void PreLoadMyBundle();
  // Names of assets and of bundles.
  void GetResAsset(std::set<std::string>& set);
  void GetRes(std::set<std::string>& set);

  void AddTarget(const Ref<IEntity>& entity) override;
  void ClearTarget() { targets_.clear(); }
  /// Those that are still there.
  std::vector<Ref<velmora::Entity>> TargetList() const;

  Vec3 TargetPos() const override { return given_.TargetPos.value_or(text_.TargetPos); }
  void TargetPos(Vec3 value) override { given_.TargetPos = value; }
  float DistanceTowardsCamera() const override {
    return given_.DistanceTowardsCamera.value_or(text_.DistanceTowardsCamera);
  }
  void DistanceTowardsCamera(float value) override { given_.DistanceTowardsCamera = value; }
  float LiftTime() const override { return given_.LiftTime.value_or(text_.LiftTime); }
  void LiftTime(float value) override { given_.LiftTime = value; }
  bool ForceLowQuality() const override { return given_.ForceLowQuality; }
  void ForceLowQuality(bool value) override { given_.ForceLowQuality = value; }
  float AudioVolumeMultiplier() const override {
    return given_.AudioVolumeMultiplier.value_or(text_.AudioVolumeMultiplier);
  }
  void AudioVolumeMultiplier(float value) override { given_.AudioVolumeMultiplier = value; }
  bool UseStraightY() const override { return given_.UseStraightY.value_or(text_.UseStraightY); }
  void UseStraightY(bool value) override { given_.UseStraightY = value; }
  float StraightY() const override { return given_.StraightY.value_or(text_.StraightY); }
  void StraightY(float value) override { given_.StraightY = value; }

  void Update() override;
  void Start() override;
  void OnDestroy() override;

  // Its components, for tools.
  const std::vector<std::shared_ptr<ActComponent>>& ListComponent() const { return text_.ListComponent; }
  void AddComponent(std::shared_ptr<ActComponent> component);
  int GetComponentCount() const { return static_cast<int>(text_.ListComponent.size()); }
  ActComponent& GetComponent(int index) const { return *text_.ListComponent.at(static_cast<size_t>(index)); }
  void DelComponent(int index);
  template <class T>
  std::vector<T*> GetComponent() const {
    std::vector<T*> matches;
    for (const auto& component : text_.ListComponent) {
      if (T* match = dynamic_cast<T*>(component.get())) matches.push_back(match);
    }
    return matches;
  }
  template <class T>
  void EnableAct(bool enable) const {
    for (T* component : GetComponent<T>()) component->Enable(enable);
  }

 private:
  static constexpr float preloadTime_ = 0.2f;  // seconds: what fires later loads its assets beforehand
  static constexpr int allEnds_ = 3;           // so often its components hear that a play is over

  /// Asks for the text, and lives until it comes. Without one `then` is not called.
  void Fetch(Delegate<void(const std::string& text)> then);
  void Take(ActText text);
  /// Tells its components that the play is over, until they have heard it so often.
  void EndComponents(int times);
  void PreLoad();
  bool IsEntityLoaded() const;

  ActText text_;
  /// What the caller has set. It holds for this play; what is not about how it is played, for later ones, too.
  struct {
    std::optional<Vec3> TargetPos;
    std::optional<float> DistanceTowardsCamera, LiftTime, AudioVolumeMultiplier, StraightY;
    std::optional<bool> UseStraightY;
    bool ForceLowQuality = false;
  } given_;
  std::vector<Ref<velmora::Entity>> targets_;
  int ends_ = allEnds_;  // how often its components have heard that the play is over
  float localTime_ = 0;
  bool waitsOneFrame_ = false;  // its entity has just been loaded, or is still missing
  bool paused_ = false;
};

}  // namespace velmora::Engine::Implement
