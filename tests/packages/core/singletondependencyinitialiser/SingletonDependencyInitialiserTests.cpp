/*
 * Starts managers and callbacks in the order of their dependencies and checks progress, errors and
 * timing. Each test registers entries with an initialiser, calls Run and steps frames until the
 * task ends. BackEnd needs one frame, while Store and Offers end as soon as they are called, so a
 * single step can complete a whole chain.
 */
#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "engine/time/Clock.h"
#include "packages/core/singletondependencyinitialiser/SingletonDependencyManager.h"

#include <random>

#include <gmock/gmock.h>

using namespace Core;
using Engine::Task;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

class IStore
{
public:
    virtual ~IStore() = default;
};

class BackEnd : public ISingletonInitialiser<>
{
public:
    Task<bool> Initialise() override
    {
        co_await Engine::NextFrame();
        co_return m_succeeds;
    }
    // Read after the wait, so a change made once a run has started still decides its result.
    bool m_succeeds = true;
};

class Store : public IStore, public ISingletonInitialiser<BackEnd>
{
public:
    Task<bool> Initialise(BackEnd& backEnd) override
    {
        m_backEnd = &backEnd;
        co_return true;
    }
    // Stays null unless Initialise was called, which shows whether the store was ever started.
    BackEnd* m_backEnd = nullptr;
};

// Asks for the store by its interface, so the store must be found under IStore.
class Offers : public ISingletonInitialiser<IStore, BackEnd>
{
public:
    Task<bool> Initialise(IStore& store, BackEnd&) override
    {
        m_store = &store;
        co_return true;
    }
    IStore* m_store = nullptr;
};

// Depends on itself, the smallest possible circle.
class Circular : public ISingletonInitialiser<Circular>
{
public:
    Task<bool> Initialise(Circular&) override { co_return true; }
};

class StartUpTest : public testing::Test
{
protected:
    void Step(int frames = 1)
    {
        for (int i = 0; i < frames; ++i)
            m_application.Step();
    }

    // What the run raises, once it has ended.
    static std::string ErrorOf(SingletonDependencyInitialiser& initialiser)
    {
        try
        {
            // Errors of the run are kept in its task and thrown again by Result.
            initialiser.Run().Result();
        }
        catch (const std::logic_error& error)
        {
            return error.what();
        }
        return "none";
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;

    BackEnd m_backEnd;
    Store m_store;
    Offers m_offers;
};

Task<bool> Succeed()
{
    co_return true;
}

} // namespace

TEST_F(StartUpTest, ManagersReceiveWhatTheyDependOn)
{
    SingletonDependencyInitialiser initialiser;
    const Store* seen = nullptr;
    // Registered before the store, the back end and even the callback it names: the order of
    // registration must not matter, as names are resolved by Run.
    initialiser.AddSingleton(m_offers, {"OnStoreReady"});
    initialiser.AddSingleton<IStore>(m_store);
    // The parameter makes the store a dependency of the callback. It is asked for as Store
    // although it was registered as IStore.
    initialiser.AddCallback(
        "OnStoreReady",
        [&seen](const Store& store)
        {
            seen = &store;
            return Succeed();
        });
    initialiser.AddSingleton(m_backEnd);

    std::vector<std::pair<float, std::vector<std::string>>> progress;
    const Task<bool> run = initialiser.Run([&](float done, std::span<const std::string> active)
                                           { progress.emplace_back(done, std::vector(active.begin(), active.end())); });
    // Run reports before any frame has passed. Only BackEnd is active, since everything else waits
    // for it.
    EXPECT_THAT(progress, ElementsAre(std::pair(0.0F, std::vector{std::string(Engine::Type::Of<BackEnd>().Name())})));
    EXPECT_FALSE(run.IsComplete());
    // This frame ends BackEnd, and the rest follows within it. The progress goes straight from 0
    // to 1, with no report in between.
    Step();
    EXPECT_TRUE(run.Result());
    EXPECT_EQ(progress.size(), 2U);
    EXPECT_EQ(progress.back().first, 1);
    EXPECT_EQ(m_store.m_backEnd, &m_backEnd);
    EXPECT_EQ(m_offers.m_store, &m_store);
    EXPECT_EQ(seen, &m_store);
}

TEST_F(StartUpTest, NothingToStartIsASuccessAtOnce)
{
    std::vector<float> progress;
    EXPECT_TRUE(SingletonDependencyInitialiser()
                    .Run([&](float done, std::span<const std::string>) { progress.push_back(done); })
                    .Result());
    // With no entries there is one report of 0 and none of 1.
    EXPECT_THAT(progress, ElementsAre(0.0F));
}

TEST_F(StartUpTest, WrongRegistrationsAreNamed)
{
    SingletonDependencyInitialiser noBackEnd;
    // A missing dependency is no error here, as it may still be registered. Run names both the
    // manager and what it lacks.
    noBackEnd.AddSingleton(m_store);
    EXPECT_THAT(
        ErrorOf(noBackEnd), testing::MatchesRegex("Invalid singleton .*Store</b>'! '<b>.*BackEnd</b>' does .*"));

    SingletonDependencyInitialiser noCallback;
    noCallback.AddSingleton(m_backEnd, {"OnReady"});
    EXPECT_THAT(ErrorOf(noCallback), HasSubstr("BackEnd</b>'! '<b>OnReady</b>' does not exists"));

    SingletonDependencyInitialiser twice;
    twice.AddSingleton<IStore>(m_store);
    // The same store under its own type is a duplicate of the one added as IStore. Duplicates are
    // refused at once, without waiting for Run.
    EXPECT_THROW(twice.AddSingleton(m_store), std::invalid_argument);
    twice.AddCallback("OnReady", Succeed);
    EXPECT_THROW(twice.AddCallback("OnReady", Succeed), std::invalid_argument);
}

TEST_F(StartUpTest, ACircleIsReportedAndNeverStarts)
{
    SingletonDependencyInitialiser initialiser;
    Circular circular;
    initialiser.AddSingleton(circular);
    // The only one of the five entries that can start, hence the final progress of 1 / 5 = 0.2.
    initialiser.AddCallback("free", Succeed);
    initialiser.AddCallback("a", Succeed, {"b", "free"});
    initialiser.AddCallback("b", Succeed, {"a"});
    // Waits for a circle without being part of one, so it adds no error: one is for Circular and
    // one for a and b.
    initialiser.AddCallback("behind", Succeed, {"b"});
    float progress = 0;
    // Entries that never start do not make the run fail.
    EXPECT_TRUE(initialiser.Run([&](float done, std::span<const std::string>) { progress = done; }).Result());
    EXPECT_EQ(progress, 0.2F);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 2U);
    EXPECT_TRUE(m_console.Contains("never started: a -> b -> a"));
}

TEST_F(StartUpTest, ARunOutlivesTheComponentThatStartedIt)
{
    struct Game : SingletonDependencyManager
    {
        void OnSetupInitialiser(SingletonDependencyInitialiser& initialiser) override
        {
            initialiser.AddSingleton(*m_backEnd);
            initialiser.AddSingleton(*m_store);
        }
        BackEnd* m_backEnd = nullptr;
        Store* m_store = nullptr;
    };
    Game& game = Engine::GameObject::Create("game").AddComponent<Game>();
    game.m_backEnd = &m_backEnd;
    game.m_store = &m_store;
    const Task<bool> first = game.Run();
    // The first run is still waiting inside BackEnd, so this makes both runs fail.
    m_backEnd.m_succeeds = false;
    const Task<bool> second = game.Run();
    // Both tasks are pending while their component goes. They must still end with the next frame.
    Engine::Destroy(&game.GetGameObject());
    Step();
    EXPECT_FALSE(first.Result());
    EXPECT_FALSE(second.Result());
    EXPECT_EQ(m_store.m_backEnd, nullptr);
    EXPECT_TRUE(m_console.Contains("BackEnd</b> : Failed to initialise"));
}

// Each registration takes some frames and starts in the very frame in which the last of its dependencies is ready.
TEST_F(StartUpTest, AnyGraphStartsInOrder)
{
    struct Node
    {
        std::vector<std::string> m_dependencies;
        int m_frames = 0;
        int m_expectedEnd = 0;
        // -1 means that the node never ended.
        int m_end = -1;
    };
    // Captures nothing on purpose: parameters are copied into the coroutine and last across its
    // waits, while captures would belong to the lambda object.
    const auto initialise = [](Node* node, int firstFrame, bool succeeds) -> Task<bool>
    {
        for (int i = 0; i < node->m_frames; ++i)
            co_await Engine::NextFrame();
        node->m_end = Engine::Clock::Current().FrameCount() - firstFrame;
        co_return succeeds;
    };

    const auto seed = std::random_device()();
    // A failed check prints the seed, with which the same graphs can be built again.
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto below = [&](int end) { return int(random() % unsigned(end)); };
    for (int round = 0; round < 200; ++round)
    {
        std::vector<Node> nodes(std::size_t(1 + below(30)));
        for (std::size_t i = 0; i < nodes.size(); ++i)
        {
            nodes[i].m_frames = below(4);
            // Dependencies point only to lower numbers, so no circle can arise. A node ends its
            // own frames after the latest of them: with dependencies ending at 3 and 5 and 2
            // frames of its own, at 7.
            for (std::size_t other = 0; other < i; ++other)
                if (below(4) == 0)
                {
                    nodes[i].m_dependencies.push_back(std::to_string(other));
                    nodes[i].m_expectedEnd = std::max(nodes[i].m_expectedEnd, nodes[other].m_expectedEnd);
                }
            nodes[i].m_expectedEnd += nodes[i].m_frames;
        }
        // About half of the rounds have one failing node, and -1 stands for none.
        const int failing = below(2) == 0 ? below(int(nodes.size())) : -1;

        std::vector<int> order(nodes.size());
        std::iota(order.begin(), order.end(), 0);
        // Shuffled so that nodes are often registered before their dependencies.
        std::ranges::shuffle(order, random);
        SingletonDependencyInitialiser initialiser;
        const int firstFrame = Engine::Clock::Current().FrameCount();
        for (const int i : order)
        {
            Node& node = nodes[std::size_t(i)];
            initialiser.AddCallback(
                std::to_string(i),
                [&node, &initialise, firstFrame, succeeds = i != failing]
                { return initialise(&node, firstFrame, succeeds); },
                node.m_dependencies);
        }

        const Task<bool> run = initialiser.Run();
        int frames = 0;
        // If no node needs a frame, the run is complete before the first step and the count stays
        // 0.
        for (; !run.IsComplete(); ++frames)
            Step();
        EXPECT_EQ(run.Result(), failing < 0);
        // A good run lasts until the latest node ends. A failing one ends together with the node
        // that failed, whatever else is still running.
        EXPECT_EQ(
            frames, failing < 0 ? std::ranges::max(nodes, {}, &Node::m_expectedEnd).m_expectedEnd
                                : nodes[std::size_t(failing)].m_expectedEnd);
        // A node takes at most 3 frames, so four steps end those still waiting before the nodes
        // they point to are destroyed.
        Step(4); // What a failure left behind.
        // After a failure a node may never have started, but one that did end must have ended on
        // time.
        for (const Node& node : nodes)
            EXPECT_TRUE(node.m_end == node.m_expectedEnd || (failing >= 0 && node.m_end == -1));
    }
}
