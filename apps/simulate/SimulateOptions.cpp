/*
 * Turns the command line into SimulateOptions. The table Known ties each option's name to a small
 * function that reads its text into one field and returns whether it made sense; Options::Read
 * goes through the arguments with it. The helpers above the table read what isn't a plain number
 * or text: modes, skills and settings to try. SimulateOptions::Read then checks the one rule that
 * concerns two options together.
 */
#include "apps/simulate/SimulateOptions.h"

#include "packages/options/Options.h"

#include <array>
#include <ranges>

// Written by hand, so it has to follow the code: the defaults in brackets repeat the initial
// values in SimulateOptions, the ranges repeat the limits in Known, and the four shots and 8
// seconds at the end repeat ManyShots and LongestRest in MatchTally.cpp.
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
    "  --trouble           networks lose messages and fail for seconds, and players leave for good\n"
    "  --skill SKILL       beginner, learner or good: players look and aim, that well; all: one by one\n"
    "  --matches N         plays so many, one for each seed from --seed on, and tells the first player's places; "
    "without\n"
    "                      a skill, which starts win and how bots do on each level\n"
    "  --try NAME=VALUE    another value of a balancing setting, or several with commas: one by one. Any number of "
    "times\n"
    "  --course ENV/LEVEL  all levels are this one: ENV_BEACH_01/LEVELS_STRIP_01, or LEVELS_STRIP_01.9 for one of its\n"
    "                      nodes\n"
    "  --server HOST:PORT  meets others in the rooms of a room_server, in real time\n"
    "  --fast              as fast as the machine goes\n"
    "  --data FOLDER       keeps the players' profiles there, from one match to the next (forgets them)\n"
    "  --hashes FILE       writes a line for each final frame and player: player, session, frame, hash of the state\n"
    "  --help              shows this text\n"
    "\n"
    "With a skill, --matches tells the places in which the first player ends, how long they wait in the hole, and how\n"
    "often others push their ball away before they shoot; with several players, which start wins, too. Without one,\n"
    "it tells of all balls how often a shot brings them no nearer to the hole, or into the water by the same way\n"
    "twice running; how many are stuck, which is no nearer by four shots running; and how many lie idle for more than\n"
    "8 seconds.\n";

namespace
{

using Argument = std::string_view;
using Options::ReadNumber;
using Options::ReadText;

// Takes exact names only, in lower case. An unknown one returns false and leaves the mode as it
// was.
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

// Picks one skill by name, or with "all" the three in the table's order, from the least exact to
// the best. That order counts, since matches take the skills in turn and a single match plays by
// the first.
bool ReadSkills(Argument text, std::vector<Skill>& skills)
{
    constexpr Skill Skills[] = {
        {.m_name = "beginner", .m_secondsToAim = 4, .m_degreesOff = 14, .m_strengthOff = 0.25F},
        {.m_name = "learner", .m_secondsToAim = 2.5, .m_degreesOff = 8, .m_strengthOff = 0.15F},
        {.m_name = "good", .m_secondsToAim = 1.5, .m_degreesOff = 3, .m_strengthOff = 0.08F}};
    // A second --skill replaces the first, whereas each --try adds a setting.
    skills.clear();
    std::ranges::copy_if(
        Skills, std::back_inserter(skills), [text](const Skill& s) { return text == "all" || text == s.m_name; });
    // An unknown name matches nothing and leaves the list empty, which makes the option fail.
    return !skills.empty();
}

// Reads NAME=VALUE[,VALUE...]: "a=1,2" gives the name "a" with the values "1" and "2". They stay
// text here, because their kind is known only from the setting they replace, and whether the name
// exists shows only when a player's game is set up.
bool ReadSetting(Argument text, std::vector<TriedSetting>& settings)
{
    // The first equals sign ends the name, so a value may contain more of them.
    const std::size_t end = text.find('=');
    if (end == Argument::npos)
        return false;
    TriedSetting& setting = settings.emplace_back();
    setting.m_name = text.substr(0, end);
    for (const auto value : std::views::split(text.substr(end + 1), ','))
        setting.m_values.emplace_back(value.begin(), value.end());
    // "a=" splits into no values at all and is refused.
    return !setting.m_values.empty();
}

// In milliseconds, for the delay and the jitter each, so together they may reach twice as much.
constexpr int LongestDelay = 2000;
// A bound for numbers with no natural limit; it fits into an int as well as into the unsigned
// seed.
constexpr int Many = 1'000'000'000;

// The single = in some lambdas are assignments: a switch stores true and returns it, and --course
// stores what it has read and returns whether that is a course. Entries with IsSwitch ignore their
// text.
constexpr Options::Option<SimulateOptions> Known[] = {
    {"--players",
     [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, SimulateOptions::MaxPlayers, o.m_players); }},
    {"--mode", [](SimulateOptions& o, Argument v) { return ReadMode(v, o.m_mode); }},
    {"--levels", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, Many, o.m_levels); }},
    {"--seed", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, Many, o.m_seed); }},
    {"--delay", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 0, LongestDelay, o.m_delay); }},
    {"--jitter", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 0, LongestDelay, o.m_jitter); }},
    {"--skill", [](SimulateOptions& o, Argument v) { return ReadSkills(v, o.m_skills); }},
    {"--try", [](SimulateOptions& o, Argument v) { return ReadSetting(v, o.m_settings); }},
    {"--matches", [](SimulateOptions& o, Argument v) { return ReadNumber(v, 1, Many, o.m_matches); }},
    {"--course", [](SimulateOptions& o, Argument v) { return (o.m_course = Game::ReadCourse(v)).has_value(); }},
    {"--server", [](SimulateOptions& o, Argument v) { return Realtime::ReadRoomServers(v, o.m_servers); }},
    {"--data", [](SimulateOptions& o, Argument v) { return ReadText(v, o.m_dataFolder); }},
    {"--hashes", [](SimulateOptions& o, Argument v) { return ReadText(v, o.m_hashFile); }},
    {"--trouble", [](SimulateOptions& o, Argument) { return o.m_hasTrouble = true; }, Options::IsSwitch},
    {"--fast", [](SimulateOptions& o, Argument) { return o.m_isFast = true; }, Options::IsSwitch},
    {"--help", [](SimulateOptions& o, Argument) { return o.m_wantsHelp = true; }, Options::IsSwitch}};

} // namespace

std::optional<SimulateOptions> SimulateOptions::Read(std::span<const char* const> arguments, std::string& error)
{
    auto options = Options::Read<SimulateOptions>(arguments, Known, error);
    // Checked after all arguments are read, so the order of the two options doesn't matter. --fast
    // alone is fine, since the rooms inside the process need not keep real time.
    if (options && options->m_isFast && !options->m_servers.empty())
    {
        error = "Others can't keep up with --fast";
        return std::nullopt;
    }
    return options;
}
