#pragma once

#include <string>
#include <vector>

#include "base/delegate.h"
#include "host/tree/node.h"

namespace velmora {

class LODBehaviour;

/// A box on the ground with a scene of its own: that is loaded on top of the level while the hero stands inside, hidden
/// when it leaves, and unloaded some time later.
class DynamicLinkedArea : public host::Component {
 public:
  /// What the game scene does for all areas of its level: load a scene and say when it is there, trim the cached scenes
  /// after a load, unload a scene, count a load that has ended.
  static void RigisterActions(Delegate<void(const std::string& scene, Delegate<void()> done)> loadAdditiveScene,
                              Delegate<void()> OnAdditiveLevelLoaded,
                              Delegate<void(const std::string& scene)> unLoadAdditiveScene,
                              Delegate<void()> onDynamicLoaded);

  /// Whom it waits for.
  Ref<host::Node> Hero;
  /// The linked scene, and the root object that it brings in.
  std::string linkedName;
  Vec3 judgePos, judgeSize;  // the box in the world: its centre and half its size; y doesn't count
  float UnLoadTime = 10;     // seconds
  // Where the scene was made.
  Vec3 localPos, localScale;
  Quat localQua;

  /// The hero's place counts. The edges are inside.
  bool IsOutOfArea() const;
  /// Shows the linked scene, which it may have to load first, or hides it.
  void SetVisiable(bool visible);
  /// So many seconds of a hidden scene have passed: after `UnLoadTime` it is unloaded.
  void TimingDown(float seconds);
  /// Brings the scene's layers of detail up to date.
  void InitializeLinkedSceneLODBeh();
  /// The scene is there: a second later the area takes hold of it.
  void LoadSceneFinish();
  void RealSceneFinish();

  void Start() override;
  static void Describe();

 private:
  void Update() override;
  void Hide();

  static inline Delegate<void(const std::string&, Delegate<void()>)> loadAdditiveScene_;
  static inline Delegate<void()> onAdditiveLevelLoaded_, onDynamicLoaded_;
  static inline Delegate<void(const std::string&)> unloadAdditiveScene_;

  bool isVisible_ = false;
  Ref<host::Node> linkedRoot_;
  float minAreaX_ = 0, minAreaZ_ = 0, maxAreaX_ = 0, maxAreaZ_ = 0;
  std::vector<Ref<LODBehaviour>> lodBehaviours_;
  float timeToUnload_ = 0;  // 0: it stays
};

}  // namespace velmora
