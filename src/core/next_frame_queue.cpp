#include "core/next_frame_queue.h"

#include "core/hub.h"
#include "host/app/app.h"

namespace velmora {

using Game::Events::Common::NextFrameExecute;

NextFrameQueue::NextFrameQueue() : mark_(Bind<&NextFrameQueue::BehindIsForLater>(this)) {
  host::App::Current().FrameBegins += Bind<&NextFrameQueue::NoteWhatWaits>(this);
}

void NextFrameQueue::NoteWhatWaits() {
  if (!NextFrameExecute.IsNull()) NextFrameExecute += mark_;
}

void NextFrameQueue::Run() {
  const auto [due, later] = NextFrameExecute.Act().SplitAt(mark_);
  NextFrameExecute.Dispose();
  if (later) NextFrameExecute += later;
  due();
}

}  // namespace velmora
