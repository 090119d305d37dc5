#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "host/tree/object.h"

namespace velmora::host {

class Node;
class Picture;

enum class LoadMode { Single = 0, Additive = 1 };

/// A loaded scene: holds its root nodes.
class Level final : public Object {
 public:
  /// For the host: on the nodes of a level that is not `live` nothing runs.
  Level(std::string name, bool live);
  ~Level() override;

  /// Those that live, in their order.
  std::vector<Ref<Node>> Roots() const;
  /// Where its own light maps begin among those of all levels. They keep this place for as long as it stays.
  int FirstLightMap() const { return firstLightMap_; }

 private:
  friend class Levels;
  friend class Node;
  friend class World;

  std::vector<std::unique_ptr<Node>> roots_;
  std::vector<Ref<Picture>> lightMaps_;
  int firstLightMap_ = 0;
  bool live_;
};

/// A level on its way; copies are the same one. A routine can await it.
class LevelLoad {
 public:
  /// False: nobody has a level of that name.
  explicit operator bool() const { return state_ != nullptr; }
  /// From the moment it is live.
  bool Done() const;
  /// Stops at 0.9 until the level may go live.
  float Progress() const;
  /// Whether it goes live as soon as it is ready; true from the beginning.
  void MayStart(bool may);
  /// It won't go live any more; one that is live stays.
  void Cancel();
  bool Cancelled() const;
  /// Neither live nor cancelled.
  bool Waiting() const;
  /// None until it is live.
  Ref<Level> Made() const;

 private:
  friend class Levels;
  struct State;
  std::shared_ptr<State> state_;
};

/// How a level comes into being.
struct LevelPlan {
  std::function<void()> build;      // makes the nodes and adds the light maps, on the main thread, when it goes live
  std::function<float()> progress;  // of the work that goes on before, 1: ready; none: ready at once
};

/// One level is active; others may lie on top of it.
///
/// The next one is prepared beside it, for as long as that takes and its loader likes (`LevelLoad::MayStart`). Then it
/// takes over between two frames: whatever belonged to the levels before has run its last hook, `Removed` included,
/// before the first node of the new one is made. So what starts in a level never finds anything of the last one, and
/// what several components share (keywords, global values, light maps) is set by the new ones last.
class Levels {
 public:
  /// Looks among the program's own levels, then at `Others`. It goes live in the levels phase of a later frame. A
  /// single load removes all other levels first, with the additive loads that wait, and with the end of the frame the
  /// assets that nobody uses any more. An additive one changes neither them nor which one is active.
  LevelLoad Load(const std::string& name, LoadMode mode);
  /// A single load removes the other levels now. Whoever has kept something of theirs ends its work, so that it doesn't
  /// get in the way of the new ones.
  Delegate<void()> Replaced;
  /// After `SwitchedOn` and before `Start` of the new components.
  Delegate<void(Ref<Level> level, LoadMode mode)> Loaded;

  /// Where new nodes go. There is always one.
  Ref<Level> Active() { return &Home(); }
  /// By age, 0 the oldest; kept nodes are in none.
  int Count() const;
  Ref<Level> At(int index) const;
  Ref<Level> Named(std::string_view name) const;

  /// False when there is no such level. With `Destroy` one goes at the end of the frame.
  bool UnloadNow(std::string_view name);

  /// Where else levels are found: the open bundles.
  std::function<std::optional<LevelPlan>(const std::string& name)> Others;

  // For the host.
  void GoLive();
  Level& Home();
  std::unique_ptr<Level> Release(Level& level);

 private:
  void GoLive(LevelLoad::State& load);
  Level& Make(std::string name, bool live);

  std::vector<std::unique_ptr<Level>> all_;
  std::vector<std::shared_ptr<LevelLoad::State>> waiting_;
  Ref<Level> active_;
};
Levels& Scenes();

/// A level of the program's own; `build` makes its nodes each time that it is loaded.
void AddLevel(std::string name, std::function<void()> build);

}  // namespace velmora::host
