/*
 * Drives a pool of worker threads, a single named thread and a sleep that can be cut short. Jobs
 * report through latches and atomics declared before the pool, so these outlive it. Latches also
 * force the moments that matter, such as three jobs being inside at once, without guessing at
 * times.
 */
#include "host/threads.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <latch>
#include <stdexcept>

#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;

TEST(WorkersTest, OneThreadKeepsTheOrder) {
  std::vector<int> done;
  std::latch all(3);
  Workers workers(1);
  for (int i = 0; i < 3; ++i) {
    workers.Do([&, i](const std::stop_token&) {
      // Needs no lock: one thread does all the writing, and the latch makes the writes visible to
      // the test before it reads.
      done.push_back(i);
      all.count_down();
    });
  }
  all.wait();
  EXPECT_THAT(done, ElementsAre(0, 1, 2));
}

TEST(WorkersTest, RunsAsManyAtOnceAsTheLimitAllows) {
  std::latch together(3), all(6);
  std::atomic<int> running = 0, most = 0;
  Workers workers(8);
  for (int i = 0; i < 3; ++i) {  // each waits for the two others
    workers.Do([&](const std::stop_token&) {
      together.arrive_and_wait();
      all.count_down();
    });
  }
  // The first three must have met before the limit drops to 1, or they would wait for each other
  // without end.
  together.wait();
  workers.Limit(1);
  for (int i = 0; i < 3; ++i) {
    workers.Do([&](const std::stop_token&) {
      most = std::max(most.load(), ++running);
      --running;
      all.count_down();
    });
  }
  all.wait();
  EXPECT_EQ(most, 1);
}

TEST(WorkersTest, StopEndsRunningJobsDropsWaitingOnesAndLeavesThePoolFit) {
  std::latch started(1);
  std::atomic<bool> dropped = true;
  Workers workers(1);
  workers.Do([&](const std::stop_token& stop) {
    started.count_down();
    std::mutex mutex;
    std::unique_lock lock(mutex);
    // The condition is never true, so only the stop request can end this wait.
    std::condition_variable_any().wait(lock, stop, [] { return false; });
  });
  workers.Do([&](const std::stop_token&) { dropped = false; });
  started.wait();
  // The second job is still queued, as the only thread is held by the first.
  workers.Stop();
  EXPECT_TRUE(dropped);

  std::latch again(1);
  workers.Do([&](const std::stop_token&) { again.count_down(); });
  again.wait();
}

using ThreadTest = HostTest;

TEST_F(ThreadTest, WhatItThrowsGoesToTheLog) {
  // The name is longer than the 15 characters that Linux keeps for a thread.
  Thread(
      "fails with a long name", [](const std::stop_token&) { throw std::runtime_error("boom"); }, 5)
      .join();
  Step();
  EXPECT_THAT(TakeLog(LogKind::Exception), ElementsAre("runtime_error: boom"));
}

TEST(SleepTest, EndsWithTheStop) {
  std::stop_source stop;
  EXPECT_TRUE(Sleep(1, stop.get_token()));
  stop.request_stop();
  // The stop was requested beforehand, so the long sleep ends at once and returns false for not
  // having run its full time.
  EXPECT_FALSE(Sleep(1'000'000, stop.get_token()));
}

}  // namespace
}  // namespace velmora::host
