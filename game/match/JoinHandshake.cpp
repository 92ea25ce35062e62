#include "game/match/JoinHandshake.h"

#include "game/match/Match.h"
#include "game/match/StateArchive.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::SIMULATION;
using Rollback::TextForm;

namespace
{

void WriteLevel(ByteWriter& writer, const LevelOverrideData& level)
{
    LevelOverrideData::ForEachField(level, StateWriter(writer, TextForm::OneByte));
}

LevelOverrideData ReadLevel(ByteReader& reader)
{
    LevelOverrideData level;
    LevelOverrideData::ForEachField(level, StateReader(reader, TextForm::OneByte));
    return level;
}

// Ends with whether there is one.
template<class T>
bool LogMismatch(std::string_view what, const T& wanted, const T& loaded)
{
    if (wanted == loaded)
        return false;
    Log::Error(SIMULATION, "[HandshakeHandler] Handshake failed. {0} mismatch: {1} != {2}", what, wanted, loaded);
    return true;
}

} // namespace

LevelOverrideData JoinHandshake::CurrentLevel() const
{
    const GameState& state = m_match.State();
    return {state.m_currentEnvironmentName, state.m_currentLevelName, state.m_currentNode};
}

void JoinHandshake::PrepareHandshakeMessage(ByteWriter& writer)
{
    const LevelOverrideData level = CurrentLevel();
    Log::Info(SIMULATION, "[HandshakeHandler] Preparing {0} {1} {2}", level.m_environment, level.m_level, level.m_node);
    WriteLevel(writer, level);
}

Engine::Task<bool>
JoinHandshake::ProcessHandshakeMessage(ByteReader& reader, ByteWriter& responseWriter, Engine::CancellationToken token)
{
    const LevelOverrideData wanted = ReadLevel(reader);
    Log::Info(
        SIMULATION, "[HandshakeHandler] Processing {0} {1} {2}", wanted.m_environment, wanted.m_level, wanted.m_node);
    WriteLevel(responseWriter, co_await m_localGame.LoadLevel(wanted, token));
    Rollback::PlayerData player = m_localGame.GetPlayerData();
    player.m_playerId = ToText(m_localGame.GetLocalPlayer().Id());
    player.Serialise(responseWriter);
    Log::Info(SIMULATION, "[HandshakeHandler] Processing Done ");
    co_return true;
}

bool JoinHandshake::IsSound(const Rollback::PlayerData& player) const
{
    return player.m_boosts.size() <= AllBoosts.size() &&
           std::ranges::all_of(
               player.m_boosts, [](int count) { return count >= 0 && count <= PlayerInput::MaxBoosts; }) &&
           player.m_level >= 0 && player.m_xp >= 0 && player.m_name == FitPlayerName(player.m_name);
}

std::optional<Rollback::PlayerData> JoinHandshake::ProcessHandshakeResponseMessage(ByteReader& reader)
{
    const LevelOverrideData loaded = ReadLevel(reader);
    Rollback::PlayerData player;
    player.Deserialise(reader);
    const LevelOverrideData wanted = CurrentLevel();
    if (LogMismatch("environment", wanted.m_environment, loaded.m_environment) ||
        LogMismatch("level", wanted.m_level, loaded.m_level) || LogMismatch("node", wanted.m_node, loaded.m_node))
        return std::nullopt;
    if (!IsSound(player))
    {
        Log::Error(SIMULATION, "[HandshakeHandler] Handshake failed. {0} sent bad data", player.m_playerId);
        return std::nullopt;
    }
    Log::Info(
        SIMULATION, "[HandshakeHandler] Successful verification {0} {1} {2}", loaded.m_environment, loaded.m_level,
        loaded.m_node);
    return player;
}

} // namespace Game
