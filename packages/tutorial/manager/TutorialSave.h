#pragma once

#include <map>
#include <string>

namespace Tutorial
{

// Remembers which tutorials the player has been through.
class ITutorialSaveSystem
{
public:
    virtual ~ITutorialSaveSystem() = default;

    virtual void SaveTutorialState(const std::string& tutorialId, bool isComplete) = 0;
    // What is saved between these two reaches the disk together.
    virtual void BeginBulkSave() = 0;
    virtual void EndBulkSave() = 0;
    virtual bool IsTutorialCompleted(const std::string& tutorialId) const = 0;
};

// In the preferences.
class PreferencesTutorialSaveSystem : public ITutorialSaveSystem
{
public:
    void SaveTutorialState(const std::string& tutorialId, bool isComplete) override;
    void BeginBulkSave() override { m_isBulkOperation = true; }
    void EndBulkSave() override;
    bool IsTutorialCompleted(const std::string& tutorialId) const override;

private:
    bool m_isBulkOperation = false;
    std::map<std::string, int, std::less<>> m_unwritten; // By their keys.
};

} // namespace Tutorial
