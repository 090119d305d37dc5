/*
 * Keeps an object's id and alive flag in a counted block, made on first demand, that its watches
 * share and can outlive it with.
 */
#include "base/tracked.h"

#include <atomic>

namespace velmora {

Tracked::~Tracked() {
  if (life_) life_->alive = false;
}

uint64_t Tracked::Id() const {
  return LifeBlock()->id;
}

void Tracked::EndLife() noexcept {
  LifeBlock()->alive = false;
}

const Counted<Tracked::Life>& Tracked::LifeBlock() const {
  static std::atomic<uint64_t> last = 0;
  if (!life_) life_ = Counted(new Life{.id = ++last, .alive = true});
  return life_;
}

}  // namespace velmora
