#include "host/scene/levels.h"

#include <algorithm>
#include <map>
#include <utility>

#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/drawing.h"
#include "host/draw/picture.h"
#include "host/tree/world.h"

namespace velmora::host {

namespace {

std::map<std::string, std::function<void()>>& OwnLevels() {
  static std::map<std::string, std::function<void()>> levels;
  return levels;
}

}  // namespace

struct LevelLoad::State {
  std::string name;
  LoadMode mode;
  LevelPlan plan;
  uint64_t frame;  // in which it was asked for
  bool mayStart = true, done = false, cancelled = false;
  Ref<Level> level;

  float Prepared() const { return plan.progress ? plan.progress() : 1; }
};

bool LevelLoad::Done() const {
  return state_ && state_->done;
}

float LevelLoad::Progress() const {
  if (!state_) return 0;
  return state_->done ? 1 : 0.9f * state_->Prepared();
}

void LevelLoad::MayStart(bool may) {
  if (state_) state_->mayStart = may;
}

void LevelLoad::Cancel() {
  if (state_) state_->cancelled = true;
}

bool LevelLoad::Cancelled() const {
  return state_ && state_->cancelled;
}

bool LevelLoad::Waiting() const {
  return state_ && !state_->done && !state_->cancelled;
}

Ref<Level> LevelLoad::Made() const {
  return state_ ? state_->level : nullptr;
}

Level::Level(std::string name, bool live) : live_(live) {
  Name(std::move(name));
}

Level::~Level() = default;

std::vector<Ref<Node>> Level::Roots() const {
  std::vector<Ref<Node>> living;
  for (const std::unique_ptr<Node>& root : roots_) {
    if (const Ref<Node> node = root.get()) living.push_back(node);
  }
  return living;
}

LevelLoad Levels::Load(const std::string& name, LoadMode mode) {
  std::optional<LevelPlan> plan;
  const auto own = OwnLevels().find(name);
  if (own != OwnLevels().end()) {
    plan = LevelPlan{own->second, nullptr};
  } else if (Others) {
    plan = Others(name);
  }
  LevelLoad load;
  if (plan) {
    load.state_ = std::make_shared<LevelLoad::State>(LevelLoad::State{name, mode, *std::move(plan), Time().Frame()});
    waiting_.push_back(load.state_);
  }
  return load;
}

int Levels::Count() const {
  return static_cast<int>(std::count_if(all_.begin(), all_.end(), [](const auto& level) { return !level->gone_; }));
}

Ref<Level> Levels::At(int index) const {
  for (const std::unique_ptr<Level>& level : all_) {
    if (!level->gone_ && index-- == 0) return level.get();
  }
  return {};
}

Ref<Level> Levels::Named(std::string_view name) const {
  for (const std::unique_ptr<Level>& level : all_) {
    if (!level->gone_ && level->Name() == name) return level.get();
  }
  return {};
}

bool Levels::UnloadNow(std::string_view name) {
  const Ref<Level> level = Named(name);
  if (!level) return false;
  DestroyNow(level);
  return true;
}

void Levels::GoLive() {
  std::erase_if(waiting_, [](const auto& load) { return load->cancelled; });
  const auto waiting = waiting_;
  for (const std::shared_ptr<LevelLoad::State>& load : waiting) {
    if (load->cancelled || !load->mayStart || load->frame >= Time().Frame() || load->Prepared() < 1) continue;
    std::erase(waiting_, load);
    GoLive(*load);
  }
}

void Levels::GoLive(LevelLoad::State& load) {
  Level& level = Make(load.name, false);
  const Ref<Level> before = std::exchange(active_, &level);
  std::vector<Ref<Picture>>& lightMaps = Drawing().lightMaps;
  if (load.mode == LoadMode::Single) {
    Safely(Replaced);
    // What their last hooks make is part of the new level; they may also unload it again.
    while (!level.gone_ && At(0).Get() != &level) DestroyNow(At(0));
    for (const auto& other : waiting_) other->cancelled |= other->mode == LoadMode::Additive;
    load.done = level.gone_;
    if (load.done) return;
    lightMaps.clear();
    TheWorld().dropsUnused = true;
  }
  level.firstLightMap_ = static_cast<int>(lightMaps.size());
  Safely(load.plan.build);
  level.lightMaps_.assign(lightMaps.begin() + level.firstLightMap_, lightMaps.end());
  if (load.mode == LoadMode::Additive) active_ = before;

  level.live_ = true;
  std::vector<Node*> roots;
  for (const std::unique_ptr<Node>& root : level.roots_) roots.push_back(root.get());
  TheWorld().Settle(roots);
  load.done = true;
  load.level = &level;
  Safely(Loaded, &level, load.mode);
}

Level& Levels::Home() {
  if (!active_) active_ = At(0);
  if (!active_) active_ = &Make("", true);
  return *active_;
}

Level& Levels::Make(std::string name, bool live) {
  return *all_.emplace_back(std::make_unique<Level>(std::move(name), live));
}

std::unique_ptr<Level> Levels::Release(Level& level) {
  const auto place = std::find_if(all_.begin(), all_.end(), [&](const auto& own) { return own.get() == &level; });
  std::unique_ptr<Level> released = std::move(*place);
  all_.erase(place);
  std::vector<Ref<Picture>>& all = Drawing().lightMaps;
  size_t map = released->firstLightMap_;
  for (const Ref<Picture>& own : released->lightMaps_) {  // the others stay where their renderers look for them
    if (map < all.size() && all[map] == own) all[map] = nullptr;
    ++map;
  }
  while (!all.empty() && !all.back()) all.pop_back();
  return released;
}

Levels& Scenes() {
  return TheWorld().levels;
}

void AddLevel(std::string name, std::function<void()> build) {
  OwnLevels().insert_or_assign(std::move(name), std::move(build));
}

}  // namespace velmora::host
