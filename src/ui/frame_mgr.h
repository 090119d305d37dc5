#pragma once

#include <memory>
#include <set>
#include <string>

#include "app/base_module.h"
#include "base/ordered.h"
#include "ui/frame.h"

namespace velmora::Game::UI {

/// Opens and closes the frames by the names of their layout assets, and runs the logic of those that are shown. Main
/// thread only.
class FrameMgr : public BaseModule {
 public:
  static const std::shared_ptr<FrameMgr>& Instance();

  /// Hands `param` to the frame's logic, and answers that.
  std::shared_ptr<UILogicBase> ShowFrame(const std::string& name, const Value& param = {}, bool withBack = false,
                                         const Value& openByParam = {});
  void HideFrame(const std::string& name, const Value& returnValue = {}, bool destroy = false, bool clearOpenBy = false,
                 float destroyDelay = 30);
  /// None when no such frame was ever shown.
  std::shared_ptr<Frame> GetFrame(std::string name);
  std::shared_ptr<OrderedSet<std::string>> GetVisibleFrames() { return _visibleFrames; }

  /// Everything of the user interface stands below it.
  static Ref<host::Node> GetRoot() { return root; }
  /// Adopts the root, and takes the first camera below it for the user interface.
  static void ResetUIRootForScreen(Ref<host::Node> uiRoot);
  /// Frames that ask for a collection of resources when they are shown.
  static inline std::set<std::string> UINeedsGC;

  void Start() override;
  void Update() override;
  void Dispose() override;

 private:
  static inline Ref<host::Node> root;
  OrderedMap<std::string, std::shared_ptr<Frame>> frames;
  std::shared_ptr<OrderedSet<std::string>> _visibleFrames = std::make_shared<OrderedSet<std::string>>();
};

}  // namespace velmora::Game::UI
