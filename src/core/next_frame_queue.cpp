#include "core/next_frame_queue.h"

#include <utility>

#include "core/hub.h"
#include "host/app/app.h"

namespace velmora {

using Game::Events::Common::NextFrameExecute;

NextFrameQueue::NextFrameQueue() : mark_(Bind<&NextFrameQueue::BehindIsForLater>(this)) {
  host::App::Current().FrameBegins += Bind<&NextFrameQueue::NoteWhatWaits>(this);
}

void NextFrameQueue::NoteWhatWaits() {
  due_ = NextFrameExecute.Act();
  if (due_) NextFrameExecute += mark_;
}

void NextFrameQueue::Run() {
  const Delegate<void()> queued = NextFrameExecute.Act();
  const Delegate<void()> due = std::exchange(due_, {}).AlsoIn(queued), later = queued.Behind(mark_);
  NextFrameExecute.Dispose();
  if (later) NextFrameExecute += later;
  due();
}

}  // namespace velmora
