#include "engine/application/Application.h"
#include "packages/core/async/AsyncOperation.h"
#include "packages/core/async/CoroutineScheduler.h"
#include "packages/core/async/DisposableCoroutine.h"

#include <string>

#include <gtest/gtest.h>

using namespace Core;
using Engine::Routine;

namespace
{

Routine Yield(auto value, int times)
{
    for (int i = 0; i < times; ++i)
        co_yield value;
}

Routine YieldRoutine(Routine other)
{
    co_yield std::move(other);
}

// The updates, counted from 1, that a routine takes to end; 0 when it ends at once, -1 when it lasts longer than 9.
int UpdatesToEnd(Routine routine, float start = 2)
{
    CoroutineScheduler scheduler;
    scheduler.UpdateAllCoroutines(10, start);
    int calls = 0;
    const CoroutineHandle handle = scheduler.StartCoroutine(std::move(routine), [&] { ++calls; });
    for (int i = 0; i < 10; ++i)
    {
        EXPECT_EQ(calls, handle->Finished() ? 1 : 0);
        EXPECT_EQ(scheduler.HasCoroutines(), !handle->Finished());
        if (handle->Finished())
            return i;
        scheduler.UpdateAllCoroutines(11 + i, start + 0.25F * float(i + 1));
    }
    return -1;
}

} // namespace

TEST(CoroutineScheduler, GoesOnWhenTheYieldedValueSays)
{
    EXPECT_EQ(UpdatesToEnd(Yield(nullptr, 0)), 0);
    EXPECT_EQ(UpdatesToEnd(Yield(nullptr, 3)), 3);
    EXPECT_EQ(UpdatesToEnd(Yield(4, 1)), 4);
    EXPECT_EQ(UpdatesToEnd(Yield(0, 1)), 1);
    EXPECT_EQ(UpdatesToEnd(Yield(0.5F, 1)), 2);
    EXPECT_EQ(UpdatesToEnd(Yield(0.0F, 1), 0), 1);
    EXPECT_EQ(UpdatesToEnd(YieldRoutine(Yield(nullptr, 2))), 2);
    EXPECT_EQ(UpdatesToEnd(YieldRoutine(Yield(nullptr, 0))), 1);
    EXPECT_THROW(UpdatesToEnd(Yield(std::string("later"), 1)), std::invalid_argument);
}

TEST(CoroutineScheduler, StoppingEndsWhatIsAwaitedAndLeavesTheHandleReadable)
{
    CoroutineScheduler scheduler;
    const CoroutineHandle inner = scheduler.StartCoroutine(Yield(nullptr, 100));
    const CoroutineHandle outer = scheduler.StartCoroutine(Yield(inner, 1));
    const CoroutineHandle other = scheduler.StartCoroutine(Yield(nullptr, 1));
    scheduler.StopCoroutine(outer);
    EXPECT_TRUE(inner->Interrupted() && outer->Interrupted());
    const CoroutineHandle late = scheduler.StartCoroutine(Yield(inner, 1));
    scheduler.UpdateAllCoroutines(1, 0);
    EXPECT_TRUE(other->Finished() && late->Finished());

    const CoroutineHandle stopped = scheduler.StartCoroutine(Yield(nullptr, 100));
    const CoroutineHandle waiting = scheduler.StartCoroutine(Yield(stopped, 1));
    scheduler.StopCoroutine(stopped);
    scheduler.UpdateAllCoroutines(2, 0);
    EXPECT_TRUE(waiting->Finished());
    EXPECT_FALSE(scheduler.HasCoroutines());
}

TEST(AsyncOperation, HoldsARoutineUntilItIsComplete)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    auto& host = Engine::GameObject::Create("host").AddComponent<Engine::Component>();

    const auto plain = std::make_shared<AsyncOperation>();
    const auto wrapped = std::make_shared<AsyncEnumerator>();
    wrapped->SetEnumerator(std::make_shared<Routine>(Yield(nullptr, 1)));
    const auto data = std::make_shared<AsyncDataEnumerator<int>>();
    const auto waitForAll = [](auto first, auto second, auto third) -> Routine
    {
        co_yield first;
        co_yield second;
        co_yield third;
    };
    const Engine::RoutineHandle routine = host.StartRoutine(waitForAll(plain, wrapped, data));
    application.Step();
    plain->Complete();
    for (int i = 0; i < 3; ++i)
        application.Step();
    EXPECT_TRUE(wrapped->IsComplete());

    data->SetEnumerator(std::make_shared<Routine>(Yield(nullptr, 1)));
    for (int i = 0; i < 5; ++i)
        application.Step();
    EXPECT_TRUE(routine.IsRunning());
    data->CompleteWithData(7);
    application.Step();
    EXPECT_FALSE(routine.IsRunning());
    EXPECT_EQ(data->Data(), 7);
}

TEST(DisposableCoroutine, FreesItsRoutineAtOnce)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    auto& host = Engine::GameObject::Create("host").AddComponent<Engine::Component>();
    const auto held = std::make_shared<int>();
    const auto hold = [](std::shared_ptr<int>) -> Routine { co_yield 100.0F; };

    DisposableCoroutine routine(host, std::make_shared<Routine>(hold(held)));
    application.Step();
    EXPECT_TRUE(routine.IsRunning());
    routine.StopAndDispose();
    EXPECT_EQ(held.use_count(), 1);
    application.Step();
}
