#pragma once

#include "game/cloudsave/ICloudSaveScreens.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

// The game as cloud saves meet it: its progress is the application's whole save.
class RiroCloudSaveFactory : public CloudSave::ICloudSaveFactory
{
public:
    // They have to outlive it.
    explicit RiroCloudSaveFactory(ICloudSaveScreens& screens) : m_screens(screens) {}

    // Where the player is signed in. A state without an account is none.
    Orvane::OrvaneManager* m_orvane = nullptr;

    std::unique_ptr<CloudSave::ICloudSaveIdentifier> CreateIdentifierFromGame() const override;
    std::unique_ptr<CloudSave::ICloudSaveIdentifier> CreateBlankIdentifier() const override;
    std::vector<std::uint8_t> GetCurrentProfileData() const override;
    std::string GetSaveDescription() const override;
    std::string GetAndroidSaveImage() const override;
    std::string GetAndroidPopupTitle() const override;
    bool HasProfile() const override;
    bool HasProgress(const std::vector<std::uint8_t>& profileData) const override;
    bool CanStartAnew() const override { return m_screens.CanStartAnew(); }
    Engine::Task<bool>
    ShowConflictResolution(const CloudSave::CloudProfile& cloud, std::function<bool()> isStillTheirs) override;
    void LoadProfile(const std::vector<std::uint8_t>& profileData) override;
    void ChangePlayer(const std::vector<std::uint8_t>& formerData) override;
    bool IsOnlineAsFormer() const override;
    void AddOrders(const std::vector<std::uint8_t>& profileData) override;
    Engine::Task<> StartAnew() override { return m_screens.ResetFlowCloudSave(); }

private:
    std::int64_t OrvaneId() const;
    RiroCloudSaveIdentifier Identify() const;

    ICloudSaveScreens& m_screens;
    mutable std::string m_saveImage; // Once it was asked for: it takes as long as some frames.
};

} // namespace Game
