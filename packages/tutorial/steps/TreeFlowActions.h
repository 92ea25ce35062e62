#pragma once

#include "engine/text/EnumNames.h"
#include "packages/treeflowmanager/flow/FlowManager.h"
#include "packages/tutorial/steps/TutorialActions.h"

namespace Tutorial
{

// A moment in the change of screens.
enum class TreeFlowConditionType : int
{
    ScreenLoaded,  // The loading screen may still be leaving.
    ScreenVisible, // Nothing moves.
    LoadingStarted // The loading screen isn't just coming.
};
constexpr auto EnumNames(TreeFlowConditionType)
{
    return Engine::NamesBetween<TreeFlowConditionType::ScreenLoaded, TreeFlowConditionType::LoadingStarted>();
}
bool IsMet(TreeFlowConditionType type, const Flow::FlowManager& flow);

// Met when the player is on that screen.
class TreeFlowCondition : public ATutorialCondition
{
public:
    std::string m_flowState;
    TreeFlowConditionType m_type = TreeFlowConditionType::ScreenLoaded;

    bool IsConditionMet(const TutorialManager& manager) const override;
    static void Describe(Engine::TypeBuilder<TreeFlowCondition>& type);
};

class WaitForTreeFlowTransitionStateAction : public ACoroutineAction
{
public:
    TreeFlowConditionType m_type = TreeFlowConditionType::ScreenLoaded;

    static void Describe(Engine::TypeBuilder<WaitForTreeFlowTransitionStateAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
};

// Fires a trigger, if nothing moves, and waits.
class TreeFlowTriggerAction : public WaitForTreeFlowTransitionStateAction
{
public:
    std::string m_flowTrigger;

    static void Describe(Engine::TypeBuilder<TreeFlowTriggerAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
};

// Waits until the player fires a trigger. The next step comes before that trigger's transition.
class WaitForTreeFlowTriggerAction : public ATutorialAction
{
public:
    std::string m_fromState;
    std::string m_trigger; // Empty: any.

    void Perform(TutorialManager& manager) override;
    void TidyUp() override;
    static void Describe(Engine::TypeBuilder<WaitForTreeFlowTriggerAction>& type);

private:
    Engine::Ref<Flow::FlowManager> m_flow; // While it waits.
    Engine::HandlerId m_triggerSearch;
};

// Lets one of the player's triggers lead elsewhere.
class OverrideTreeFlowTriggerAction : public ACoroutineAction
{
public:
    struct Trigger
    {
        std::string m_fromState;
        Flow::FlowTriggerOverride m_overrideTrigger; // For the trigger of its own name.

        void Visit(Engine::Archive& archive);
    };
    std::vector<Trigger> m_triggers; // The first one that fits counts.

    void TidyUp() override;
    static void Describe(Engine::TypeBuilder<OverrideTreeFlowTriggerAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
    // What the other screen is opened with.
    virtual Flow::UserData GetContext() const { return {}; }

private:
    std::optional<Flow::FlowTriggerOverride>
    TriggerSearchMethod(std::string_view trigger, const Flow::FlowState* origin, Flow::FlowContext& context);

    bool m_finished = false;
    Engine::Ref<Flow::FlowManager> m_flow; // While it waits.
    Engine::HandlerId m_triggerSearch;
};

} // namespace Tutorial
