#include "apps/simulate/ToldMatch.h"

#include <array>
#include <cstdio>

namespace
{

bool TellPlaces(SimulateOptions options, std::ofstream& hashFile)
{
    std::array<int, SimulateOptions::MaxPlayers> places{};
    int withPoints = 0;
    for (int i = 0; i < options.m_matches; ++i, ++options.m_seed)
    {
        ToldMatch match(options, hashFile);
        if (!match.Run())
            return false;
        const ToldMatch::Result result = match.GetResult();
        ++places.at(std::size_t(result.m_place - 1));
        withPoints += result.m_points > 0;
    }
    std::printf("Place   ");
    for (std::size_t place = 1; place <= places.size(); ++place)
        std::printf("%5zu", place);
    std::printf("\nMatches ");
    for (const int matches : places)
        std::printf("%5d", matches);
    std::printf("\nWith points in %d of %d\n", withPoints, options.m_matches);
    return true;
}

} // namespace

int main(int count, char** arguments)
try
{
    std::string error;
    const auto options = SimulateOptions::Read(std::span(arguments + 1, std::size_t(count - 1)), error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n\n%s", error.c_str(), SimulateOptions::Help);
        return 2;
    }
    if (options->m_wantsHelp)
        return std::fputs(SimulateOptions::Help, stdout) < 0;
    std::ofstream hashFile;
    if (!options->m_hashFile.empty())
        hashFile.open(options->m_hashFile);
    if (!hashFile)
        throw std::runtime_error("can't write " + options->m_hashFile);
    const bool isPlayed = options->m_matches > 0 ? TellPlaces(*options, hashFile) : ToldMatch(*options, hashFile).Run();
    return isPlayed ? 0 : 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "simulate: %s\n", error.what());
    return 1;
}
