#include "game/match/HostEventInput.h"

#include "game/match/GameModeManager.h"
#include "game/match/Match.h"
#include "game/match/StateArchive.h"

namespace Game
{

using EventType = HostEventInput::EventType;
using Rollback::TextForm;

HostEventInput HostEventInput::Decode(std::span<const std::uint8_t> bytes)
{
    if (bytes.empty())
        return {};
    try
    {
        ByteReader reader(bytes);
        HostEventInput event;
        event.m_type = reader.Read<EventType>();
        switch (event.m_type)
        {
        case EventType::ChangeCourseOverrides:
            event.m_clearOverrideOnCompletion = reader.Read<bool>();
            for (auto count = reader.Read<std::int32_t>(); count > 0; --count)
                LevelOverrideData::ForEachField(
                    event.m_levelOverrideDatas.emplace_back(), StateReader(reader, TextForm::OneByte));
            break;
        case EventType::ChangePlayerSlot:
            event.m_playerId = reader.Read<PlayerId>();
            event.m_slotIndex = reader.Read<std::uint16_t>();
            break;
        case EventType::ChangePlayerLevels:
            event.m_playerId = reader.Read<PlayerId>();
            event.m_playerLevel = reader.Read<std::int32_t>();
            event.m_playerXp = reader.Read<std::int32_t>();
            break;
        case EventType::ChangeBotMode:
            event.m_currentBotMode = reader.Read<BotMode>();
            break;
        default:
            break;
        }
        const bool isSound = Engine::HasName(event.m_type) && Engine::HasName(event.m_currentBotMode) &&
                             event.m_playerLevel >= 0 && event.m_playerXp >= 0;
        return isSound ? event : HostEventInput();
    }
    catch (const std::overflow_error&)
    {
        return {};
    }
}

void HostEventInput::Save(ByteWriter& writer) const
{
    writer.Write(m_type);
    switch (m_type)
    {
    case EventType::ChangeCourseOverrides:
        writer.Write(m_clearOverrideOnCompletion);
        writer.Write(std::int32_t(m_levelOverrideDatas.size()));
        for (const LevelOverrideData& entry : m_levelOverrideDatas)
            LevelOverrideData::ForEachField(entry, StateWriter(writer, TextForm::OneByte));
        break;
    case EventType::ChangePlayerSlot:
        writer.Write(m_playerId);
        writer.Write(m_slotIndex);
        break;
    case EventType::ChangePlayerLevels:
        writer.Write(m_playerId);
        writer.Write(m_playerLevel);
        writer.Write(m_playerXp);
        break;
    case EventType::ChangeBotMode:
        writer.Write(m_currentBotMode);
        break;
    default:
        break;
    }
}

bool HostEventInput::IsFairIn(const GameState& state) const
{
    return std::ranges::count_if(state.m_players.Humans(), &PlayerState::IsActive) <= 1 ||
           (m_type == EventType::SkipLobby && GameModeManager::HostCanSkipLobby(state));
}

void HostEventInput::ApplyTo(Match& match, SubFrame subFrame) const
{
    constexpr double LastSeconds = 2;
    constexpr SubFrame LobbyRest{3};

    GameState& state = match.State();
    switch (m_type)
    {
    case EventType::ChangeCourseOverrides:
        state.m_overrideDataList = m_levelOverrideDatas;
        state.m_overrideClearOnComplete = m_clearOverrideOnCompletion;
        state.m_overridesChanged = true;
        break;
    case EventType::ChangePlayerSlot:
        match.ChangePlayerSlot(m_playerId, m_slotIndex);
        break;
    case EventType::EndRound:
        state.m_phase = GamePhase::Results;
        state.m_nextPhaseAtFrame = subFrame + match.SecondsToSubFrames(LastSeconds);
        break;
    case EventType::ChangePlayerLevels:
        if (PlayerState* player = state.m_players.TryGetPlayerState(m_playerId))
        {
            player->m_playerLevel = m_playerLevel;
            player->m_playerXp = m_playerXp;
        }
        break;
    case EventType::SkipTutorial:
        if (state.m_phase == GamePhase::Loading)
            state.m_nextPhaseAtFrame = subFrame + match.SecondsToSubFrames(LastSeconds);
        break;
    case EventType::SkipLobby:
        if (state.m_phase == GamePhase::Lobby)
            state.m_nextPhaseAtFrame = subFrame + LobbyRest;
        break;
    case EventType::ChangeBotMode: // It would last when others come, and bots could play in their place.
    case EventType::None:
        break;
    }
}

} // namespace Game
