#pragma once

#include "apps/simulate/MatchTally.h"
#include "apps/simulate/SimulatedPlayer.h"

#include <fstream>
#include <memory>
#include <vector>

// A match of simulated players, of which the first one tells.
class ToldMatch
{
public:
    // Hashes go to the file if it is open. With a tally the match is counted there, and not told. All have to outlive
    // it.
    ToldMatch(const SimulateOptions& options, std::ofstream& hashFile, MatchTally* tally = nullptr);

    // Whether it has come to its end. If not, the reason was printed.
    bool Run();

private:
    bool Join(int index);
    void SkipLobbyOfFriends();
    void NextFrame();
    void MakeTrouble();
    bool HasEnded();

    const SimulateOptions& m_options;
    World m_world;
    std::ofstream& m_hashFile;
    MatchTally* m_tally;
    std::vector<std::unique_ptr<SimulatedPlayer>> m_players;
    bool m_isComplete = false; // All players are in.
};
