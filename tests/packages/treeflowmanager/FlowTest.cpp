#include "tests/packages/treeflowmanager/FlowTest.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/objects/Values.h"

namespace FlowTesting
{

namespace
{

const Engine::RegisteredType<Recorder> s_recorder;
const Engine::ApplicationState<std::string> s_log;

} // namespace

std::string& Recorder::Log()
{
    return *s_log;
}

Engine::Task<> Recorder::Step(std::string_view step)
{
    const std::string entry = std::string(step) + " " + Name();
    Log() += entry + ", ";
    co_await Engine::NextFrame();
    if (entry != m_failure)
        co_return;
    if (m_interrupt.empty())
        throw std::runtime_error("no way");
    throw Flow::InterruptFlowException(m_interrupt, Name());
}

FlowTest::FlowTest(std::map<std::string, std::string, std::less<>> files)
    : m_application(
          {.m_assets = std::make_shared<Engine::MemorySource>(std::move(files)),
           .m_randomSeed = 1,
           .m_repeatable = true})
{
}

TestFlowManager& FlowTest::Start(Flow::FlowMachine& machine, std::string loadingScreen)
{
    Engine::GameObject& object = Engine::GameObject::CreateDetached("Flow");
    auto& flow = object.AddComponent<TestFlowManager>();
    flow.m_flowMachine = &machine;
    flow.m_initialState = {{.m_state = "Menu"}};
    flow.m_bootLoadingScreen = std::move(loadingScreen);
    object.Place(Engine::SceneList::Current().Active());
    Rest(flow);
    return flow;
}

std::string FlowTest::Rest(TestFlowManager& flow)
{
    for (int frame = 0; flow.IsTransitioning(); ++frame)
    {
        if (frame == 1000)
            throw std::runtime_error("The flow never rests: " + Recorder::Log());
        m_application.Step();
    }
    EXPECT_EQ(flow.m_inputBlocks, 0);
    EXPECT_FALSE(flow.ShowingLoadingScreen());
    return std::exchange(Recorder::Log(), {});
}

} // namespace FlowTesting
