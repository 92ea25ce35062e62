#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/AssetSource.h"
#include "engine/text/ParseInteger.h"
#include "game/bots/RIROBotRecorder.h"
#include "game/data/BalancingManager.h"
#include "game/match/GameModeManager.h"
#include "tools/record_bots/Search.h"

#include <iostream>

namespace
{

using namespace Tools;

constexpr int Takes = 6;                     // From each start.
constexpr Game::Frame LongestRecording{300}; // Bots are slower still, and would come too late.

// Misses by a few degrees and a little strength.
Engine::Vector3 Spoil(const Engine::Vector3& shot, Engine::Random& random)
{
    const bool isLeft = random.Next() % 2;
    const float side = random.Range(0.1F, 0.3F) * (isLeft ? 1.0F : -1.0F);
    const Engine::Vector3 across{shot.z, 0, -shot.x};
    return random.Range(0.7F, 0.95F) * (shot + side * across);
}

// People take their time, and need a try or more before they aim well. Nobody should get from the start into the goal:
// the others would be left with no time to follow. Answers whether the recording is of use: this one didn't, by luck,
// and was in time.
bool Record(Practice& practice, Engine::Random& random, Game::RIROBotRecorder& recorder)
{
    constexpr int MostCarelessShots = 2;
    constexpr int ShortestPause = 10; // Frames.
    constexpr int LongestPause = 25;

    const Engine::Vector3 start = practice.GetBall().Body().m_position;
    bool isAtStart = true; // Again, after the water.

    const auto playFrame = [&](const std::optional<Engine::Vector3>& shot = {})
    {
        const Game::PlayerInput input = practice.PlayFrame(shot);
        recorder.AddInput(practice.LastFrame(), input);
    };
    int carelessShots = random.Range(0, MostCarelessShots + 1);
    std::vector<Engine::Vector3> shots;
    while (!practice.IsInGoal())
    {
        for (int pause = random.Range(ShortestPause, LongestPause); pause > 0; --pause)
            playFrame();
        if (shots.empty())
            shots = FindShots(practice, random);
        if (shots.empty())
            return false;

        Engine::Vector3 shot = shots.front();
        isAtStart = Engine::Distance(practice.GetBall().Body().m_position, start) < 1;
        const bool isAce = shots.size() == 1 && isAtStart;
        shots.erase(shots.begin());
        if (isAce || carelessShots > 0)
        {
            --carelessShots;
            shot = Spoil(shot, random);
            shots.clear();
        }
        playFrame(shot);
        while (practice.IsBusy())
            playFrame();
    }
    return !isAtStart && practice.LastFrame() <= LongestRecording;
}

// Once more until it is of use, which some levels seldom allow, and those without a way to the goal never.
void RecordFrom(
    const Game::MatchContent& content, const Game::Level& level, int slot, const std::string& version,
    std::uint64_t& seed)
{
    constexpr int MostTries = 40;

    bool isUseful = false;
    for (int tries = 0; !isUseful; ++tries)
    {
        if (tries == MostTries)
            throw std::runtime_error("no way to the goal was found in time");
        std::cout << Engine::Format("{0} {1}, slot {2}: ", level.m_id, level.m_node, slot) << std::flush;
        Engine::Random random(seed++);
        Practice practice(content, *Game::GameModeManager::Instance(), level, slot);
        Game::RIROBotRecorder recorder;
        recorder.StartRecording({version, level.m_id, std::uint16_t(level.m_node), std::uint16_t(slot)});
        isUseful = Record(practice, random, recorder);
        std::cout << Engine::Format("{0} shots, {1} frames\n", practice.GetBall().m_totalStrokes, practice.LastFrame());
    }
}

// All nodes of a level, or one, whether or not their rows are there: the content's check asks for recordings first.
std::vector<Game::Level> LoadNodes(const std::filesystem::path& folder, const std::filesystem::path& level)
{
    std::vector<Game::Level> nodes;
    for (const auto& file : std::filesystem::directory_iterator(folder))
    {
        const std::filesystem::path name = file.path().stem(); // "LEVELS_STRIP_01.9"
        if (name == level || name.stem() == level)
            if (const auto node = Engine::ParseInteger<int>(name.extension().string().substr(1)))
                nodes.push_back(Game::Level::Load(name.stem().string(), *node));
    }
    if (nodes.empty())
        throw std::runtime_error(folder.string() + " has no level " + level.string());
    return nodes;
}

// Of all levels, or of the one that is named.
void RecordAll(const std::filesystem::path& content, std::uint64_t seed, const std::string& level)
{
    Game::MatchContent match = Game::MatchContent::Load(*Game::BalancingManager::Instance());
    if (!level.empty())
        match.m_levels = LoadNodes(content / "Resources/Levels", level);
    const std::string version =
        Game::BalancingManager::Instance()->GetSettings<Game::BotBalancingSettings>().m_botVersion;
    for (int take = 0; take < Takes; ++take)
    {
        Engine::Device::Current().m_persistentFolder = content / "Bundles/bots" / std::to_string(take);
        for (const Game::Level& node : match.m_levels)
            for (int slot = 0; slot < Game::Level::StartCount; ++slot)
                RecordFrom(match, node, slot, version, seed);
    }
}

} // namespace

int main(int argumentCount, char** arguments)
{
    const auto seed =
        argumentCount == 3 || argumentCount == 4 ? Engine::ParseInteger<std::uint64_t>(arguments[2]) : std::nullopt;
    if (!seed)
    {
        std::cerr << "Records how bots play all nodes of all levels, of one, or one node: record_bots CONTENT SEED "
                     "[LEVEL[.NODE]]\n";
        return 2;
    }
    const std::filesystem::path content = arguments[1];
    Engine::Application application({.m_assets = std::make_shared<Engine::FolderSource>(content)});
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    try
    {
        RecordAll(content, *seed, argumentCount == 4 ? arguments[3] : "");
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
