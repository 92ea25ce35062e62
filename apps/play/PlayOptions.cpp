#include "apps/play/PlayOptions.h"

#include "game/player/CourseManager.h"
#include "packages/options/Options.h"

const char* const PlayOptions::Help =
    "Usage: play [OPTION]...\n"
    "\n"
    "Opens the game's window. Without --server everything happens on this machine, and bots are the other players.\n"
    "\n"
    "  --offscreen WxH     draws without a display, so many pixels wide and high\n"
    "  --notch             has a phone's camera at the upper edge, and its bar at the lower one\n"
    "  --language NAME     is the phone's: German, Arabic, ChineseSimplified (English)\n"
    "  --country CODE      is where the phone is, which decides on prices and laws: DE, JP (US)\n"
    "  --account FOLDER    has an account in common with other phones: the player finds there what they have here\n"
    "  --script FILE       does what stands there, as a person would, and ends; packages/script/Script.h tells how\n"
    "  --fast              as fast as the machine goes, with frames of equal length; draws only for pictures\n"
    "  --log               prints all that the game notes, not only errors\n"
    "  --data FOLDER       keeps the player there, for one window at a time (play-data; --fast forgets)\n"
    "  --name NAME         what others call the player (as the player says in the game)\n"
    "  --seed N            another match for each number, and always the same with --fast (a new one each time)\n"
    "  --server HOST:PORT  meets others in the rooms of a room_server; with one for each region, as\n"
    "                      EU=HOST:PORT,US=HOST:PORT, in the nearest\n"
    "  --backend FILE      signs in there: the deployment.json of a back-end (one of the game's own)\n"
    "  --course ENV/LEVEL  plays there at once, if this player starts the match: ENV_BEACH_01/LEVELS_STRIP_01,\n"
    "                      or LEVELS_STRIP_01.9 for one of its nodes\n"
    "  --cheats            has the developers' menu: Tab, or five quick taps at the upper edge\n"
    "  --test-adverts      has placeholders for adverts, which end as one presses\n"
    "  --returning         a new player who has been through the guided matches\n"
    "  --link URL          as if the phone had opened the game by a link: tavelu-parvolo://Join/CODE\n"
    "  --help              shows this text\n";

namespace
{

using Argument = std::string_view;
using Options::ReadNumber;
using Options::ReadText;

constexpr int Many = 1'000'000'000;
constexpr int LargestSide = 8192;

bool ReadSize(Argument text, PlayOptions& options)
{
    const std::size_t cross = std::min(text.find('x'), text.size());
    options.m_isOffscreen = true;
    return ReadNumber(text.substr(0, cross), 1, LargestSide, options.m_width) &&
           ReadNumber(text.substr(std::min(cross + 1, text.size())), 1, LargestSide, options.m_height);
}

bool ReadLanguage(Argument text, Engine::SystemLanguage& language)
{
    using Engine::SystemLanguage;
    for (language = SystemLanguage::Afrikaans; language <= SystemLanguage::Hindi;
         language = SystemLanguage(int(language) + 1))
        if (language != SystemLanguage::Unknown && ToText(language) == text)
            return true;
    return false;
}

constexpr Options::Option<PlayOptions> Known[] = {
    {"--offscreen", [](PlayOptions& o, Argument v) { return ReadSize(v, o); }},
    {"--notch", [](PlayOptions& o, Argument) { return o.m_hasNotch = true; }, Options::IsSwitch},
    {"--language", [](PlayOptions& o, Argument v) { return ReadLanguage(v, o.m_language); }},
    {"--country", [](PlayOptions& o, Argument v) { return ReadText(v, o.m_country); }},
    {"--account", [](PlayOptions& o, Argument v) { return ReadText(v, o.m_accountFolder); }},
    {"--script", [](PlayOptions& o, Argument v) { return ReadText(v, o.m_script); }},
    {"--fast", [](PlayOptions& o, Argument) { return o.m_isFast = true; }, Options::IsSwitch},
    {"--log", [](PlayOptions& o, Argument) { return o.m_hasLog = true; }, Options::IsSwitch},
    {"--data", [](PlayOptions& o, Argument v) { return ReadText(v, o.m_dataFolder); }},
    {"--name", [](PlayOptions& o, Argument v) { return ReadText(v, o.m_name); }},
    {"--seed", [](PlayOptions& o, Argument v) { return ReadNumber(v, 1, Many, o.m_seed); }},
    {"--server", [](PlayOptions& o, Argument v) { return Realtime::ReadRoomServers(v, o.m_servers); }},
    {"--backend", [](PlayOptions& o, Argument v) { return ReadText(v, o.m_backEnd); }},
    {"--course", [](PlayOptions& o, Argument v) { return (o.m_course = Game::ReadCourse(v)).has_value(); }},
    {"--cheats", [](PlayOptions& o, Argument) { return o.m_hasCheats = true; }, Options::IsSwitch},
    {"--test-adverts", [](PlayOptions& o, Argument) { return o.m_hasPlaceholderAdverts = true; }, Options::IsSwitch},
    {"--returning", [](PlayOptions& o, Argument) { return o.m_isReturning = true; }, Options::IsSwitch},
    {"--link", [](PlayOptions& o, Argument v) { return Options::ReadUrl(v, o.m_link); }},
    {"--help", [](PlayOptions& o, Argument) { return o.m_wantsHelp = true; }, Options::IsSwitch}};

} // namespace

std::optional<PlayOptions> PlayOptions::Read(std::span<const char* const> arguments, std::string& error)
{
    auto options = Options::Read<PlayOptions>(arguments, Known, error);
    if (options && options->m_isFast && !options->m_servers.empty())
    {
        error = "Others can't keep up with --fast";
        return std::nullopt;
    }
    if (options && !options->m_servers.empty() && options->m_backEnd.empty() && options->m_name.empty())
        options->m_name = "Player"; // Without an account that has one.
    if (options && !options->m_isFast && options->m_dataFolder.empty())
        options->m_dataFolder = "play-data";
    return options;
}
