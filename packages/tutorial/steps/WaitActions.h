/*
 * Declares the steps that do nothing but wait. Each supplies a routine and the fields that say how
 * long it waits, while ACoroutineAction starts the routine, finishes the step after it and stops
 * it when the step is left early.
 */
#pragma once

#include "engine/text/EnumNames.h"
#include "packages/tutorial/steps/TutorialActions.h"

namespace Tutorial
{

class SimpleCoroutineAction : public ACoroutineAction
{
public:
    enum class CoroutineTypes : int
    {
        None, // Doesn't wait.
        WaitForEndOfFrame,
        WaitForNextFrame
    };
    CoroutineTypes m_type = CoroutineTypes::None;

    static void Describe(Engine::TypeBuilder<SimpleCoroutineAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
};
constexpr auto EnumNames(SimpleCoroutineAction::CoroutineTypes)
{
    using Types = SimpleCoroutineAction::CoroutineTypes;
    // Goes from the first value to the last, so a value added at the end must become the new upper
    // bound.
    return Engine::NamesBetween<Types::None, Types::WaitForNextFrame>();
}

class WaitForFramesAction : public ACoroutineAction
{
public:
    // With 0 or less the step ends without a wait.
    int m_frames = 1;

    static void Describe(Engine::TypeBuilder<WaitForFramesAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
};

class WaitForSecondsAction : public ACoroutineAction
{
public:
    // In seconds; at 0 the wait is over at once.
    float m_duration = 0;
    bool m_realtime = true; // Otherwise the game's time, which may be slowed or stopped.

    static void Describe(Engine::TypeBuilder<WaitForSecondsAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
};

class WaitForConditionAction : public ACoroutineAction
{
public:
    // Must be set before the step runs, as the routine asks it straight away.
    Engine::Ref<ATutorialCondition> m_condition;

    static void Describe(Engine::TypeBuilder<WaitForConditionAction>& type);

protected:
    Engine::Routine PerformRoutine(TutorialManager& manager) override;
};

} // namespace Tutorial
