/*
 * Starts named threads and runs jobs on pools of them. `Do` queues a job and lets `Grow` add a
 * thread if too few are there; the threads take jobs in `Work` until they are asked to stop. The
 * queue, the threads, the count of running jobs and the limit share one lock, which is not held
 * while a job runs.
 */
#include "host/threads.h"

#include <pthread.h>
#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <string>

#include "host/app/log.h"

namespace velmora::host {

using Job = std::function<void(std::stop_token)>;

std::jthread Thread(const char* name, Job body, int niceness) {
  return std::jthread([name = std::string(name).substr(0, 15), body = std::move(body), niceness](std::stop_token stop) {
    pthread_setname_np(pthread_self(), name.c_str());
    // On this system a thread has a niceness of its own.
    if (niceness != 0) setpriority(PRIO_PROCESS, 0, getpriority(PRIO_PROCESS, 0) + niceness);
    Safely(body, stop);
  });
}

bool Sleep(int milliseconds, const std::stop_token& stop) {
  std::mutex mutex;
  std::unique_lock lock(mutex);
  std::condition_variable_any never;
  // Nobody notifies this and the condition never holds, so only the time or a stop request ends
  // the wait.
  never.wait_for(lock, stop, std::chrono::milliseconds(milliseconds), [] { return false; });
  return !stop.stop_requested();
}

Workers::Workers(int threads, int niceness) : limit_(threads), niceness_(niceness) {}

Workers& Workers::Shared() {
  static Workers shared(32);
  return shared;
}

Workers& Workers::Background() {
  static Workers background(32, 10);
  return background;
}

Workers& Workers::Downloads() {
  static Workers downloads(2);
  return downloads;
}

void Workers::Do(Job job) {
  {
    std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(job));
    Grow();
  }
  changed_.notify_one();
}

/// Starts the threads that the waiting jobs need; under the lock.
void Workers::Grow() {
  // Idle threads are reckoned in: with 4 threads, 2 running and 3 waiting jobs, 4 < 5 starts one
  // more; with 2 waiting jobs none.
  while (static_cast<int>(threads_.size()) < limit_ && threads_.size() < running_ + waiting_.size()) {
    const auto work = [this](const std::stop_token& stop) { Work(stop); };
    threads_.push_back(Thread("worker", work, niceness_));
  }
}

void Workers::Limit(int threads) {
  {
    std::lock_guard lock(mutex_);
    limit_ = threads;
    Grow();
  }
  changed_.notify_all();
}

void Workers::Stop() {
  std::deque<Job> dropped;
  std::vector<std::jthread> ending;  // joined when they go, at the end
  std::lock_guard lock(mutex_);
  dropped.swap(waiting_);
  ending.swap(threads_);
  // Locals end in reverse order: first the lock, then `ending`, which joins threads that need that
  // lock to finish, then the dropped jobs.
  for (std::jthread& thread : ending) thread.request_stop();
}

void Workers::Work(const std::stop_token& stop) {
  std::unique_lock lock(mutex_);
  // The wait can give true although a stop was asked for, hence the second check.
  while (changed_.wait(lock, stop, [this] { return !waiting_.empty() && static_cast<int>(running_) < limit_; }) &&
         !stop.stop_requested()) {
    Job job = std::move(waiting_.front());
    waiting_.pop_front();
    ++running_;
    lock.unlock();
    Safely(job, stop);
    // What the job captured ends here, outside the lock, so its destructors may give the pool new
    // jobs.
    job = nullptr;
    lock.lock();
    --running_;
  }
}

}  // namespace velmora::host
