/*
 * Checks the order, capacity and ownership rules of the ring buffers, and the list pool's reuse of
 * storage. The typed tests run on one thread against both rings. After them each ring meets the
 * threads it is meant for: one producer and one consumer for LockFreeRingBuffer, several of each
 * for ConcurrentRingBuffer.
 */
#include "packages/core/threading/ConcurrentListPool.h"
#include "packages/core/threading/ConcurrentRingBuffer.h"
#include "packages/core/threading/LockFreeRingBuffer.h"

#include <numeric>
#include <thread>

#include <gmock/gmock.h>

using namespace Core;

template<class Ring>
class RingBufferTest : public testing::Test
{
};
using Rings = testing::Types<LockFreeRingBuffer<std::string>, ConcurrentRingBuffer<std::string>>;
TYPED_TEST_SUITE(RingBufferTest, Rings);

TYPED_TEST(RingBufferTest, HoldsAsManyItemsAsItsCapacityInOrder)
{
    // Capacities are rounded up to a power of two: 3 gives 4, and 1025 gives 2048.
    for (const auto& [wanted, capacity] : {std::pair(1U, 1U), {3U, 4U}, {4U, 4U}, {5U, 8U}, {1025U, 2048U}})
    {
        TypeParam ring(wanted);
        ASSERT_EQ(ring.Capacity(), capacity);
        std::size_t in = 0;
        std::size_t out = 0;
        for (int lap = 0; lap < 3; ++lap)
        {
            while (ring.TryEnqueue(std::to_string(in)))
                ++in;
            ASSERT_EQ(in - out, capacity);
            // Taking out just over half leaves the ring partly filled, so later laps wrap round
            // its end. With a capacity of 4, the first lap adds 0 to 3 and takes 0 to 2, and the
            // second adds 4 to 6 behind the remaining 3.
            for (std::size_t i = 0; i < capacity / 2 + 1; ++i)
                ASSERT_EQ(ring.TryDequeue(), std::to_string(out++));
        }
        while (const auto item = ring.TryDequeue())
            ASSERT_EQ(item, std::to_string(out++));
        ASSERT_EQ(in, out);
    }
}

TYPED_TEST(RingBufferTest, ARefusedItemStaysWithTheCaller)
{
    TypeParam ring(1);
    std::string item = "a text too long to be kept within the string itself";
    const std::string copy = item;
    ASSERT_TRUE(ring.TryEnqueue("first"));
    // std::move is only a cast, so a full ring must refuse before it moves anything out of the
    // item.
    ASSERT_FALSE(ring.TryEnqueue(std::move(item)));
    EXPECT_EQ(item, copy);
}

TEST(LockFreeRingBuffer, HandsEverythingOverInOrder)
{
    constexpr int Count = 50'000;
    // Items that can only be moved show that the ring makes no copies. With 64 places for 50,000
    // items it wraps many times.
    LockFreeRingBuffer<std::unique_ptr<int>> ring(64);
    std::thread producer(
        [&]
        {
            for (int i = 0; i < Count; ++i)
                ring.Enqueue(std::make_unique<int>(i));
        });
    bool inOrder = true;
    // Goes on after a mismatch: stopping early would leave the producer waiting on a full ring,
    // and the join would never return.
    for (int i = 0; i < Count; ++i)
        inOrder &= *ring.Dequeue() == i;
    producer.join();
    EXPECT_TRUE(inOrder);

    ring.Enqueue(std::make_unique<int>(1));
    ring.Clear();
    EXPECT_FALSE(ring.TryDequeue());
}

// Each consumer must see the items of one producer in the order in which they were added, and nobody an item twice.
TEST(ConcurrentRingBuffer, HandsEverythingOverOnceBetweenManyThreads)
{
    constexpr int Threads = 3;
    constexpr int Count = 5'000;
    // A single place makes the threads wait for each other most often.
    for (const std::size_t capacity : {1U, 64U})
    {
        ConcurrentRingBuffer<int> ring(capacity);
        std::vector<std::vector<int>> taken(Threads);
        std::vector<std::thread> threads;
        for (int t = 0; t < Threads; ++t)
        {
            threads.emplace_back(
                [&, t]
                {
                    // The value carries its producer: 5003 / 5000 = 1, so it is item 3 of producer
                    // 1.
                    for (int i = 0; i < Count; ++i)
                        ring.Enqueue(t * Count + i);
                });
            threads.emplace_back(
                [&, t]
                {
                    // There are as many consumers as producers, each with the same count, so no
                    // Dequeue is left waiting at the end.
                    for (int i = 0; i < Count; ++i)
                        taken[std::size_t(t)].push_back(ring.Dequeue());
                });
        }
        for (std::thread& thread : threads)
            thread.join();

        std::vector<int> all;
        for (std::vector<int>& list : taken)
        {
            // Groups the items by producer but keeps the order in which they were taken. The list
            // is then sorted only if each producer's items came in order.
            std::ranges::stable_sort(list, {}, [](int item) { return item / Count; });
            EXPECT_TRUE(std::ranges::is_sorted(list));
            all.insert(all.end(), list.begin(), list.end());
        }
        std::ranges::sort(all);
        std::vector<int> expected(Threads * Count);
        std::iota(expected.begin(), expected.end(), 0);
        // Equal to 0 to 14,999 without gaps or repeats: nothing was lost or handed out twice.
        EXPECT_EQ(all, expected);
    }
}

TEST(ConcurrentListPool, KeepsTheStorageOfAsManyListsAsItHolds)
{
    ConcurrentListPool<int> pool(1);
    std::vector<int> list(100);
    // The address tells later whether the same storage has come back.
    const int* storage = list.data();
    pool.Release(std::move(list));
    // The pool holds one list and is full, so this one is not kept.
    pool.Release(std::vector<int>(100));
    const std::vector<int> again = pool.Get();
    EXPECT_TRUE(again.empty());
    EXPECT_EQ(again.data(), storage);
    // The pool is empty by now and hands out a new list without storage.
    EXPECT_EQ(pool.Get().capacity(), 0U);
}
