#pragma once

#include "packages/core/singletons/Singleton.h"
#include "packages/treeflowmanager/flow/FlowManager.h"
#include "packages/tutorial/manager/TutorialLogic.h"
#include "packages/tutorial/manager/TutorialSave.h"
#include "packages/tutorial/view/TutorialViewController.h"

#include <memory>

namespace Tutorial
{

// Runs tutorials out of data, one at a time: each frame it looks which of them may begin, or need not run at all.
class TutorialManager : public Core::Singleton<TutorialManager>
{
public:
    static constexpr int ExecutionOrder = -31000;

    bool m_isEnabled = true;

    // What the steps act on. Both have to outlive it.
    void Initialise(
        const TutorialDataFile& dataFile, std::unique_ptr<ITutorialSaveSystem> saveSystem, Flow::FlowManager& flow,
        TutorialViewController& views);
    Flow::FlowManager& Flow() const { return *m_flow; }
    TutorialViewController& Views() const { return *m_views; }

    // Until it is activated, and while it isn't, no tutorial begins. One that runs goes on.
    void Activate() { m_isActive = true; }
    bool Deactivate() { return std::exchange(m_isActive, false); } // Whether it was active.
    bool IsActive() const { return m_isActive && m_isEnabled; }
    bool IsInTutorial() const { return IsActive() && m_activeTutorial; }
    bool IsTutorialFinished(std::string_view tutorialId) const; // False for all while it isn't active.

    // ---- Changing what the player has been through. An unknown tutorial is a std::out_of_range ----------------------

    // Ends the running tutorial and takes all states from the save system.
    void Load();
    // Tells the steps of all tutorials what is saved.
    void UpdateTutorialStates() const;
    // One that runs goes on.
    void MarkAndSaveCompleted(std::string_view tutorialId);
    void ResetTutorial(std::string_view tutorialId);
    void ResetAll(bool save);
    // Those that may run again another day may do so now.
    void ResetUnsaved();
    // Completes all.
    void Skip();

    void BulkSaveAll() const;
    void StartBulkSave() const { m_saveSystem->BeginBulkSave(); }
    void EndBulkSave() const { m_saveSystem->EndBulkSave(); }

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<TutorialManager>& type);

private:
    TutorialLogic& Get(std::string_view tutorialId) const;
    void Run(TutorialLogic& tutorial);
    void OnActiveTutorialEnded();
    void CleanUpActiveTutorial();
    void SaveTutorialState(const TutorialLogic& tutorial) const;

    std::vector<std::unique_ptr<TutorialLogic>> m_allTutorials; // In the order of their file.
    TutorialLogic* m_activeTutorial = nullptr;
    Engine::HandlerId m_activeTutorialEnded;
    bool m_isActive = false;
    std::unique_ptr<ITutorialSaveSystem> m_saveSystem;
    Flow::FlowManager* m_flow = nullptr;
    TutorialViewController* m_views = nullptr;
};

// Starts the tutorials of a file, from a scene that lies over the game's flow and its overlay.
class PreferencesTutorialInitialiser : public Engine::Component
{
public:
    Engine::Ref<TutorialDataFile> m_tutorialData;

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<PreferencesTutorialInitialiser>& type);
};

} // namespace Tutorial
