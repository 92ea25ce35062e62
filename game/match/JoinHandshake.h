#pragma once

#include "game/match/ILocalGame.h"
#include "packages/rollback/IHandshakeHandler.h"

namespace Game
{

class Match;

// Who joins a match has its current level on the screen before anything else, and says who they are.
class JoinHandshake : public Rollback::IHandshakeHandler
{
public:
    JoinHandshake(const Match& match, ILocalGame& localGame) : m_match(match), m_localGame(localGame) {}

    void PrepareHandshakeMessage(Rollback::ByteWriter& writer) override;
    Engine::Task<bool> ProcessHandshakeMessage(
        Rollback::ByteReader& reader, Rollback::ByteWriter& responseWriter, Engine::CancellationToken token) override;
    bool IsSound(const Rollback::PlayerData& player) const override;
    std::optional<Rollback::PlayerData> ProcessHandshakeResponseMessage(Rollback::ByteReader& reader) override;
    LevelOverrideData CurrentLevel() const;

private:
    const Match& m_match;
    ILocalGame& m_localGame;
};

} // namespace Game
