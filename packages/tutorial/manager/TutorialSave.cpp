#include "packages/tutorial/manager/TutorialSave.h"

#include "engine/preferences/Preferences.h"

namespace Tutorial
{

namespace
{

std::string KeyOf(const std::string& tutorialId)
{
    return "tutorial." + tutorialId;
}

} // namespace

void PreferencesTutorialSaveSystem::SaveTutorialState(const std::string& tutorialId, bool isComplete)
{
    if (m_isBulkOperation)
        m_unwritten[KeyOf(tutorialId)] = isComplete;
    else
        Engine::Preferences::Current().SetInt(KeyOf(tutorialId), isComplete);
}

void PreferencesTutorialSaveSystem::EndBulkSave()
{
    m_isBulkOperation = false;
    Engine::Preferences::Current().SetInts(std::exchange(m_unwritten, {}));
}

bool PreferencesTutorialSaveSystem::IsTutorialCompleted(const std::string& tutorialId) const
{
    const std::string key = KeyOf(tutorialId);
    const auto unwritten = m_unwritten.find(key);
    return (unwritten != m_unwritten.end() ? unwritten->second : Engine::Preferences::Current().GetInt(key)) > 0;
}

} // namespace Tutorial
