#include "engine/files/FolderLock.h"
#include "engine/graphics/Image.h"
#include "services/backend/server/LocalServer.h"
#include "tests/apps/play/Played.h"

#include <random>
#include <regex>

namespace
{

// The test's own.
std::string EmptyFolder()
{
    const std::string folder = testing::TempDir() + "played";
    std::filesystem::remove_all(folder);
    return folder;
}

Played Play(const std::string& options, const std::string& script)
{
    return PlayOn("play", options + " --fast", script);
}

// Does what a script in journeys/ says. They take pictures at each station, to be looked at:
// ./play --fast --offscreen 540x1170 --script FILE
void Travel(const std::string& journey, const std::string& options)
{
    SCOPED_TRACE(journey + " " + options);
    const std::string script = Read("tests/apps/play/journeys/" + journey + ".script");
    const Played played = Play(
        "--offscreen 90x160 " + options,
        std::regex_replace(script, std::regex("picture "), "picture " + testing::TempDir() + "journey-"));
    EXPECT_EQ(played.m_exitCode, 0) << played.m_errors;
    EXPECT_EQ(played.m_errors, "");
}

struct Journey
{
    const char* m_name;
    const char* m_options;
};
using Journeys = testing::TestWithParam<Journey>;
using Settings = testing::TestWithParam<const char*>;
using Players = testing::TestWithParam<Journey>;

// What the phone has kept, looked at from outside of the game.
std::string FindFault(const std::string& check, const std::string& file)
{
    const std::string faults = testing::TempDir() + "faults";
    const int status =
        std::system(("python3 tests/apps/play/" + check + " " + file + " > " + faults + " 2>&1").c_str());
    return status == 0 ? "" : Read(faults);
}

// What it has recorded of a new player's run.
std::string FindFaultInEvents(const std::string& dataFolder)
{
    return FindFault("check_events.py", dataFolder + "/phone/analytics.jsonl");
}

} // namespace

TEST(Play, AScriptWatchesAMatchWithoutADisplay)
{
    const std::string picture = testing::TempDir() + "play_picture.png";
    const Played played = Play(
        "--offscreen 90x195 --course ENV_BEACH_01/LEVELS_STRIP_01",
        "wait 12\nwait for state PlayerHittingBall\nwait 2\npicture " + picture);
    EXPECT_EQ(played.m_exitCode, 0) << played.m_errors;
    const auto image = Engine::ReadPng(Read(picture));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->Width(), 90);
    EXPECT_EQ(image->Height(), 195);
    int turf = 0;
    for (int y = 0; y < image->Height(); ++y)
        for (int x = 0; x < image->Width(); ++x)
        {
            const Engine::Colour32 pixel = image->Pixel(x, y);
            turf += pixel.g > pixel.r + 30 && pixel.g > pixel.b + 30;
        }
    EXPECT_GT(turf, 90 * 195 / 10);
}

TEST_P(Journeys, LeadThroughTheGame)
{
    const std::string data = EmptyFolder();
    Travel(GetParam().m_name, GetParam().m_options + (" --data " + data));
    EXPECT_EQ(FindFaultInEvents(data), "");
}

INSTANTIATE_TEST_SUITE_P(
    Play, Journeys,
    testing::Values(
        Journey{"FirstRun", "--cheats"}, Journey{"Chest", "--cheats --returning"},
        Journey{"Collection", "--cheats --returning"}, Journey{"Reminder", "--cheats --returning"},
        Journey{"Replay", "--cheats --returning"}, Journey{"Match", "--returning"}, Journey{"Inbox", "--returning"},
        Journey{"Language", "--returning"}, Journey{"Link", "--returning --link tavelu-parvolo://Join/123456"}),
    [](const auto& test) { return test.param.m_name; });

TEST(Play, FriendsGetAPictureOfTheScene)
{
    const std::string data = EmptyFolder();
    Travel("Share", "--returning --data " + data);
    EXPECT_EQ(FindFault("check_picture.py", data + "/phone/shared/picture.png"), "");
    EXPECT_EQ(Read(data + "/phone/shared/message.txt"), "This is my ball in Riro. Can you beat me? ");
    EXPECT_EQ(FindFaultInEvents(data), "");
}

TEST_P(Settings, LeadEverywhereInAnyScript)
{
    const std::string data = EmptyFolder();
    Travel("Settings", "--returning --data " + data + " --language " + GetParam());
    const std::regex pages("https://go.riro.example/riro/faq\n"
                           "https://support.riro.example[?]\\S+\n"
                           "https://www.riro.example/privacy-policy/\n"
                           "https://support.riro.example/privacy[?]app=\\w+&platform=android&advertisingid="
                           "[-\\w]+&currentid=\\d+\n"
                           "https://go.riro.example/riro/terms\n"
                           "https://games.riro.example/moregames/play[?]games=riro\n");
    const std::string opened = Read(data + "/phone/browser.txt");
    EXPECT_TRUE(std::regex_match(opened, pages)) << opened;
}

INSTANTIATE_TEST_SUITE_P(
    Play, Settings, testing::Values("English", "Arabic", "Japanese"), [](const auto& test) { return test.param; });

TEST(Play, NoAdvertiserKnowsWhoHasWithdrawnConsent)
{
    const std::string data = EmptyFolder();
    const std::string options = "--returning --country DE --data " + data;
    Travel("Consent", options);
    EXPECT_EQ(FindFaultInEvents(data), "");
    EXPECT_EQ(Play("--offscreen 90x160 " + options, "wait for state MainMenu\nwait 3").m_exitCode, 0); // The next day.
    std::string ids; // Of all events, one after the other.
    const std::string events = Read(data + "/phone/analytics.jsonl");
    const std::regex id("\"AdvertizingID\":\"([^\"]*)\"");
    for (std::sregex_iterator found(events.begin(), events.end(), id), end; found != end; ++found)
        ids += (*found)[1] == "null" ? '-' : '+';
    EXPECT_TRUE(std::regex_match(ids, std::regex("[+]{5,}-{5,}"))) << ids;
}

TEST(Play, WhatWasBoughtIsThereOnTheNextDayAndOnTheNextPhone)
{
    const std::string folder = EmptyFolder() + "/";
    const std::pair<const char*, const char*> journeys[] = {
        {"Offer", "phone"}, {"OfferOnTheNextDay", "phone"}, {"OfferOnAnotherPhone", "next-phone"}};
    for (const auto& [name, phone] : journeys)
        Travel(name, "--returning --account " + folder + "account --data " + folder + phone);
}

TEST(Play, WhatCameDueWhileTheGameWasClosedOpensItWhereItLeads)
{
    const std::string data = EmptyFolder();
    std::filesystem::create_directories(data + "/phone");
    std::ofstream(data + "/phone/notices.json")
        << R"({"notices": [{"id": 1, "title": "Play?", "text": "", "time": 1, "link": "tavelu-parvolo://Join/123456"}]})";
    // There is no such room any more.
    const Played played =
        Play("--returning --offscreen 90x160 --data " + data, "press PhoneNotice\npress MessageButton1");
    EXPECT_EQ(played.m_exitCode, 0) << played.m_errors;
}

// To see all that happened: ./play --log with the same options and script.
TEST_P(Players, FindNoDeadEnd)
{
    const std::string script = "play around for 60 without QuitButton PhonePayWithoutMoney\n"
                               "play around to MainMenu in 900 without QuitButton PhonePayWithoutMoney\n"
                               "play around to LobbyUI in 900 without QuitButton PhonePayWithoutMoney\n";
    const std::string options =
        "--offscreen 90x195 --seed " + std::to_string(std::random_device()() % 1'000'000 + 1) + GetParam().m_options;
    SCOPED_TRACE(options + "\n" + script);
    const Played played = Play(options, script);
    EXPECT_EQ(played.m_exitCode, 0);
    // A press that comes while the screens change is refused aloud. One that was meant for the game may also hit
    // the phone's sheet as it opens, and pay without money.
    const std::regex refusal("[^\n]*Cannot trigger new state traversal while one is happening![^\n]*\n"
                             "|[^\n]*purchase fail data is \n\n[^\n]*\n|[^\n]*The card was declined[^\n]*\n");
    EXPECT_EQ(std::regex_replace(played.m_errors, refusal, ""), "");
}

INSTANTIATE_TEST_SUITE_P(
    Play, Players, testing::Values(Journey{"New", ""}, Journey{"Returning", " --returning"}),
    [](const auto& test) { return test.param.m_name; });

// Whose accounts mean nothing to each other.
TEST(Play, EachBackEndHasAProfile)
{
    const Backend::LocalServer server(Backend::ServerSettings{});
    const std::string deployment = testing::TempDir() + "deployment.json";
    server.Deployment().Write(deployment);
    const std::string options = "--offscreen 90x195 --returning --data " + testing::TempDir() + "players";
    for (const std::string& backEnd : {std::string(), " --backend " + deployment, std::string()})
        EXPECT_EQ(Play(options + backEnd, "wait for state MainMenu").m_exitCode, 0) << backEnd;
}

TEST(Play, FaultsAreToldInALine)
{
    const Played confused = Play("--offscreen 90x195", "wait 0.1\njump");
    EXPECT_EQ(confused.m_exitCode, 1);
    EXPECT_EQ(confused.m_errors, "play: Line 2: nobody can 'jump'\n");

    for (const auto& [option, fault] :
         {std::pair("--course ENV_BEACH_01/LEVELS_BOG_01", "there is no level LEVELS_BOG_01"),
          std::pair("--backend nowhere.json", "The deployment file nowhere.json can't be read")})
    {
        const Played lost = Play(std::string("--offscreen 90x195 ") + option, "wait 0.1");
        EXPECT_EQ(lost.m_exitCode, 1);
        EXPECT_EQ(lost.m_errors, std::string("play: ") + fault + "\n");
    }

    const std::string data = EmptyFolder();
    std::filesystem::create_directories(data);
    const Engine::FolderLock firstWindow(data);
    const Played second = Play("--offscreen 90x195 --data " + data, "wait 0.1");
    EXPECT_EQ(second.m_exitCode, 1);
    EXPECT_EQ(second.m_errors, "play: this player is playing already; --data FOLDER is for another one\n");

    const Played cut =
        Play("--offscreen 90x195 --returning", "wait for state MainMenu\nkey Escape\npress QuitButton\nwait 5");
    EXPECT_EQ(cut.m_exitCode, 1);
    EXPECT_EQ(cut.m_errors, "play: The game has quit before the script was through\n");

    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    const Played blind = Play("", "wait 0.1");
    EXPECT_EQ(blind.m_exitCode, 1);
    EXPECT_TRUE(blind.m_errors.starts_with("There is no display")) << blind.m_errors;
    EXPECT_NE(blind.m_errors.find("./simulate"), std::string::npos) << blind.m_errors;
    EXPECT_EQ(std::ranges::count(blind.m_errors, '\n'), 1) << blind.m_errors;
}
