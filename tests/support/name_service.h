#pragma once

#include <atomic>

namespace velmora {

/// What the system's name service answers to the tests: "game.test" is this machine, unless it is lost or silent.
/// `notify_all` when it speaks again.
enum class NameService { Knows, Forgets, KeepsSilent };
extern std::atomic<NameService> nameService;

}  // namespace velmora
