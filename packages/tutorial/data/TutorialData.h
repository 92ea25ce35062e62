#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Asset.h"

#include <string>
#include <vector>

namespace Tutorial
{

class TutorialManager;

// One step of a tutorial. Tutorials share their steps, so a step holds nothing between its runs.
class ATutorialAction : public Engine::Asset
{
public:
    // Whoever performs it may go on, within the call or later.
    Engine::Event<>& OnComplete() { return m_onComplete; }

    virtual void Perform(TutorialManager& manager) = 0;
    // Lets go of what the step holds, whether it came to its end or not.
    virtual void TidyUp() {}
    // Tells whether the player has been through the tutorial before.
    virtual void OnLoaded(bool /*isComplete*/) {}

    static void Describe(Engine::TypeBuilder<ATutorialAction>& type) { type.Base<Engine::Asset>(); }

protected:
    void Finished()
    {
        TidyUp();
        m_onComplete.Raise();
    }

private:
    Engine::Event<> m_onComplete;
};

class ATutorialCondition : public Engine::Asset
{
public:
    virtual bool IsConditionMet(const TutorialManager& manager) const = 0;

    static void Describe(Engine::TypeBuilder<ATutorialCondition>& type) { type.Base<Engine::Asset>(); }
};

// A tutorial, known by the asset's name:
//
//     {"asset": {"type": "Tutorial::TutorialData", "name": "FirstStore",
//         "m_conditions": ["Tutorials/InMenu"], "m_actions": ["Tutorials/ShowStore", "Tutorials/WaitForStore"]}}
class TutorialData : public Engine::Asset
{
public:
    std::vector<Engine::Ref<ATutorialCondition>> m_skipConditions; // All of them, if there are any, make it complete.
    std::vector<Engine::Ref<ATutorialCondition>> m_conditions;     // All of them start it.
    std::vector<Engine::Ref<ATutorialAction>> m_actions;           // One after the other.
    bool m_saveOnComplete = true;                                  // Otherwise it may run again another day.
    bool m_isEnabled = true;                                       // Otherwise it never runs, and counts as finished.

    const std::string& TutorialId() const { return Name(); }

    static void Describe(Engine::TypeBuilder<TutorialData>& type);
};

// All tutorials. Where several could start, the first one does.
class TutorialDataFile : public Engine::Asset
{
public:
    std::vector<Engine::Ref<TutorialData>> m_allTutorials;

    static void Describe(Engine::TypeBuilder<TutorialDataFile>& type);
};

} // namespace Tutorial
