#pragma once

#include "game/followers/GameManager.h"
#include "game/match/RIROSimulation.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// Tells a match in words, as one device sees it: who plays, the levels, shots, goals and standings.
class MatchReport
{
public:
    using Writer = std::function<void(std::string_view line)>;

    // Within the device's application. All have to outlive it.
    MatchReport(Game::RIROSimulation& simulation, Writer writer);

    // After each frame of the device.
    void Update();

    void WriteFinalStandings();

private:
    void TellPlayers();
    void TellStage();
    void TellShots();
    void TellGoals();
    void WriteShots();
    void WriteStandings(std::string_view title, bool isFinal);
    void Write(std::string_view line);
    double Now() const; // In seconds of the match.

    Game::RIROSimulation& m_simulation;
    Writer m_writer;
    std::optional<Game::GameManager::Stage> m_stage;
    std::optional<double> m_standingsDue;
    std::vector<std::string> m_players;
    std::map<Game::PlayerId, int> m_strokes; // By player, in this level.
    std::vector<std::string> m_shooters;     // Who has shot in this second.
    double m_shotsSince = 0;
    std::set<Game::PlayerId> m_scorers; // Whose goals are told.
};
