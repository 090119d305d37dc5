#pragma once

#include <string>

#include "render/layer_def.h"
#include "scene/entity/i_entity.h"
#include "ui/widgets/game_ui_component.h"

namespace velmora {

class UIEffectScale;

namespace Game::UI {

/// Shows an effect of the scene in a frame. Size, order, place and the rest belong to the widget: each effect takes
/// them over when it has loaded. It goes when the scene is left, and comes back with the next show.
class GameUIEffect : public GameUIComponent {
 public:
  /// Plays the effect when the widget is visible; one that is there already just goes on.
  const std::string& PrefabName() const { return prefabName_; }
  void PrefabName(std::string value);
  /// Shows the widget too, and begins the effect anew if it was hidden or hasn't loaded.
  void PrefabNameSpecialSound(const std::string& value);

  /// Nothing is seen before this is called.
  void SetScale(float scale = 0.5f);
  /// The sorting order of all its renderers.
  void SetOrder(int order);
  /// Then that is added to the order that each has.
  bool AddSortingOrder() const { return addSortingOrder_; }
  void AddSortingOrder(bool value);
  void SetRotation(float raw, float pitch, float roll);
  Vec3 Position() const { return position_; }
  void Position(Vec3 value);
  /// Masks of the frame cut it.
  bool Maskable() const { return maskable_; }
  void Maskable(bool value);
  int Layer = LayerDef::UI;

  /// Of the effect alone; false without one.
  bool EffectVisible() const { return actor_ && actor_->Visible(); }
  void EffectVisible(bool value);
  /// Stays when the scene is left.
  bool DontDestroyOnLoad() const { return dontDestroyOnLoad_; }
  void DontDestroyOnLoad(bool value) { dontDestroyOnLoad_ = value; }

  bool PlaySound = true;       // at all
  bool showPlaySound = true;   // showing the widget plays the sound, and the effect if it isn't there
  bool loadPlaySound = false;  // the sound also comes when the effect has loaded

  /// Called after each load.
  const Delegate<void()>& OnLoadAction() const { return onLoadAction_; }
  void OnLoadAction(Delegate<void()> value) { onLoadAction_ = std::move(value); }
  const Ref<IEntity>& Actor() const { return actor_; }

  /// Fits the effect in anew with the next frame, and plays its sound.
  void Refresh();
  /// The same, now.
  void ForceRefersh();
  /// Removes the effect, unless it is to stay when the scene is left.
  void DisposeActor();

  void Dispose() override { RemoveEffect(); }
  using GameUIComponent::Dispose;
  void OnShow(const Value& param) override;

 private:
  /// The effect of that name is there, or on its way.
  bool IsShown(const std::string& name) const;
  void playEffect();
  void OnLoadRes();
  void RemoveEffect();
  void addSound();
  void Turn() const;

  Ref<IEntity> actor_;
  Ref<UIEffectScale> effectScale_;  // on its object
  std::string prefabName_;
  float scale_ = 0;
  int order_ = -1;
  bool maskable_ = false, dontDestroyOnLoad_ = false, addSortingOrder_ = false;
  Vec3 position_;
  float yaw_ = 0, pitch_ = 0, roll_ = 0;
  Delegate<void()> onLoadAction_;
};

}  // namespace Game::UI
}  // namespace velmora
