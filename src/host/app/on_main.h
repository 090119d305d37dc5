#pragma once

#include <functional>
#include <vector>

namespace velmora::host {

/// Runs `call` on the main thread, in the arrivals of the next frame. From any thread.
void OnMain(std::function<void()> call);

// For the App alone: takes what has arrived; waits until something has, at most so long.
std::vector<std::function<void()>> TakeArrivals();
bool WaitForArrivals(int milliseconds);

}  // namespace velmora::host
