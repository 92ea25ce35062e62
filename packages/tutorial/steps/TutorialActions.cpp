/*
 * Runs a tutorial's steps in two ways. An instant step does its work and reports Finished within
 * the same call, while a coroutine step reports it only when its routine has run to the end.
 */
#include "packages/tutorial/steps/TutorialActions.h"

#include "engine/objects/Values.h"
#include "packages/tutorial/manager/TutorialManager.h"

namespace Tutorial
{

void AInstantAction::Perform(TutorialManager& manager)
{
    PerformInstant(manager);
    Finished();
}

void ACoroutineAction::Perform(TutorialManager& manager)
{
    m_routine = manager.StartRoutine(PerformAndFinish(manager));
}

Engine::Routine ACoroutineAction::PerformAndFinish(TutorialManager& manager)
{
    // Waits for the step's own routine, so one that TidyUp stops midway never gets to Finished.
    co_yield PerformRoutine(manager);
    Finished();
}

Engine::GameObject& ATutorialTargetAction::GetTarget() const
{
    // The false has a missing target logged before the throw; one without a transform just throws.
    const ITarget* target = TutorialTargets::GetTarget(m_targetTag, m_targetIndex, false);
    if (!target || !target->Transform())
        throw std::runtime_error("The tutorial's target '" + m_targetTag + "' isn't there");
    return target->Transform()->GetGameObject();
}

void ATutorialTargetAction::Describe(Engine::TypeBuilder<ATutorialTargetAction>& type)
{
    type.Base<ATutorialAction>();
    type.Fields<&ATutorialTargetAction::m_targetTag, &ATutorialTargetAction::m_targetIndex>();
}

} // namespace Tutorial
