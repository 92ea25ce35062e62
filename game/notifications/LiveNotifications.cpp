#include "game/notifications/LiveNotifications.h"

#include "engine/time/Clock.h"
#include "game/economy/ChestManager.h"
#include "game/player/NUFManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/orvane/users/DeviceService.h"

namespace Game
{

using Engine::DateTime;
using Notifications::ANotification;

namespace
{

DateTime In(std::chrono::milliseconds time)
{
    return Engine::Clock::Current().UtcNow().AddTicks(time.count() * DateTime::TicksPerMillisecond);
}

// In the player's language, as it is when they leave.
class GameNotification : public ANotification
{
public:
    GameNotification(int id, std::string_view key) : m_id(id), m_key("notifs." + std::string(key)) {}

    int NotificationId() const override { return m_id; }
    std::string Title() const override { return Translate("_title"); }
    std::string Body() const override { return Translate("_desc"); }
    std::string DeepLink() const override { return "tavelu-parvolo://"; } // Wherever the player was.

private:
    std::string Translate(const char* part) const
    {
        return Localisation::LocalisationManager::Instance()->Translate(m_key + part);
    }

    int m_id;
    std::string m_key;
};

class ChestReadyNotification : public GameNotification
{
public:
    explicit ChestReadyNotification(const ChestManager& chests) : GameNotification(0, "chest_open"), m_chests(chests) {}

    bool ShouldShow() const override { return m_chests.HasRunningTracker(); }
    DateTime NotificationTimeUTC() const override { return In(m_chests.NextTrackerExpiryTime().value()); }

private:
    const ChestManager& m_chests;
};

class ComeBackNotification : public GameNotification
{
public:
    ComeBackNotification(int id, std::string_view key, int days) : GameNotification(id, key), m_days(days) {}

    bool ShouldShow() const override { return true; }
    DateTime NotificationTimeUTC() const override { return In(std::chrono::hours(24 * m_days)); }

private:
    int m_days;
};

// Another one at another time.
class TestNotification : public ANotification
{
public:
    TestNotification(std::unique_ptr<ANotification> toTest, std::chrono::seconds delay)
        : m_toTest(std::move(toTest)),
          m_delay(delay)
    {
    }

    bool ShouldShow() const override { return true; }
    DateTime NotificationTimeUTC() const override { return In(m_delay); }
    int NotificationId() const override { return m_toTest->NotificationId(); }
    std::string Title() const override { return m_toTest->Title(); }
    std::string Body() const override { return m_toTest->Body(); }
    std::string DeepLink() const override { return m_toTest->DeepLink(); }

private:
    std::unique_ptr<ANotification> m_toTest;
    std::chrono::seconds m_delay;
};

std::vector<std::unique_ptr<ANotification>> PopulateNotifications(const ChestManager& chests)
{
    std::vector<std::unique_ptr<ANotification>> notifications;
    notifications.push_back(std::make_unique<ChestReadyNotification>(chests));
    notifications.push_back(std::make_unique<ComeBackNotification>(1, "1day", 1));
    notifications.push_back(std::make_unique<ComeBackNotification>(2, "3days", 3));
    notifications.push_back(std::make_unique<ComeBackNotification>(3, "7days", 7));
    return notifications;
}

} // namespace

Engine::Task<bool> LiveNotifications::Initialise(NUFManager& /*newUsers*/, ChestManager& chests)
{
    if (!m_manager)
    {
        m_manager.emplace(m_phonePermissions, m_messaging);
        m_manager->DeviceRegistered.Add([](const std::string& token) { Orvane::PushToken::Current().Set(token); });
    }
    m_chests = &chests;
    m_manager->Initialise(PopulateNotifications(chests));
    co_return true;
}

bool LiveNotifications::ShouldAskForPermissions()
{
    constexpr int FirstPart = NUFManager::SECOND_MENU;
    if (m_hasAsked || m_manager->m_permissions.HasAsked() || NUFManager::GetCurrentPart() < FirstPart)
        return false;
    Core::Log::Info(LogID::UI, "Asking for notification permissions.");
    return m_hasAsked = true;
}

void LiveNotifications::RequestPermissionForNotifications()
{
    m_manager->m_permissions.RequestNotificationPermissions().Forget();
}

std::vector<UI::Cheat> LiveNotifications::Cheats()
{
    return {{{"Remind soon", "Phone/Notifications"}, [this] { return TestNotifications(); }}};
}

// Until the game starts anew.
std::string LiveNotifications::TestNotifications()
{
    if (!m_manager)
        return "The game has to start first";
    std::chrono::seconds delay(0);
    std::vector<std::unique_ptr<ANotification>> notifications = PopulateNotifications(*m_chests);
    for (std::unique_ptr<ANotification>& notification : notifications)
        notification = std::make_unique<TestNotification>(std::move(notification), delay += std::chrono::seconds(15));
    m_manager->Initialise(std::move(notifications));
    return "Leave the game for a minute";
}

} // namespace Game
