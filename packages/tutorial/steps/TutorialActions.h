#pragma once

#include "engine/objects/Component.h"
#include "packages/tutorial/data/TutorialData.h"
#include "packages/tutorial/view/TutorialTargets.h"

namespace Tutorial
{

// A step that is over within the call.
class AInstantAction : public ATutorialAction
{
public:
    void Perform(TutorialManager& manager) final;

protected:
    virtual void PerformInstant(TutorialManager& manager) = 0;
};

// A step that waits. One that is left early waits no longer.
class ACoroutineAction : public ATutorialAction
{
public:
    void Perform(TutorialManager& manager) final;
    void TidyUp() override { m_routine.Stop(); }

protected:
    virtual Engine::Routine PerformRoutine(TutorialManager& manager) = 0;

private:
    Engine::Routine PerformAndFinish(TutorialManager& manager);

    Engine::RoutineHandle m_routine;
};

// A step that does something to a target.
class ATutorialTargetAction : public AInstantAction
{
public:
    std::string m_targetTag;
    int m_targetIndex = -1; // For an array element.

    static void Describe(Engine::TypeBuilder<ATutorialTargetAction>& type);

protected:
    // A std::runtime_error when there is none; the tutorial then stays where it is.
    Engine::GameObject& GetTarget() const;
};

} // namespace Tutorial
