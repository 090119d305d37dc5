#pragma once

#include "base/delegate.h"

namespace velmora {

/// Runs what waits in `Events::Common::NextFrameExecute`: in each frame what was queued before it began. What a click,
/// an asset or a web answer queues runs a frame later, when the screens have been laid out. For whoever drives the main
/// loop.
class NextFrameQueue : public Tracked {
 public:
  NextFrameQueue();

  /// Once per frame. What an action throws ends the run and reaches the caller; the others of this frame are gone then.
  void Run();

 private:
  void NoteWhatWaits();
  void BehindIsForLater() {}

  /// Stands behind what is due. So actions can be taken out of the slot, or queued again, as long as they wait.
  Delegate<void()> mark_;
};

}  // namespace velmora
