#include "packages/tutorial/manager/TutorialLogic.h"

namespace Tutorial
{

bool TutorialLogic::AllConditionsMet(const std::vector<Engine::Ref<ATutorialCondition>>& conditions) const
{
    return std::ranges::all_of(
        conditions, [this](const auto& condition) { return condition->IsConditionMet(m_manager); });
}

void TutorialLogic::StartTutorial()
{
    m_currentState = TutorialStates::Running;
    m_nextAction = 0;
    StartNextAction();
}

void TutorialLogic::StartNextAction()
{
    if (m_nextAction == m_data->m_actions.size())
        return CompleteTutorial();
    m_currentAction = m_data->m_actions[m_nextAction++];
    m_stepCompleted = m_currentAction->OnComplete().Add(
        [this]
        {
            std::exchange(m_currentAction, nullptr)->OnComplete().Remove(m_stepCompleted);
            StartNextAction();
        });
    m_currentAction->Perform(m_manager);
}

void TutorialLogic::CompleteTutorial()
{
    if (m_currentState != TutorialStates::Completed)
        m_currentState = m_data->m_saveOnComplete ? TutorialStates::Completed : TutorialStates::UnsavedComplete;
    m_onComplete.Raise();
}

void TutorialLogic::TidyUp()
{
    const Engine::Ref<ATutorialAction> action = std::exchange(m_currentAction, nullptr);
    if (!action)
        return;
    action->OnComplete().Remove(m_stepCompleted);
    action->TidyUp();
}

void TutorialLogic::UpdateActionStates(bool isComplete) const
{
    for (const Engine::Ref<ATutorialAction>& action : m_data->m_actions)
        action->OnLoaded(isComplete);
}

} // namespace Tutorial
