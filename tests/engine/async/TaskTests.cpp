/*
 * Checks coroutine tasks: results, errors, waits, cancelling, worker threads and the freeing of
 * what never ends. The fixture makes do without an Application: it holds a bare Context and a
 * virtual clock, and Frame plays the part of the main loop. Note and Ask turn the end of a wait
 * into text, so the tests can compare order and outcome.
 */
#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"
#include "engine/async/UntilAnswered.h"
#include "engine/async/Workers.h"
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"

#include <string>

#include <gtest/gtest.h>

using namespace Engine;
using namespace std::chrono_literals;

namespace
{

class TaskTest : public testing::Test
{
protected:
    // The members are ready by now, so Current means the clock of m_application.
    TaskTest() { Clock::Current().SetSource(m_time); }
    // Runs while the context and the log still exist; the tasks left over may refer to both.
    ~TaskTest() override { Detail::UnfinishedTask::DestroyAll(); }

    // Time moves first, then every phase runs in the order of its number, so waits see the new
    // time in the same frame.
    void Frame(std::chrono::milliseconds length = 100ms)
    {
        m_time->Advance(length);
        Clock::Current().BeginFrame();
        for (int phase = 0; phase < int(FramePhase::Count); ++phase)
            FrameLoop::Current().Run(FramePhase(phase));
    }

    // Both parameters are taken by value and so live in the coroutine, though callers pass
    // temporaries. If the wait throws, nothing is logged.
    Task<> Note(auto wait, std::string name)
    {
        co_await wait();
        m_log += name;
    }

    std::shared_ptr<VirtualClockSource> m_time = std::make_shared<VirtualClockSource>();
    Context m_application;
    Context::Scope m_current{m_application};
    std::string m_log;
};

Task<int> Answer(int value)
{
    co_return value;
}

// Throws before it returns to the caller, or a frame later; either way the error is kept in the
// task.
Task<int> Fail(bool wait)
{
    if (wait)
        co_await NextFrame();
    throw std::runtime_error("no answer");
}

Task<std::string> Ask(Task<int> from)
{
    try
    {
        const int value = co_await from;
        co_return std::to_string(value);
    }
    catch (const std::exception& error)
    {
        co_return error.what();
    }
}

} // namespace

TEST_F(TaskTest, EndsAtOnceWithoutAWait)
{
    EXPECT_EQ(Ask(Answer(42)).Result(), "42");
}

TEST_F(TaskTest, CarriesResultAndErrorToEveryAwaiter)
{
    const Completion<int> completion;
    const Task<std::string> first = Ask(completion.GetTask());
    const Task<std::string> second = Ask(completion.GetTask());
    EXPECT_FALSE(first.IsComplete());
    EXPECT_THROW(first.Result(), std::logic_error);
    // Those waiting run on within this call, so their results are there without a frame. The
    // second result is refused and 7 stays.
    EXPECT_TRUE(completion.SetResult(7));
    EXPECT_FALSE(completion.SetResult(8));
    EXPECT_EQ(first.Result() + second.Result(), "77");

    const Task<int> failing = Fail(true);
    const Task<std::string> third = Ask(failing);
    Frame();
    EXPECT_EQ(third.Result(), "no answer");
    EXPECT_THROW(failing.Result(), std::runtime_error);
}

TEST_F(TaskTest, WaitsEndAtTheirPointOfTheirFrame)
{
    bool ready = false;
    // Marks the drawing of each frame in the log, which shows what ends before it and what after.
    FrameLoop::Current().Add(FramePhase::Draw, [&] { m_log += '|'; });
    Note([] { return EndOfLoop(); }, "loop ").Forget();
    Note([] { return EndOfFrame(); }, "frame ").Forget();
    Note([] { return NextFrame(); }, "next ").Forget();
    Note([&] { return Until([&] { return ready; }); }, "ready ").Forget();
    Note([] { return Delay(0.12F); }, "game ").Forget();
    Note([] { return DelayRealtime(0.15F); }, "real ").Forget();

    // A frame is 0.1 s of real time but 0.05 s of game time. So 0.12 s of game time are over in
    // the third frame (0.15), and 0.15 s of real time in the second (0.2).
    Clock::Current().SetTimeScale(0.5F);
    Frame();
    ready = true;
    Frame();
    Frame();
    EXPECT_EQ(m_log, "next |frame loop ready real |game |");
}

TEST_F(TaskTest, ATimedWaitTellsWhetherItsConditionCameTrue)
{
    int asked = 0;
    // The lambda needs its name: its tasks read the captured reference through it and must not
    // outlive it.
    const auto wait = [&asked](int trueFrom) -> Task<bool>
    { co_return co_await Until([&asked, trueFrom] { return ++asked >= trueFrom; }, 0.15); };

    EXPECT_TRUE(wait(1).Result()); // At once.
    asked = 0;
    // Asked once at the start and once in each frame. The third answer comes at 0.2 s, after the
    // limit of 0.15, and still counts, for the condition goes before the limit.
    const Task<bool> inTime = wait(3);
    Frame();
    EXPECT_FALSE(inTime.IsComplete());
    Frame();
    EXPECT_TRUE(inTime.Result());
    const Task<bool> tooLate = wait(100);
    Frame();
    EXPECT_FALSE(tooLate.IsComplete());
    Frame();
    EXPECT_FALSE(tooLate.Result());

    // The two hours of absence do not count. Of the frames after it, the first reaches 0.1 s and
    // the second 0.2, past the limit.
    const Task<bool> thinking = UntilAnswered([] { return false; }, 0.15);
    {
        const Absence absence;
        Frame(1h);
        Frame(1h);
    }
    Frame();
    EXPECT_FALSE(thinking.IsComplete());
    Frame();
    EXPECT_FALSE(thinking.Result());
}

TEST_F(TaskTest, ACancelledWaitEndsWithoutAReport)
{
    const ConsoleCapture console;
    CancellationSource source;
    const Task<> task = Note([&] { return Delay(100, source.Token()); }, "never");
    source.Cancel();
    Frame();
    EXPECT_TRUE(task.IsComplete());
    EXPECT_THROW(task.Result(), OperationCancelled);
    // The token is cancelled already when this wait begins.
    Note([&] { return NextFrame(source.Token()); }, "never").Forget();
    EXPECT_EQ(m_log, "");
    EXPECT_TRUE(console.Lines().empty());
}

TEST_F(TaskTest, AnErrorThatNobodySawIsReportedOnce)
{
    const ConsoleCapture console;
    Fail(false).Forget();
    Fail(true).Forget();
    // The return type is written out because a lambda that only throws would return void.
    Note([] { return Until([]() -> bool { throw std::runtime_error("bad condition"); }); }, "never").Forget();
    Frame();
    const std::vector<ConsoleCapture::Line> expected = {
        {MessageType::Exception, "no answer"},
        {MessageType::Exception, "no answer"},
        {MessageType::Exception, "bad condition"}};
    EXPECT_EQ(console.Lines(), expected);
}

TEST_F(TaskTest, ACallbacksErrorEndsThatCallOnly)
{
    const ConsoleCapture console;
    FrameLoop::Current().Add(FramePhase::Update, [] { throw std::runtime_error("broken"); });
    FrameLoop::Current().Add(FramePhase::Update, [&] { m_log += "next"; });
    Frame();
    Frame();
    EXPECT_EQ(m_log, "nextnext");
    // The broken callback stays in the loop: it fails once in each frame and does not keep the
    // next one from running.
    EXPECT_EQ(console.Count(MessageType::Exception), 2U);
}

TEST_F(TaskTest, WorkersCarryTheirApplicationAndEndOnTheMainThread)
{
    const auto mainThread = std::this_thread::get_id();
    const Task<bool> onWorker =
        RunOnWorker([mainThread, &application = m_application]
                    { return std::this_thread::get_id() != mainThread && &Context::Current() == &application; });
    const Task<> failing = RunOnWorker([] { throw std::runtime_error("worker"); });
    // True even if the worker is done already, because the result is handed over in a frame.
    EXPECT_FALSE(onWorker.IsComplete());
    while (!onWorker.IsComplete() || !failing.IsComplete())
    {
        // Workers run in real time, which the virtual clock cannot hurry.
        std::this_thread::sleep_for(1ms);
        Frame();
    }
    EXPECT_TRUE(onWorker.Result());
    EXPECT_THROW(failing.Result(), std::runtime_error);

    // Inline jobs, too, end their task only in the next frame.
    Workers::Current().SetInline(true);
    const Task<std::unique_ptr<int>> inlined = RunOnWorker([] { return std::make_unique<int>(5); });
    EXPECT_FALSE(inlined.IsComplete());
    Frame();
    EXPECT_EQ(*inlined.Result(), 5);
}

TEST_F(TaskTest, ALongJobEndsWhenTheWorkersStop)
{
    std::atomic<bool> hasBegun = false;
    RunOnWorker(
        [&]
        {
            // The only way out is the exception thrown once the workers stop.
            for (hasBegun = true;;)
                Workers::Current().ThrowIfStopping();
        })
        .Forget();
    // Stop has to meet a job that is running, not one still in the queue.
    while (!hasBegun)
        std::this_thread::yield();
    Workers::Current().Stop();
}

TEST_F(TaskTest, AnApplicationFreesWhatStillWaits)
{
    const auto held = std::make_shared<int>();
    const auto hold = [](std::shared_ptr<int>) -> Task<> { co_await Until([] { return false; }); };
    const auto nest = [](Task<> inner) -> Task<> { co_await inner; };
    // The pointer's copy lives in the inner task, which the outer one awaits; both have to go for
    // the count to fall to 1.
    nest(hold(held)).Forget();
    EXPECT_GT(held.use_count(), 1);
    Detail::UnfinishedTask::DestroyAll();
    EXPECT_EQ(held.use_count(), 1);
}

TEST_F(TaskTest, AResultForAFreedWaiterReachesTheOthers)
{
    struct Owner : TaskOwner
    {
        Task<> Wait(Task<> task) { co_await task; }
        using TaskOwner::EndTasks;
    };
    const Completion<> completion;
    Owner owner;
    owner.Wait(completion.GetTask()).Forget();
    const Task<> other = Note([&] { return completion.GetTask(); }, "other");
    // Frees the first of two waiters before the result comes; SetResult has to pass it over and
    // still reach the other.
    owner.EndTasks();
    completion.SetResult();
    EXPECT_TRUE(other.IsComplete());

    // Its completion is gone at once, so nothing can end this task. It is freed while its owner
    // still lives.
    owner.Wait(Completion().GetTask()).Forget();
    Detail::UnfinishedTask::DestroyAll();
}
