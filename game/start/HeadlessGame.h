#pragma once

#include "engine/application/Application.h"
#include "game/start/LocalGame.h"
#include "services/rooms/transport/Link.h"

#include <optional>
#include <string>

namespace Game
{

struct HeadlessGameSettings
{
    std::int64_t m_userId = 0; // At least 8: those below are the bots'.
    std::string m_alias = {};
    std::shared_ptr<const Engine::ClockSource> m_clock = {}; // The machine's, when there is none.
    Rooms::Connector m_connector = {};                       // To the rooms.
    std::uint64_t m_randomSeed = 0;
};

// The whole game on one device, signed in and without screens. Any number play side by side in one process. The same
// settings and the same steps on a virtual clock give the same match, to the bit.
class HeadlessGame
{
public:
    explicit HeadlessGame(HeadlessGameSettings settings);

    Engine::Application& Application() { return m_application; }
    RIROSimulation& Simulation() { return *m_simulation; }
    const GameState& State() const { return m_simulation->State(); }

    // Into a room with others, or a new one. Ends with whether that has succeeded.
    Engine::Task<bool> JoinRoom(GameMode mode);

private:
    MatchContent m_content;
    LocalGame m_localGame;
    std::optional<RIROSimulation> m_simulation; // Outlives what refers to it in the application.
    Engine::Application m_application;
};

} // namespace Game
