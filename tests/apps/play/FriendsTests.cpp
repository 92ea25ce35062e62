#include "engine/text/Format.h"
#include "tests/apps/play/Played.h"
#include "tools/servers/ServerProcess.h"

#include <chrono>
#include <future>

using namespace std::chrono_literals;

namespace
{

// How many seconds into the match each of them puts the phone aside.
struct Absences
{
    const char* m_name;
    float m_host;
    float m_friend;
};

// Three friends with a phone each, in real time, with the servers' programs between them.
class Friends : public testing::TestWithParam<Absences>
{
protected:
    // Sanitisers make phones so slow on a busy machine that the others go on without them.
    void SetUp() override
    {
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
        GTEST_SKIP() << "The release plays it";
#endif
    }
    ~Friends() override { std::filesystem::remove_all(m_folder); }

    std::future<Played> PickUp(const std::string& name, const std::string& options, const std::string& script) const
    {
        const std::string all = Engine::Format(
            "--offscreen 90x160 --returning --name {0} --data {1}{0} --server localhost:{2} "
            "--backend {1}back-end/deployment.json {3}",
            name, m_folder, m_rooms.Place(), options);
        return std::async(std::launch::async, PlayOn, name, all, script);
    }

    const std::string m_folder = testing::TempDir() + "friends/";
    const Tools::ServerProcess m_rooms{"room_server", {"--port", "0"}};
    const Tools::ServerProcess m_backEnd{"backend", {"--port", "0", "--data", m_folder + "back-end"}};
};

// The settings open only where nothing lies over the match.
constexpr const char* SeeMatch = "wait for state PlayerHittingBall in 1\n"
                                 "press SettingsButton\n"
                                 "wait for state Settings\n";

std::string BeAway(float moment)
{
    return Engine::Format(
        "wait for state PlayerHittingBall in 60\n"
        "wait {0}\n"
        "leave for 12\n"
        "wait 9\n"
        "{1}",
        moment, SeeMatch);
}

} // namespace

TEST_P(Friends, WhoPlaysOnKeepsTheMatchWhileTheOthersAreAway)
{
    const auto [name, hostLeaves, friendLeaves] = GetParam();
    std::future<Played> host = PickUp(
        "Ann", "",
        Engine::Format(
            "wait for state MainMenu in 60\n"
            "press FriendsButton\n"
            "press CreateButton\n"
            "press ShareButton\n"
            "press SendButton\n"
            "press PhoneShare\n"
            "press JoinFriendsPopup/Popup/Card/CloseButton\n"
            "wait for file {0}Ben.png in 100\n"
            "wait for file {0}Cleo.png in 100\n"
            "press StartButton\n"
            "{1}",
            m_folder, BeAway(hostLeaves)));
    const std::string message = m_folder + "Ann/phone/shared/message.txt";
    while (!std::filesystem::exists(message) && host.wait_for(50ms) != std::future_status::ready)
        ;
    const std::string invitation = Read(message);
    const std::string link = "--link tavelu-parvolo://Join/" + invitation.substr(invitation.rfind('=') + 1);

    const auto join = [&](const std::string& friendsName, const std::string& script)
    {
        const std::string arrival = "wait for state LobbyUI in 60\npicture " + m_folder + friendsName + ".png\n";
        return PickUp(friendsName, link, arrival + script);
    };
    std::future<Played> second = join("Ben", BeAway(friendLeaves));
    std::future<Played> third = join(
        "Cleo", Engine::Format(
                    "wait for state PlayerHittingBall in 60\n"
                    "wait 15\n"
                    "{0}"
                    "wait 12 # For the others.\n",
                    SeeMatch));
    for (std::future<Played>* phone : {&host, &second, &third})
    {
        const Played played = phone->get();
        EXPECT_EQ(played.m_exitCode, 0) << played.m_errors;
        EXPECT_EQ(played.m_errors, "");
    }
}

INSTANTIATE_TEST_SUITE_P(
    Play, Friends, testing::Values(Absences{"TheHostFirst", 0, 1}, Absences{"TheHostLast", 1, 0}),
    [](const auto& test) { return test.param.m_name; });
