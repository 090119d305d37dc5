#include "ui/frames/lazy_asset.h"

#include <algorithm>
#include <map>
#include <utility>

#include "app/common/game_config.h"
#include "host/assets/bundle.h"
#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "host/ui/mask.h"
#include "ui/frames/ui_tools.h"

namespace velmora::Game::UI {

void LazyAsset::Name(const std::string& name) {
  if (name_ == name) return;
  // A copy, or whoever was given the sprite, shows it on. The next level takes what nobody shows any more.
  if (created_ && created_->References() > 1) created_ = {};
  GiveBack();
  name_ = name;
}

void LazyAsset::Load(LoadPriority priority) {
  if (IsLoading() || name_.empty() || !UITools::GetAssetAction) return;
  loading_ = name_;
  const AssetCallback answer = [self = Ref<LazyAsset>(this), priority](const std::string& name,
                                                                       const Ref<host::Object>& asset) {
    if (self) {
      self->Answer(name, asset, priority);
    } else {
      UITools::ReleaseAssetAction(name, asset);
    }
  };
  const Delegate<void()> unknown([answer, name = name_] { answer(name, nullptr); });
  UITools::GetAssetAction(name_, answer, priority, unknown);
}

void LazyAsset::Answer(const std::string& name, const Ref<host::Object>& asset, LoadPriority priority) {
  if (name == loading_) loading_.clear();
  if (name != name_) {
    if (asset) UITools::ReleaseAssetAction(name, asset);
    return Load(priority);
  }
  GiveBack();
  held_ = asset;
  onArrived_();
}

void LazyAsset::GiveBack() {
  host::Destroy(std::exchange(created_, {}));
  if (const Ref<host::Object> asset = std::exchange(held_, {})) UITools::ReleaseAssetAction(name_, asset);
}

Ref<host::Sprite> LazyAsset::Sprite() {
  const Ref<host::Picture> picture = Get<host::Picture>();
  if (!picture) return Get<host::Sprite>();
  if (!created_) {
    created_ = host::Sprite::Create(picture);
    created_->Name(CreatedSpriteName);
  }
  return created_;
}

Ref<host::Sprite> LazyAsset::EmptySprite() {
  return host::BuiltIn("EmptySprite").As<host::Sprite>();
}

void RefreshMask(const host::Node& node) {
  const Ref<host::Mask> mask = node.Get<host::Mask>();
  if (!mask || !mask->Enabled()) return;
  mask->Enabled(false);
  mask->Enabled(true);
}

namespace {

std::map<uint64_t, Delegate<void()>> checks;  // by component, so by age

void CheckAll() {
  for (const auto& [id, check] : std::map(checks)) check();
}

}  // namespace

void LazyReload::Add(const host::Component& component, Delegate<void()> check) {
  static const bool listens = [] {
    host::Scenes().Loaded += [](const Ref<host::Level>&, host::LoadMode) { CheckAll(); };
    return true;
  }();
  if (listens) checks[component.Id()] = std::move(check);
}

void LazyReload::Remove(const host::Component& component) {
  checks.erase(component.Id());
}

void LazyFade::Begin(host::Component& owner, const Ref<host::Graphic>& graphic, bool arrived) {
  const Ref<GameConfig> settings = GameConfig::Instance;
  if (!graphic || !settings || !settings->IsOpenUIAppear) return;
  graphic->Element().appearance = 0;
  owner.Stop(running_);
  if (arrived) Resume(owner, graphic);
}

void LazyFade::Resume(host::Component& owner, const Ref<host::Graphic>& graphic) {
  if (!graphic || graphic->Element().appearance >= 1 || !owner.Running()) return;
  owner.Stop(running_);
  running_ = owner.Run(FadeIn(graphic));
}

Routine LazyFade::FadeIn(Ref<host::Graphic> graphic) {
  while (graphic && graphic->Element().appearance < 1) {
    co_await NextFrame{};
    const float step = GameConfig::Instance ? GameConfig::Instance->appearSpeed * 0.1f : 1;
    if (graphic) graphic->Element().appearance = std::min(1.f, graphic->Element().appearance + step);
  }
}

}  // namespace velmora::Game::UI
