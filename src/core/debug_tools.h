#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/value.h"
#include "host/math.h"
#include "host/tree/node.h"

// What developers put into a scene or call from a debugger. The client itself uses none of it.
namespace velmora {

namespace host {
class Graphic;
}

/// Measures the frame rate, once a second.
class DebugScreen : public host::Component {
 public:
  static inline int64_t mLastFps = 0;
  void DrawFps() {}

 private:
  void Update() override { UpdateTick(); }
  void UpdateTick();

  int64_t frameCount_ = 0;
  int64_t lastFrameTime_ = 0;  // milliseconds
};

/// Counts how often each element of the user interface is built anew, to find those that never rest.
class CanvasRebuildCheck : public host::Component {
 public:
  struct RebuildInfo {
    std::string path;        // below the UI root
    std::string canvasPath;  // the canvas's name
    int count = 0;
  };
  std::vector<RebuildInfo> rebuildDict;
  std::string rootName = "UI Root";

 private:
  // The canvas phase stands behind it, and empties both waiting lists.
  void LateUpdate() override;
  void Note(const host::Graphic& graphic);
};

/// Loads the login panel from the build folder, shows it for two seconds and cleans up: to watch the memory.
class DebugMain : public host::Component {
 public:
  void Start() override { Run(ShowLoginPanel()); }

 private:
  static Routine ShowLoginPanel();
};

/// Writes to the log what the source of a converter for a message record would look like.
struct TestConvertMSG {
  static void Test();
};

struct TestJson {
  int mNum = 0;
  std::string mName;
  ValueList mList;
};

/// For a breakpoint in a component's life.
class TestOnDisable : public host::Component {
 public:
  void Start() override {}
  void SwitchedOff() override {}

 private:
  void Update() override {}
};

/// Switches to press while the client runs: each goes off by itself when it has worked.
class TestSomething : public host::Component {
 public:
  bool bTest = false;   // invokes the hub's test slot
  bool bTest1 = false;  // fills a list, to measure it
  std::string lastSrvList, mStrBuilder;
  int funSN = 0, skillSN = 0;
  Ref<host::Node> trans, rootTrans, elemTrans;
  Vec3 dirPos;

  void testAction(Ref<host::Object> obj);

 private:
  void Update() override;
};

void DescribeDebugTools();

}  // namespace velmora
