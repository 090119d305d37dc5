#include "host/app/on_main.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <utility>

namespace velmora::host {

namespace {

std::mutex mutex;
std::condition_variable arrived;
std::vector<std::function<void()>> arrivals;

}  // namespace

void OnMain(std::function<void()> call) {
  {
    std::lock_guard lock(mutex);
    arrivals.push_back(std::move(call));
  }
  arrived.notify_one();
}

std::vector<std::function<void()>> TakeArrivals() {
  std::lock_guard lock(mutex);
  return std::exchange(arrivals, {});
}

bool WaitForArrivals(int milliseconds) {
  std::unique_lock lock(mutex);
  return arrived.wait_for(lock, std::chrono::milliseconds(milliseconds), [] { return !arrivals.empty(); });
}

}  // namespace velmora::host
