#pragma once

#include <optional>
#include <string>

#include "engine/assets/i_project_resource.h"
#include "host/draw/sprite.h"
#include "host/ui/graphic.h"

namespace velmora::Game::UI {

/// One asset that a lazy component shows: asked for by name, and given back once. Answers for a name that is no longer
/// wanted, or for a component that is gone, go back at once.
///
/// Why it is no `AssetLoan`: it borrows through the hooks of `UITools`, by which no request can be taken back, and what
/// it gives back stays for the others who show it, image fonts for example, which are objects of the scene.
class LazyAsset : public Tracked {
 public:
  /// `arrived` is called when the asset is there, also when there is nothing of that name.
  explicit LazyAsset(Delegate<void()> arrived) : onArrived_(std::move(arrived)) {}
  LazyAsset(const LazyAsset&) = delete;
  ~LazyAsset() override { GiveBack(); }

  /// Another name gives back what is held; it loads nothing.
  void Name(const std::string& name);
  const std::string& Name() const { return name_; }
  bool IsLoading() const { return !loading_.empty() && loading_ == name_; }
  /// Nothing happens without a name, or while an answer is on its way.
  void Load(LoadPriority priority);
  /// The level has taken all pending requests with it.
  void Forget() { loading_.clear(); }
  void GiveBack();

  template <class T>
  Ref<T> Get() const {
    return held_.As<T>();
  }
  /// A picture becomes a sprite that shows all of it, and goes with it.
  Ref<host::Sprite> Sprite();

  /// The name of such sprites.
  static constexpr const char* CreatedSpriteName = "&Created%";
  /// What is shown until a picture is there.
  static Ref<host::Sprite> EmptySprite();

 private:
  void Answer(const std::string& name, const Ref<host::Object>& asset, LoadPriority priority);

  Delegate<void()> onArrived_;
  std::string name_;
  Ref<host::Object> held_;  // as it came, under `name_`
  Ref<host::Sprite> created_;
  std::string loading_;  // what is on its way
};

/// The area that a mask on the node cuts is computed anew.
void RefreshMask(const host::Node& node);

/// Calls the lazy components after every level load: what they show may have gone with the old level.
struct LazyReload {
  static void Add(const host::Component& component, Delegate<void()> check);
  static void Remove(const host::Component& component);
};

/// How lazily loaded pictures appear, when the player's settings have them do so.
class LazyFade {
 public:
  /// Out of sight; `arrived`: it fades in from there.
  void Begin(host::Component& owner, const Ref<host::Graphic>& graphic, bool arrived);
  /// A fade ends when its object is switched off: this goes on from where it stands.
  void Resume(host::Component& owner, const Ref<host::Graphic>& graphic);

 private:
  static Routine FadeIn(Ref<host::Graphic> graphic);

  RoutineId running_ = 0;
};

}  // namespace velmora::Game::UI
