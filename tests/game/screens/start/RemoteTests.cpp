#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "services/rooms/server/LocalServer.h"
#include "game/screens/start/GameOnPhone.h"
#include "tests/services/backend/TestBackEnd.h"

#include <regex>

#include <gtest/gtest.h>

namespace Game
{

namespace
{

// A phone that is turned on, with a back-end that may behave badly.
struct Start
{
    // Nobody presses anything.
    bool ReachesMenu()
    {
        m_backEnd.Serve(m_device.m_game.Application());
        m_device.Open();
        for (int frame = 0; frame < 6000 && !IsInMenu(); ++frame)
        {
            m_clock->Advance(std::chrono::milliseconds(17));
            m_rooms.Update();
            m_device.Step();
        }
        return IsInMenu();
    }
    bool IsInMenu()
    {
        return m_device.m_game.Application().Do([this] { return m_device.m_screens.State() == "MainMenu"; });
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Backend::TestBackEnd m_backEnd{*m_clock};
    GameOnPhone m_device{{.m_clock = m_clock, .m_backEnd = m_backEnd.Deployment()}, [this](const std::string&) {
                             return m_rooms.Open();
                         }};
};

using Damage = std::function<std::string(const std::string& text)>;

// Of all texts in a resource of the remote configuration. False when there is no such resource.
bool Change(std::string& answer, std::size_t resource, const Damage& damage)
{
    Engine::JsonValue data = Engine::JSON::Deserialise(answer);
    auto& resources = *(*data.As<Engine::JsonDictionary>())["resources"].As<Engine::JsonList>();
    if (resource >= resources.size())
        return false;
    auto& texts = *(*resources[resource].As<Engine::JsonDictionary>())["key_values"].As<Engine::JsonDictionary>();
    for (Engine::JsonValue& value : texts.Values())
        value = damage(*value.As<std::string>());
    answer = Engine::JSON::Serialise(data);
    return true;
}

} // namespace

TEST(RemoteTest, TheMenuOpensWhateverTheConfigurationSays)
{
    const Damage damages[] = {
        [](const std::string&) { return std::string(R"({"start": "\u", "products": "\u"})"); },
        [](const std::string& text) { return text.substr(0, text.size() / 2); },
        [](const std::string& text)
        { return std::regex_replace(text, std::regex("([:,] ?)[0-9]+"), "$1" + std::string(400, '9')); }};
    for (std::size_t damage = 0; damage < std::size(damages); ++damage)
    {
        bool isThere = true;
        for (std::size_t resource = 0; isThere; ++resource)
        {
            Start start;
            bool isAsked = false;
            start.m_backEnd.m_changesAnswer = [&](std::string_view path, std::string& answer)
            {
                if (path != "/remote_app_config/v2/get")
                    return;
                isAsked = true;
                isThere = Change(answer, resource, damages[damage]);
            };
            EXPECT_TRUE(start.ReachesMenu()) << "damage " << damage << " of resource " << resource;
            ASSERT_TRUE(isAsked);
        }
    }
}

TEST(RemoteTest, SlowAnswersNeedNobodyToPressAButton)
{
    Start start;
    start.m_backEnd.m_delay = 2.2F;
    EXPECT_TRUE(start.ReachesMenu());
}

} // namespace Game
