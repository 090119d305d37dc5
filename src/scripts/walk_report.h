#pragma once

#include <cstdint>

#include "base/delegate.h"

namespace velmora {

class IActorEntity;

namespace Game::Stage {

/// Tells the server where he walks and where he stops, from now on: at once, but a few times a second at most. What
/// comes sooner is told together. `id`: by which the server knows him. The answer tells once more where he walks or
/// stands: a broken connection may have swallowed it.
Delegate<void()> ReportWalk(const Ref<IActorEntity>& hero, int64_t id);

}  // namespace Game::Stage
}  // namespace velmora
