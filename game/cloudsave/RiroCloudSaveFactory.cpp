#include "game/cloudsave/RiroCloudSaveFactory.h"

#include "engine/async/FrameLoop.h"
#include "engine/graphics/Sprite.h"
#include "engine/scenes/Assets.h"
#include "engine/time/Clock.h"
#include "game/economy/PaidOrders.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/cloudsave/CloudSaveManager.h"
#include "packages/cloudsave/OtherPeople.h"
#include "packages/core/application/SessionManager.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

namespace Game
{

using CloudSave::ICloudSaveIdentifier;
using Engine::Task;

namespace
{

constexpr const char* StreamName = "cloud save";

// Empty where the player hasn't begun yet.
Core::KVSDictionary ReadProfile(const std::vector<std::uint8_t>& profileData)
try
{
    const Core::KeyValueSaveMemoryStream stream(StreamName, profileData);
    return Core::KeyValueSave::PeekChunkFromFile(stream, PlayerProfile::PLAYER_PROFILE_CHUNK);
}
catch (const Core::KVSChunkNotFoundException&)
{
    return {};
}

// What is about this phone, not about the player.
bool BelongsToPhone(std::string_view key)
{
    return CloudSave::CloudSaveManager::IsOwnKey(key) || key.starts_with("Notifications.") ||
           key == Core::SessionManager::SessionCountKey;
}

} // namespace

std::int64_t RiroCloudSaveFactory::OrvaneId() const
{
    const auto* users = m_orvane ? m_orvane->GetService<Orvane::UserService>() : nullptr;
    return users && users->CurrentUser() ? users->CurrentUser()->m_orvaneId : 0;
}

RiroCloudSaveIdentifier RiroCloudSaveFactory::Identify() const
{
    RiroCloudSaveIdentifier identifier;
    identifier.PopulateValuesFromGame(OrvaneId());
    return identifier;
}

std::unique_ptr<ICloudSaveIdentifier> RiroCloudSaveFactory::CreateIdentifierFromGame() const
{
    return OrvaneId() != 0 ? std::make_unique<RiroCloudSaveIdentifier>(Identify()) : nullptr;
}

std::unique_ptr<ICloudSaveIdentifier> RiroCloudSaveFactory::CreateBlankIdentifier() const
{
    return std::make_unique<RiroCloudSaveIdentifier>();
}

std::vector<std::uint8_t> RiroCloudSaveFactory::GetCurrentProfileData() const
{
    Core::KeyValueSaveMemoryStream stream(StreamName);
    Core::DefaultSave::Instance().SaveTo(stream);
    return CloudSave::OtherPeople::Remove(*stream.Data());
}

std::string RiroCloudSaveFactory::GetSaveDescription() const
{
    return Engine::Format("{0:h:mm:ss d/MM/yyyy}", Engine::Clock::Current().LocalNow());
}

std::string RiroCloudSaveFactory::GetAndroidSaveImage() const
{
    if (!m_saveImage.empty())
        return m_saveImage;
    const auto* cover = Engine::LoadResource<Engine::Sprite>("Pictures/CloudImage/Cover");
    if (const Engine::Image* pixels = cover ? cover->m_texture->Pixels() : nullptr)
        m_saveImage = Engine::WritePng(*pixels);
    return m_saveImage;
}

std::string RiroCloudSaveFactory::GetAndroidPopupTitle() const
{
    return Localisation::LocalisationManager::Instance()->Translate("settings.play_games.load_save");
}

bool RiroCloudSaveFactory::HasProfile() const
{
    return RIROSave::HasAccount() || HasProgress(GetCurrentProfileData());
}

bool RiroCloudSaveFactory::HasProgress(const std::vector<std::uint8_t>& profileData) const
{
    return RIROSave::HasProgress(ReadProfile(profileData));
}

// A popup that goes without a choice, because a link leads elsewhere, say, comes again.
Task<bool>
RiroCloudSaveFactory::ShowConflictResolution(const CloudSave::CloudProfile& cloud, std::function<bool()> isStillTheirs)
{
    const auto& server = dynamic_cast<const RiroCloudSaveIdentifier&>(*cloud.m_cloudIdentifier);
    const auto choice = std::make_shared<std::optional<bool>>();
    const auto choose = [](std::shared_ptr<std::optional<bool>> chosen, bool takesCloud)
    {
        return [chosen = std::move(chosen), takesCloud]
        {
            if (!*chosen)
                *chosen = takesCloud;
        };
    };
    while (!*choice)
    {
        co_await Engine::Until([&] { return m_screens.CanAskForSave() || !isStillTheirs(); });
        if (!isStillTheirs())
            co_return false;
        const RiroCloudSaveIdentifier local = Identify();
        Core::Log::Info(
            LogID::CLOUD_SAVE,
            "RiroCloudSaveFactory: ShowConflictResolution localProfile level {0} gold {1}, serverProfile level {2} "
            "gold {3}",
            local.m_level, local.m_pc, server.m_level, server.m_pc);
        m_screens.AskForSave({server, choose(choice, true), local, choose(choice, false), isStillTheirs});
        co_await Engine::Until([&choice] { return *choice || choice.use_count() == 1; });
    }
    co_return **choice;
}

void RiroCloudSaveFactory::LoadProfile(const std::vector<std::uint8_t>& profileData)
{
    const std::vector<PaidOrder> orders = PaidOrders::GetAll();
    Core::DefaultSave::Instance().LoadFrom(Core::KeyValueSaveMemoryStream(StreamName, profileData), BelongsToPhone);
    PaidOrders::Owe(orders);
}

void RiroCloudSaveFactory::ChangePlayer(const std::vector<std::uint8_t>& formerData)
{
    PaidOrders::LeaveToOthers(PaidOrders::ReadFrom(ReadProfile(formerData)));
    RIROSave::ForgetAccount();
}

bool RiroCloudSaveFactory::IsOnlineAsFormer() const
{
    return OrvaneId() != 0 && !RIROSave::HasAccount();
}

void RiroCloudSaveFactory::AddOrders(const std::vector<std::uint8_t>& profileData)
{
    if (PaidOrders::Owe(PaidOrders::ReadFrom(ReadProfile(profileData))))
        PaidOrders::OnOwed().Raise();
}

} // namespace Game
