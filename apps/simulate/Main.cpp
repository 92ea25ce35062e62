#include "apps/simulate/ToldMatch.h"
#include "packages/options/Options.h"

#include <cstdio>

namespace
{

// The options for each combination of the settings' values.
std::vector<SimulateOptions> Combine(const SimulateOptions& options)
{
    std::vector<SimulateOptions> combinations = {options};
    for (std::size_t i = 0; i < options.m_settings.size(); ++i)
        for (SimulateOptions& combination : std::exchange(combinations, {}))
            for (const std::string& value : options.m_settings[i].m_values)
            {
                combination.m_settings[i].m_values = {value};
                combinations.push_back(combination);
            }
    return combinations;
}

std::optional<MatchTally> CountMatches(SimulateOptions options, std::ofstream& hashFile)
{
    MatchTally tally;
    for (int i = 0; i < options.m_matches; ++i, ++options.m_seed)
        if (!ToldMatch(options, hashFile, &tally).Run())
            return std::nullopt;
    return tally;
}

bool TellNumbers(const SimulateOptions& options, std::ofstream& hashFile)
{
    for (const TriedSetting& setting : options.m_settings)
        std::printf("%s %s\n", setting.m_name.c_str(), setting.m_values.front().c_str());
    if (options.m_skills.empty())
    {
        const std::optional<MatchTally> tally = CountMatches(options, hashFile);
        if (!tally)
            return false;
        tally->PrintStarts();
        tally->PrintBots();
        return true;
    }
    MatchTally::PrintPlayersHead();
    for (const Skill& skill : options.m_skills)
    {
        SimulateOptions one = options;
        one.m_skills = {skill};
        const std::optional<MatchTally> tally = CountMatches(one, hashFile);
        if (!tally)
            return false;
        tally->PrintPlayer(skill.m_name);
        if (options.m_players > 1)
            tally->PrintStarts();
    }
    return true;
}

} // namespace

int main(int count, char** arguments)
try
{
    std::string error;
    const auto options = SimulateOptions::Read(std::span(arguments + 1, std::size_t(count - 1)), error);
    if (const std::optional<int> ending = Options::TellHelp(options, error, SimulateOptions::Help))
        return *ending;
    std::ofstream hashFile;
    if (!options->m_hashFile.empty())
        hashFile.open(options->m_hashFile);
    if (!hashFile)
        throw std::runtime_error("can't write " + options->m_hashFile);
    if (!options->m_dataFolder.empty())
        std::filesystem::create_directories(options->m_dataFolder);
    if (options->m_matches == 0)
        return ToldMatch(*options, hashFile).Run() ? 0 : 1;
    const auto tell = [&hashFile](const SimulateOptions& combination) { return TellNumbers(combination, hashFile); };
    return std::ranges::all_of(Combine(*options), tell) ? 0 : 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "simulate: %s\n", error.what());
    return 1;
}
