#pragma once

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/Assets.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"
#include "packages/treeflowmanager/flow/FlowManager.h"

#include <gtest/gtest.h>

namespace FlowTesting
{

// Writes down each step of its state, and fails where it is told to.
class Recorder : public Flow::FlowStateBehaviour
{
public:
    static std::string& Log();

    std::string m_failure;   // "push Shop", ...
    std::string m_interrupt; // The trigger that it raises there instead of an error.

    Engine::Task<> OnPush(Flow::FlowContext&) override { return Step("push"); }
    Engine::Task<> OnPop(Flow::FlowContext&) override { return Step("pop"); }
    Engine::Task<> OnEnter(Flow::FlowContext&) override { return Step("enter"); }
    Engine::Task<> OnExit(Flow::FlowContext&) override { return Step("exit"); }
    Engine::Task<> OnTriggerToSelf(Flow::FlowContext&) override { return Step("self"); }
    void OnFlowComplete(Flow::FlowContext&) override { Log() += "done "; }

private:
    Engine::Task<> Step(std::string_view step);
};

class TestFlowManager : public Flow::FlowManager
{
public:
    void BeginDisableAllInput() override { ++m_inputBlocks; }
    void EndDisableAllInput() override { --m_inputBlocks; }

    int m_inputBlocks = 0;
};

// Runs a flow out of a file, from its state "Menu".
class FlowTest : public testing::Test
{
protected:
    explicit FlowTest(std::map<std::string, std::string, std::less<>> files = {});

    TestFlowManager& Start(Flow::FlowMachine& machine, std::string loadingScreen = {});
    // Until nothing moves. Gives what the states wrote down.
    std::string Rest(TestFlowManager& flow);
    std::string Fire(TestFlowManager& flow, std::string_view trigger)
    {
        flow.Trigger(trigger);
        return Rest(flow);
    }

    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace FlowTesting
