#pragma once

#include "packages/rollback/RollbackFramePacer.h"
#include "packages/rollback/RollbackSession.h"
#include "tests/packages/rollback/support/LoneNetwork.h"
#include "tests/packages/rollback/support/ToySimulation.h"

namespace Rollback
{

// A session on its host, as the only peer that really runs.
template<class Game = ToySimulation>
struct HostedSession
{
    explicit HostedSession(const RollbackConfig& config = {}, int frameStepInterval = 100)
        : m_game(config),
          m_session(m_game, m_network, config),
          m_pacer(m_session, frameStepInterval)
    {
        m_network.SetHandshakeHandler(m_game);
    }

    // Another player enters the room and answers the handshake.
    void Admit(const std::string& player)
    {
        m_network.m_players.push_back(player);
        m_network.AddPlayer(player);
        Rollback::ByteWriter response(256);
        response.Write(MessageType::HandshakeRespond);
        response.Write(std::int32_t(42));
        PlayerData{player, {}, 1, 2}.Serialise(response);
        m_network.OnMessageReceived(player, false, false, response.Written());
    }

    LoneNetwork m_network;
    Game m_game;
    RollbackSession m_session;
    RollbackFramePacer m_pacer;
};

} // namespace Rollback
