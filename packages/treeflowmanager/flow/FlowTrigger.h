#pragma once

#include "packages/treeflowmanager/flow/UserData.h"

#include <optional>
#include <string>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Flow
{

// Leads from the state that owns it, and from all below, to another one.
struct FlowTrigger
{
    std::string m_name;
    std::string m_targetState;              // Empty: the state named like the trigger.
    bool m_triggerParent = false;           // To the owner's parent instead.
    bool m_forceNestedDynamicState = false; // A popup opens on top of what shows, also from within another popup.

    const std::string& TargetState() const { return m_targetState.empty() ? m_name : m_targetState; }

    void Visit(Engine::Archive& archive);
};

// What somebody else makes of a trigger before the flow looks for it.
struct FlowTriggerOverride
{
    std::optional<FlowTrigger> m_trigger = FlowTrigger(); // None: the flow's own, with this loading screen.
    bool m_showLoadingScreen = false;
    std::string m_loadingScreen = {};
};

// A trigger to be fired, with all that goes with it.
struct TriggerCommand
{
    TriggerCommand(std::string trigger, bool showLoadingScreen = false, std::string loadingScreen = {})
        : TriggerCommand(std::move(trigger), UserData(), showLoadingScreen, std::move(loadingScreen))
    {
    }
    TriggerCommand(
        std::string trigger, UserData context, bool showLoadingScreen = false, std::string loadingScreen = {})
        : m_trigger(std::move(trigger)),
          m_context(std::move(context)),
          m_showLoadingScreen(showLoadingScreen),
          m_loadingScreen(std::move(loadingScreen))
    {
    }

    std::string m_trigger;
    UserData m_context;
    bool m_showLoadingScreen;
    std::string m_loadingScreen; // Empty: the first one there is.
};

} // namespace Flow
