/*
 * Checks that state belongs to the application that is current, not to the process. Score is kept
 * once per application, and Do makes an application current while its function runs, so the same
 * code reaches different scores and clocks. The other tests cover state declared too late, a sink
 * that logs, and what an application does with components and tasks left at its end.
 */
#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/events/Event.h"
#include "engine/objects/Component.h"
#include "engine/time/Clock.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace std::chrono_literals;

namespace
{

struct Score
{
    int m_value = 0;
    Event<int> m_changed;
};
// One name for many scores: the arrow finds that of the current application and throws when none
// is current.
const ApplicationState<Score> s_score;

class Scorer : public Component
{
public:
    void OnUpdate() override { s_score->m_changed.Raise(++s_score->m_value); }
    void OnQuit() override { Console::Current().Log("quit"); }
};

} // namespace

TEST(Application, ManyRunSideBySide)
{
    const auto slow = std::make_shared<VirtualClockSource>();
    const auto fast = std::make_shared<VirtualClockSource>();
    Application first({.m_clock = slow});
    std::string heard;
    {
        Application second({.m_clock = fast});
        for (Application* application : {&first, &second})
            application->Do(
                [&]
                {
                    // Each application gets a scorer and a listener of its own, so a step of one
                    // must not be heard in the other.
                    GameObject::Create("scorer").AddComponent<Scorer>();
                    s_score->m_changed.Add([&heard, name = application == &first ? 'a' : 'b'](int value)
                                           { heard += name + std::to_string(value) + " "; });
                });
        for (int i = 0; i < 3; ++i)
        {
            fast->Advance(1s);
            second.Step();
        }
        slow->Advance(50ms);
        first.Step();
        EXPECT_EQ(heard, "b1 b2 b3 a1 ");
        EXPECT_NEAR(second.Do([] { return Clock::Current().UnscaledTime(); }), 3, 1e-9);
        EXPECT_NEAR(first.Do([] { return Clock::Current().UnscaledTime(); }), 0.05, 1e-9);
    }
    // The second application has ended by now; the first counts on from 1 to 2.
    first.Step();
    EXPECT_EQ(first.Do([] { return s_score->m_value; }), 2);
    EXPECT_THROW(s_score->m_value++, std::logic_error);
}

TEST(Context, IsNoneForWhatIsDeclaredLater)
{
    // Made before the state below, so it has no place for it, and even Find throws.
    Context context;
    const ApplicationState<int> late;
    const Context::Scope current(context);
    EXPECT_THROW(*late, std::logic_error);
    EXPECT_THROW(late.Find(), std::logic_error);
}

TEST(Application, AConsoleSinkMayWriteItself)
{
    Application application;
    int lines = 0;
    application.Do(
        [&]
        {
            Console::Current().SetSink(
                [&](MessageType, std::string_view text, const Object*)
                {
                    ++lines;
                    // This line must not come back to the sink, or the two would call each other
                    // without end.
                    Console::Current().Log("again: " + std::string(text));
                });
            Console::Current().Log("a");
            Console::Current().Log("b");
        });
    EXPECT_EQ(lines, 2);
}

TEST(Application, EndsWhateverStillRuns)
{
    const auto held = std::make_shared<int>();
    // Declared before the application, because the sink still writes here while the application is
    // being destroyed.
    std::vector<ConsoleCapture::Line> lines;
    {
        Application application;
        application.Do(
            [&]
            {
                Console::Current().SetSink(
                    [&](MessageType type, std::string_view text, const Object*) {
                        lines.push_back({type, std::string(text)});
                    });
                GameObject::Create("scorer").AddComponent<Scorer>();
                // The pointer is passed as a parameter, so the coroutine keeps a copy of its own.
                // A capture would lie in the lambda, which is gone after this statement.
                [](std::shared_ptr<int>) -> Task<> { co_await Until([] { return false; }); }(held).Forget();
            });
    }
    EXPECT_EQ(held.use_count(), 1);
    // The scorer is told to quit, and the unfinished task goes without a report.
    EXPECT_EQ(lines, (std::vector<ConsoleCapture::Line>{{MessageType::Log, "quit"}}));
}
