#pragma once

#include "packages/tutorial/data/TutorialData.h"

namespace Tutorial
{

enum class TutorialStates : int
{
    Idle, // Waits for its conditions.
    Running,
    UnsavedComplete, // Until the game ends.
    Completed
};

// How far one tutorial is.
class TutorialLogic
{
public:
    TutorialLogic(TutorialManager& manager, const TutorialData& data) : m_manager(manager), m_data(&data) {}

    const std::string& TutorialId() const { return m_data->TutorialId(); }
    TutorialStates CurrentState() const { return m_currentState; }
    bool IsCompleted() const { return m_currentState >= TutorialStates::UnsavedComplete || !m_data->m_isEnabled; }
    Engine::Event<>& OnComplete() { return m_onComplete; }

    bool CheckStartConditions() const { return CanStart() && AllConditionsMet(m_data->m_conditions); }
    bool CheckSkipConditions() const
    {
        return CanStart() && !m_data->m_skipConditions.empty() && AllConditionsMet(m_data->m_skipConditions);
    }

    // Steps that take no time are all over when this returns, and so may be the tutorial.
    void StartTutorial();
    // Leaves the step that it is at.
    void TidyUp();

    // One that runs goes on.
    void MarkComplete() { m_currentState = TutorialStates::Completed; }
    void Reset() { m_currentState = TutorialStates::Idle; }
    void UpdateActionStates(bool isComplete) const;

private:
    bool CanStart() const { return m_data->m_isEnabled && m_currentState == TutorialStates::Idle; }
    bool AllConditionsMet(const std::vector<Engine::Ref<ATutorialCondition>>& conditions) const;
    void StartNextAction();
    void CompleteTutorial();

    TutorialManager& m_manager;
    Engine::Ref<const TutorialData> m_data;
    TutorialStates m_currentState = TutorialStates::Idle;
    std::size_t m_nextAction = 0;
    Engine::Ref<ATutorialAction> m_currentAction;
    Engine::HandlerId m_stepCompleted;
    Engine::Event<> m_onComplete;
};

} // namespace Tutorial
