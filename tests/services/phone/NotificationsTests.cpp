#include "engine/device/DeepLinks.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Find.h"
#include "engine/preferences/Preferences.h"
#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "engine/ui/events/EventSystem.h"
#include "packages/notifications/NotificationManager.h"
#include "packages/ui/text/SmartText.h"
#include "tests/services/phone/PhoneTest.h"

#include <random>
#include <set>

namespace Phones
{

namespace
{

using namespace std::chrono_literals;
using Notifications::ANotification;
using Manner = Answers::Manner;

class Reminder : public ANotification
{
public:
    Reminder(int id, std::chrono::seconds delay, std::string body = "Come back")
        : m_id(id),
          m_delay(delay),
          m_body(body)
    {
    }

    bool ShouldShow() const override { return m_delay != 0s; }
    Engine::DateTime NotificationTimeUTC() const override
    {
        return Engine::Clock::Current().UtcNow().AddTicks(m_delay.count() * Engine::DateTime::TicksPerSecond);
    }
    int NotificationId() const override { return m_id; }
    std::string Title() const override { return "Reminder " + std::to_string(m_id); }
    std::string Body() const override { return m_body.empty() ? throw std::runtime_error("no text") : m_body; }
    std::string DeepLink() const override { return "game://" + std::to_string(m_id); }

private:
    int m_id;
    std::chrono::seconds m_delay;
    std::string m_body;
};

// An application that reminds people.
class Reminding : public Running
{
public:
    explicit Reminding(Phone& phone, const std::filesystem::path& folder = {}, std::chrono::seconds startsAfter = {})
        : Running(phone, folder),
          m_manager(phone.m_permissions, phone.m_messenger)
    {
        Engine::GameObject::Create("Events").AddComponent<Engine::EventSystem>();
        Pass(startsAfter);
        std::vector<std::unique_ptr<ANotification>> reminders;
        reminders.push_back(std::make_unique<Reminder>(1, 24h));
        reminders.push_back(std::make_unique<Reminder>(2, 1h));
        reminders.push_back(std::make_unique<Reminder>(3, 2h, ""));
        reminders.push_back(std::make_unique<Reminder>(4, 0s));
        reminders.push_back(std::make_unique<Reminder>(5, 12s));
        reminders.push_back(std::make_unique<Reminder>(6, 13s));
        m_manager.Initialise(std::move(reminders));
        Step();
    }

    Notifications::NotificationManager m_manager;
};

std::vector<int> Scheduled(const Phone& phone)
{
    std::vector<int> ids;
    for (const Notice& notice : phone.m_notices.Notices())
        ids.push_back(notice.m_id);
    return ids;
}

bool IsShown(std::string_view name)
{
    const auto texts = Engine::FindObjects<UI::SmartText>();
    return std::ranges::any_of(texts, [&](const UI::SmartText* text) { return text->GetText() == name; });
}

} // namespace

TEST_F(PhoneTest, RemindsThoseWhoAreAway)
{
    const PhoneSettings settings{.m_folder = m_folder};
    {
        Phone phone(settings);
        phone.m_permissions.Set(Permissions::Notices, Permissions::State::Granted);
        Reminding application(phone);
        const Engine::ConsoleCapture faults;
        application.Leave(5s);
        EXPECT_TRUE(faults.Contains("no text"));
        EXPECT_EQ(Scheduled(phone), std::vector<int>());
        application.Step(10);
        EXPECT_FALSE(IsShown("Reminder 6"));
        application.Leave(14s);
        application.Step(30);
        EXPECT_TRUE(IsShown("Reminder 6"));
        EXPECT_EQ(Scheduled(phone), std::vector<int>());
        application.Quit();
    }
    Phone phone(settings);
    EXPECT_EQ(Scheduled(phone), (std::vector{6, 2, 1}));
    Reminding nextDay(phone, {}, 23h);
    nextDay.Step(30);
    EXPECT_TRUE(IsShown("Reminder 2"));
    EXPECT_FALSE(IsShown("Reminder 1"));
    nextDay.Do("press PhoneNotice");
    EXPECT_EQ(Engine::DeepLinks::Current().LastUrl(), "game://2");
    EXPECT_FALSE(IsShown("Reminder 2"));
}

TEST_F(PhoneTest, RemindsNobodyWithoutPermission)
{
    Phone phone;
    Reminding application(phone);
    const Engine::ConsoleCapture faults;
    const auto ask = [&](std::string_view script)
    {
        const Engine::Task<bool> asking = application.m_manager.m_permissions.RequestNotificationPermissions();
        if (!script.empty())
            application.Do(script);
        return asking.Result();
    };
    application.Leave(24h);
    application.Step(30);
    EXPECT_FALSE(IsShown("Reminder 2"));
    EXPECT_FALSE(application.m_manager.m_permissions.HasAsked());
    EXPECT_FALSE(ask("press PhoneDontAllow"));
    EXPECT_TRUE(application.m_manager.m_permissions.HasAsked());
    EXPECT_FALSE(ask("key Escape"));
    EXPECT_FALSE(ask("")); // The phone doesn't ask any more.
    phone.m_permissions.Set(Permissions::Notices, Permissions::State::Invalid);
    EXPECT_TRUE(ask("press PhoneAllow"));
    application.Leave(24h);
    application.Step(30);
    EXPECT_TRUE(IsShown("Reminder 2"));
}

TEST_F(PhoneTest, ShowsMessagesFromServers)
{
    Phone phone;
    phone.m_permissions.Set(Permissions::Notices, Permissions::State::Granted);
    Reminding application(phone);
    std::string token;
    application.m_manager.DeviceRegistered.Add([&](const std::string& next) { token = next; });
    const Engine::ConsoleCapture log;
    application.Step(10);
    EXPECT_NE(token, "");
    const std::string first = token;
    phone.m_messenger.RenewToken();
    EXPECT_NE(token, first);
    EXPECT_TRUE(log.Contains("push token"));
    EXPECT_FALSE(log.Contains(token));

    phone.m_messenger.MessageReceived.Raise({.m_id = "a", .m_data = {{"deep_link", "game://silent"}}});
    EXPECT_EQ(Engine::DeepLinks::Current().LastUrl(), "game://silent");
    phone.m_messenger.MessageReceived.Raise(
        {.m_id = "b", .m_data = {{"deep_link", "game://news"}}, .m_notification = {{"News", "Look!"}}});
    application.Step(30);
    application.Do("press PhoneNotice");
    EXPECT_EQ(Engine::DeepLinks::Current().LastUrl(), "game://news");
}

// Whatever fails, changes or is killed meanwhile.
TEST_F(PhoneTest, FollowsTheWantedTopicsInTheEnd)
{
    const std::uint64_t seed = std::random_device()() + 1ULL;
    SCOPED_TRACE(seed);
    Engine::Random random(seed);
    for (int run = 0; run < 25; ++run)
    {
        const std::filesystem::path folder = m_folder / std::to_string(run);
        Phone phone;
        phone.m_permissions.Set(Permissions::Notices, Permissions::State::Granted);
        {
            const Running before(phone, folder);
            Engine::Preferences::Current().SetStrings(
                {{"Tavelu.Notifications.SubscribedTopics", "left,kept"},
                 {"Tavelu.Notifications.PendingTopicChanges", "left,new,news"}});
        }
        for (int start = random.Range(1, 4); start >= 0; --start)
        {
            phone.m_answers[Question::MessagesToken] = {};
            phone.m_answers[Question::MessagesTopics] = {};
            Reminding application(phone, folder);
            const Engine::ConsoleCapture faults;
            for (int change = start > 0 ? random.Range(0, 40) : 0; change > 0; --change)
            {
                phone.m_answers[Question::MessagesToken].m_manner = Manner(random.Range(0, 3));
                phone.m_answers[Question::MessagesTopics] = {Manner(random.Range(0, 2)), random.Range(0.0F, 2.0F)};
                if (random.Range(0, 6) == 0)
                    phone.m_messenger.RenewToken();
                application.Step(random.Range(1, 40));
            }
            if (start == 0)
                application.Step(50);
        }
        const std::vector<std::string> topics = phone.m_messenger.Topics();
        ASSERT_EQ(std::set(topics.begin(), topics.end()), (std::set<std::string>{"kept", "new", "news"})) << run;
    }
}

} // namespace Phones
