/*
 * Covers two containers, a locked queue with a filter and a pool of bounded size, chiefly in how
 * they behave when empty, full or interrupted by an exception.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/memory_pool.h"
#include "core/thread_safe_queue.h"

namespace velmora::Utils {
namespace {

using testing::ElementsAre;

TEST(ThreadSafeQueueTest, TakesOutWhatTheFilterAccepts) {
  auto queue = ThreadSafeQueue<int>::InitFromArray({1, 2, 3, 4});
  // The filter accepts 1 and 2 before it throws at 3, yet nothing may be lost from the queue.
  EXPECT_THROW(queue.Filter([](int n) { return n < 3 ? true : throw std::runtime_error("3"); }), std::runtime_error);
  EXPECT_THAT(queue.CopyToArray(), ElementsAre(1, 2, 3, 4));
  EXPECT_EQ(queue.Filter([](int n) { return n % 2 == 0; }), 2);
  EXPECT_THAT(queue.CopyToArray(), ElementsAre(1, 3));
  EXPECT_EQ(queue.Peek(), 1);
  int taken = 9;
  queue.Clear();
  EXPECT_FALSE(queue.Dequeue(taken));
  // A failed Dequeue resets the output to the default value.
  EXPECT_EQ(taken, 0);
  EXPECT_THROW(queue.Peek(), std::out_of_range);
  queue.Enqueue(5);
  EXPECT_EQ(queue.Count(), 1) << "the lock is free again";
}

TEST(MemoryPoolTest, KeepsSoManyInTheOrderOfTheirReturn) {
  int a, b, c;
  MemoryPool<int*> pool(2);
  EXPECT_TRUE(pool.Free(&a));
  EXPECT_TRUE(pool.Free(&b));
  // With two kept, a third is refused and stays with the caller.
  EXPECT_FALSE(pool.Free(&c));
  EXPECT_EQ(pool.Alloc(), &a);
  EXPECT_EQ(pool.Alloc(), &b);
  EXPECT_EQ(pool.Alloc(), nullptr);
}

}  // namespace
}  // namespace velmora::Utils
