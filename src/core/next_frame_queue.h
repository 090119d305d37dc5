#pragma once

#include "base/delegate.h"

namespace velmora {

/// Runs what waits in `Events::Common::NextFrameExecute`: in each frame what was queued before it began. What a click,
/// an asset or a web answer queues runs a frame later, when the screens have been laid out. What is queued anew in
/// every frame runs in every frame. For whoever drives the main loop.
class NextFrameQueue : public Tracked {
 public:
  NextFrameQueue();

  /// Once per frame. What an action throws ends the run and reaches the caller; the others of this frame are gone then.
  void Run();

 private:
  void NoteWhatWaits();
  void BehindIsForLater() {}

  Delegate<void()> due_;   // an action can be taken out of the slot as long as it waits
  Delegate<void()> mark_;  // stands in the slot behind what is due
};

}  // namespace velmora
