/*
 * Measures how fast each ring buffer passes integers from a producer thread to the measuring
 * thread, which consumes them.
 */
#include "packages/core/threading/ConcurrentRingBuffer.h"
#include "packages/core/threading/LockFreeRingBuffer.h"

#include <thread>

#include <benchmark/benchmark.h>

namespace
{

// Hands items from one thread to another as fast as both can.
template<class Ring>
void ProducerToConsumer(benchmark::State& state)
{
    constexpr int Batch = 100'000;
    // Far smaller than a batch, so a producer that runs ahead has to wait for room.
    Ring ring(1024);
    for (auto _ : state)
    {
        std::thread producer(
            [&]
            {
                for (int i = 0; i < Batch; ++i)
                    ring.Enqueue(i);
            });
        for (int i = 0; i < Batch; ++i)
            benchmark::DoNotOptimize(ring.Dequeue());
        producer.join();
    }
    state.SetItemsProcessed(state.iterations() * Batch);
}

} // namespace

// Measured in real time, since the work is shared between two threads.
BENCHMARK(ProducerToConsumer<Core::LockFreeRingBuffer<int>>)->UseRealTime();
BENCHMARK(ProducerToConsumer<Core::ConcurrentRingBuffer<int>>)->UseRealTime();
