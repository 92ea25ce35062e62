#pragma once

#include "apps/simulate/SimulatedPlayer.h"

#include <fstream>
#include <memory>
#include <vector>

// A match of simulated players, of which the first one tells.
class ToldMatch
{
public:
    // Hashes go to the file if it is open. Both have to outlive the match.
    ToldMatch(const SimulateOptions& options, std::ofstream& hashFile);

    // Whether it has come to its end. If not, the reason was printed.
    bool Run();

    // The first player's, as they see the standings at the end.
    struct Result
    {
        int m_place;
        int m_points;
    };
    Result GetResult() const;

private:
    bool Join(int index);
    void SkipLobbyOfFriends();
    void NextFrame();
    void MakeTrouble();
    bool HasEnded();

    const SimulateOptions& m_options;
    World m_world;
    std::ofstream& m_hashFile;
    std::vector<std::unique_ptr<SimulatedPlayer>> m_players;
    bool m_isComplete = false; // All players are in.
};
