#include "packages/tutorial/manager/TutorialManager.h"

#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/tutorial/LogID.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<TutorialManager> s_manager;
const Engine::RegisteredType<PreferencesTutorialInitialiser> s_initialiser;
} // namespace

void PreferencesTutorialInitialiser::OnWake()
{
    TutorialManager& manager = *TutorialManager::Instance();
    manager.Initialise(
        *m_tutorialData, std::make_unique<PreferencesTutorialSaveSystem>(), *Flow::FlowManager::Instance(),
        *TutorialViewController::Instance());
    manager.Load();
    manager.Activate();
}

void TutorialManager::Initialise(
    const TutorialDataFile& dataFile, std::unique_ptr<ITutorialSaveSystem> saveSystem, Flow::FlowManager& flow,
    TutorialViewController& views)
{
    CleanUpActiveTutorial();
    m_allTutorials.clear();
    for (const Engine::Ref<TutorialData>& data : dataFile.m_allTutorials)
        m_allTutorials.push_back(std::make_unique<TutorialLogic>(*this, *data));
    m_saveSystem = std::move(saveSystem);
    m_flow = &flow;
    m_views = &views;
}

// ---- Running -------------------------------------------------------------------------------------------------------

void TutorialManager::OnUpdate()
{
    if (!IsActive())
        return;
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
    {
        if (tutorial.get() != m_activeTutorial && tutorial->CheckSkipConditions())
        {
            tutorial->MarkComplete();
            SaveTutorialState(*tutorial);
        }
        else if (!m_activeTutorial && tutorial->CheckStartConditions())
            Run(*tutorial);
    }
}

void TutorialManager::Run(TutorialLogic& tutorial)
{
    m_activeTutorial = &tutorial;
    m_activeTutorialEnded = tutorial.OnComplete().Add([this] { OnActiveTutorialEnded(); });
    tutorial.StartTutorial();
}

void TutorialManager::OnActiveTutorialEnded()
{
    const TutorialLogic& ended = *m_activeTutorial;
    CleanUpActiveTutorial();
    SaveTutorialState(ended);
}

void TutorialManager::CleanUpActiveTutorial()
{
    TutorialLogic* const tutorial = std::exchange(m_activeTutorial, nullptr);
    if (!tutorial)
        return;
    tutorial->OnComplete().Remove(m_activeTutorialEnded);
    tutorial->TidyUp();
}

// ---- What the player has been through ------------------------------------------------------------------------------

TutorialLogic& TutorialManager::Get(std::string_view tutorialId) const
{
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        if (tutorial->TutorialId() == tutorialId)
            return *tutorial;
    throw std::out_of_range("There is no tutorial '" + std::string(tutorialId) + "'");
}

bool TutorialManager::IsTutorialFinished(std::string_view tutorialId) const
{
    return IsActive() && std::ranges::any_of(
                             m_allTutorials, [tutorialId](const auto& tutorial)
                             { return tutorial->TutorialId() == tutorialId && tutorial->IsCompleted(); });
}

void TutorialManager::Load()
{
    if (!m_saveSystem)
        return Core::Log::Error(LogID::TUTORIAL, "Unable to load state for TutorialManager - no SaveSystem linked!");
    CleanUpActiveTutorial();
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        if (m_saveSystem->IsTutorialCompleted(tutorial->TutorialId()))
            tutorial->MarkComplete();
        else
            tutorial->Reset();
}

void TutorialManager::UpdateTutorialStates() const
{
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        tutorial->UpdateActionStates(m_saveSystem->IsTutorialCompleted(tutorial->TutorialId()));
}

void TutorialManager::MarkAndSaveCompleted(std::string_view tutorialId)
{
    TutorialLogic& tutorial = Get(tutorialId);
    tutorial.MarkComplete();
    SaveTutorialState(tutorial);
}

void TutorialManager::ResetTutorial(std::string_view tutorialId)
{
    TutorialLogic& tutorial = Get(tutorialId);
    if (&tutorial == m_activeTutorial)
        CleanUpActiveTutorial();
    tutorial.Reset();
    SaveTutorialState(tutorial);
}

void TutorialManager::ResetAll(bool save)
{
    CleanUpActiveTutorial();
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        tutorial->Reset();
    if (save)
        BulkSaveAll();
}

void TutorialManager::ResetUnsaved()
{
    CleanUpActiveTutorial();
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        if (tutorial->CurrentState() == TutorialStates::UnsavedComplete)
            tutorial->Reset();
}

void TutorialManager::Skip()
{
    CleanUpActiveTutorial();
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        tutorial->MarkComplete();
    BulkSaveAll();
}

// ---- Saving --------------------------------------------------------------------------------------------------------

void TutorialManager::SaveTutorialState(const TutorialLogic& tutorial) const
{
    if (m_saveSystem)
        m_saveSystem->SaveTutorialState(tutorial.TutorialId(), tutorial.CurrentState() == TutorialStates::Completed);
}

void TutorialManager::BulkSaveAll() const
{
    if (!m_saveSystem)
        return;
    m_saveSystem->BeginBulkSave();
    for (const std::unique_ptr<TutorialLogic>& tutorial : m_allTutorials)
        SaveTutorialState(*tutorial);
    m_saveSystem->EndBulkSave();
}

void TutorialManager::Describe(Engine::TypeBuilder<TutorialManager>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&TutorialManager::m_isEnabled>();
}

void PreferencesTutorialInitialiser::Describe(Engine::TypeBuilder<PreferencesTutorialInitialiser>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&PreferencesTutorialInitialiser::m_tutorialData>();
}

} // namespace Tutorial
