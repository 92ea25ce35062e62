#include "apps/simulate/SimulateOptions.h"

#include "engine/text/ParseInteger.h"

#include <array>
#include <functional>

const char* const SimulateOptions::Help =
    "Usage: simulate [OPTION]...\n"
    "\n"
    "Plays a match without a window and tells how it goes. The players play from recordings; bots fill the other "
    "places.\n"
    "Without --server all happens in this process, and the same seed and options give the same match.\n"
    "\n"
    "  --players N         players in this process, 1 to 8 (2)\n"
    "  --mode MODE         bestof, endless or friends (bestof)\n"
    "  --levels N          ends after so many levels, if the mode has as many (all; 5 in endless)\n"
    "  --seed N            another match for each number (1)\n"
    "  --delay MS          of each message on its way to the rooms and back (0)\n"
    "  --jitter MS         on top of the delay, at random up to this (0)\n"
    "  --server HOST:PORT  meets others in the rooms of a room_server, in real time\n"
    "  --fast              as fast as the machine goes\n"
    "  --data FOLDER       keeps the players' profiles there, from one match to the next (forgets them)\n"
    "  --hashes FILE       writes a line for each final frame and player: player, session, frame, hash of the state\n"
    "  --help              shows this text\n";

namespace
{

using Argument = std::string_view;

bool ReadNumber(Argument text, int least, int most, auto& value)
{
    const std::optional<int> number = Engine::ParseInteger<int>(text);
    if (!number || *number < least || *number > most)
        return false;
    value = std::remove_reference_t<decltype(value)>(*number);
    return true;
}

bool ReadMode(Argument text, Game::GameMode& mode)
{
    constexpr auto Names = std::to_array<std::pair<Argument, Game::GameMode>>(
        {{"bestof", Game::GameMode::BestOf},
         {"endless", Game::GameMode::Endless},
         {"friends", Game::GameMode::FriendsBestOf}});
    const auto found = std::ranges::find(Names, text, &std::pair<Argument, Game::GameMode>::first);
    if (found == Names.end())
        return false;
    mode = found->second;
    return true;
}

bool ReadText(Argument text, std::string& value)
{
    value = text;
    return !text.empty();
}

constexpr int LongestDelay = 2000;
constexpr int Many = 1'000'000'000;

struct Option
{
    Argument m_name;
    bool (*m_read)(SimulateOptions& options, Argument value);
};

constexpr Option OptionsWithValue[] = {
    {"--players",
     [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, SimulateOptions::MaxPlayers, o.m_players); }},
    {"--mode", [](SimulateOptions& o, Argument v) { return ReadMode(v, o.m_mode); }},
    {"--levels", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, Many, o.m_levels); }},
    {"--seed", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, Many, o.m_seed); }},
    {"--delay", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 0, LongestDelay, o.m_delay); }},
    {"--jitter", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 0, LongestDelay, o.m_jitter); }},
    {"--server", [](SimulateOptions& o, Argument v) { return ReadText(v, o.m_server); }},
    {"--data", [](SimulateOptions& o, Argument v) { return ReadText(v, o.m_dataFolder); }},
    {"--hashes", [](SimulateOptions& o, Argument v) { return ReadText(v, o.m_hashFile); }}};

} // namespace

std::optional<SimulateOptions> SimulateOptions::Read(std::span<const char* const> arguments, std::string& error)
{
    SimulateOptions options;
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        const Argument name = arguments[i];
        const auto option = std::ranges::find(OptionsWithValue, name, &Option::m_name);
        if (name == "--help")
            options.m_wantsHelp = true;
        else if (name == "--fast")
            options.m_isFast = true;
        else if (option == std::end(OptionsWithValue))
            error = "There is no option " + std::string(name);
        else if (++i == arguments.size() || !option->m_read(options, arguments[i]))
            error = std::string(name) + " needs another value";
        if (!error.empty())
            return std::nullopt;
    }
    if (options.m_isFast && !options.m_server.empty())
    {
        error = "Others can't keep up with --fast";
        return std::nullopt;
    }
    return options;
}
