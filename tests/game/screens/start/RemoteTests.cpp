#include "engine/device/Device.h"
#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "game/screens/start/GameOnPhone.h"
#include "packages/core/text/GZip.h"
#include "packages/script/Player.h"
#include "packages/ui/text/SmartText.h"
#include "services/rooms/protocol/Messages.h"
#include "services/rooms/server/LocalServer.h"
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
        return Reaches([this] { return m_device.m_screens.State() == "MainMenu"; });
    }
    bool Reaches(const std::function<bool()>& goal)
    {
        Engine::Application& application = m_device.m_game.Application();
        for (int frame = 0; frame < 6000 && !application.Do(goal); ++frame)
        {
            m_clock->Advance(std::chrono::milliseconds(17));
            m_rooms.Update();
            m_device.Step();
        }
        return application.Do(goal);
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Backend::TestBackEnd m_backEnd{*m_clock};
    Rooms::Connector m_connect = [this](const std::string&) { return m_rooms.Open(); };
    GameOnPhone m_device{{.m_clock = m_clock, .m_backEnd = m_backEnd.Deployment()}, [this](const std::string& address) {
                             return m_connect(address);
                         }};
};

// Of a phone that speaks an older protocol to the rooms.
struct OlderLink : Rooms::Link
{
    explicit OlderLink(std::unique_ptr<Link> link) : m_link(std::move(link)) {}

    void Send(std::span<const std::byte> message) override
    {
        std::optional<Rooms::Request> request = Rooms::DecodeRequest(message);
        Rooms::Bytes sent;
        if (auto* greeting = std::get_if<Rooms::Hello>(&request.value()))
            --greeting->m_protocolVersion;
        Rooms::Encode(*request, sent);
        m_link->Send(sent);
    }
    bool Receive(Rooms::Bytes& message) override { return m_link->Receive(message); }
    Rooms::LinkState State() const override { return m_link->State(); }

    const std::unique_ptr<Link> m_link;
};

using Damage = std::function<std::string(const std::string& text)>;

// Tables come packed, and are damaged within.
std::string DamageWithin(const std::string& text, const Damage& damage)
try
{
    return Core::GZipData(damage(Core::DeGZIPData(text)));
}
catch (const std::exception&)
{
    return damage(text);
}

// Of all texts in a resource of the remote configuration. False when there is no such resource.
bool Change(std::string& answer, std::size_t resource, const Damage& damage)
{
    Engine::JsonValue data = Engine::JSON::Deserialise(answer);
    auto& resources = *(*data.As<Engine::JsonDictionary>())["resources"].As<Engine::JsonList>();
    if (resource >= resources.size())
        return false;
    auto& texts = *(*resources[resource].As<Engine::JsonDictionary>())["key_values"].As<Engine::JsonDictionary>();
    for (Engine::JsonValue& value : texts.Values())
        value = DamageWithin(*value.As<std::string>(), damage);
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

TEST(RemoteTest, WhoseGameIsTooOldForTheRoomsIsAskedToUpdateIt)
{
    Start start;
    start.m_connect = [&start](const std::string&) { return std::make_unique<OlderLink>(start.m_rooms.Open()); };
    ASSERT_TRUE(start.ReachesMenu());
    const Engine::Task<> playing =
        start.m_device.m_game.Application().Do([] { return Script::Play(Script::Read("press PlayButton"), {}); });
    EXPECT_TRUE(start.Reaches(
        []
        {
            return std::ranges::any_of(
                Engine::FindObjects<UI::SmartText>(), [](const UI::SmartText* text)
                { return text->GetText() == "Your game is out of date. Please update it."; });
        }));
}

TEST(RemoteTest, ThePhoneMayChangeItsNetworkWhileThePlayerSignsIn)
{
    Start start;
    start.m_device.m_game.Application().Do([] { Engine::Device::Current().m_platform = Engine::Platform::Android; });
    start.m_backEnd.m_delay = 0.3F;
    const auto changeNetwork = []() -> Engine::Task<>
    {
        Engine::Device::Current().m_isConnected = false;
        co_await Engine::DelayRealtime(0.1F);
        Engine::Device::Current().m_isConnected = true;
    };
    start.m_backEnd.m_losesRequest = [&, hasChanged = false](std::string_view path) mutable
    {
        if (path == "/user/login/login" && !std::exchange(hasChanged, true))
            changeNetwork().Forget();
        return false;
    };
    EXPECT_TRUE(start.ReachesMenu());
}

TEST(RemoteTest, SlowAnswersNeedNobodyToPressAButton)
{
    Start start;
    start.m_backEnd.m_delay = 2.2F;
    EXPECT_TRUE(start.ReachesMenu());
}

} // namespace Game
