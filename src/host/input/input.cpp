#include "host/input/input.h"

#include <algorithm>
#include <utility>

namespace velmora::host {

void InputState::ReleaseAll() {
  std::vector<Touch> all = touches_;
  all.insert(all.end(), fed_.begin(), fed_.end());
  for (const Touch& touch : all) Release(touch.id);
  held_.clear();
}

void InputState::Key(int key, bool down) {
  if (down && held_.insert(key).second) fedDown_.insert(key);
  if (!down && held_.erase(key)) fedUp_.insert(key);
}

void InputState::Advance() {
  down_ = std::exchange(fedDown_, {});
  up_ = std::exchange(fedUp_, {});

  std::erase_if(touches_, [](const Touch& touch) { return touch.phase == Touch::Ended; });
  for (Touch& touch : touches_) touch.phase = Touch::Still;

  // A finger begins and ends in frames of their own: whatever follows waits for the next one.
  std::vector<Touch> waiting;
  for (const Touch& fed : std::exchange(fed_, {})) {
    const auto same = [&fed](const Touch& other) { return other.id == fed.id; };
    const auto touch = std::ranges::find_if(touches_, same);
    if (touch == touches_.end()) {
      if (fed.phase == Touch::Began) touches_.push_back(fed);
    } else if (touch->phase == Touch::Began || touch->phase == Touch::Ended) {
      waiting.push_back(fed);
    } else if (fed.phase == Touch::Ended) {
      touch->phase = Touch::Ended;
    } else {
      touch->position = fed.position;
      touch->phase = Touch::Moved;
    }
  }
  fed_ = std::move(waiting);
}

InputState& Input() {
  static InputState input;
  return input;
}

}  // namespace velmora::host
