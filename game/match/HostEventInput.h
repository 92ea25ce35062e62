#pragma once

#include "game/match/GameState.h"

namespace Game
{

class Match;

// What the host alone may decide. It happens on all peers in the same frame, before anything else in it.
struct HostEventInput
{
    enum class EventType : std::uint8_t
    {
        None = 0,
        ChangeCourseOverrides = 1,
        ChangePlayerSlot = 2,
        EndRound = 3,
        ChangePlayerLevels = 4,
        SkipTutorial = 5,
        SkipLobby = 6,
        ChangeBotMode = 7
    };

    // No bytes, unknown events and damaged ones are None.
    static HostEventInput Decode(std::span<const std::uint8_t> bytes);
    void Save(ByteWriter& writer) const;
    // Whoever plays alone may decide anything. With others, honest hosts do no more than begin a match of friends.
    bool IsFairIn(const GameState& state) const;
    // In the first sub-frame of its frame, before anything else there.
    void ApplyTo(Match& match, SubFrame subFrame) const;

    EventType m_type = EventType::None;
    bool m_clearOverrideOnCompletion = false;
    std::vector<LevelOverrideData> m_levelOverrideDatas = {};
    PlayerId m_playerId = NoPlayer; // Whose slot or level changes.
    std::uint16_t m_slotIndex = 0;
    std::int32_t m_playerLevel = 0;
    std::int32_t m_playerXp = 0;
    BotMode m_currentBotMode = BotMode::Normal;
};
constexpr auto EnumNames(HostEventInput::EventType)
{
    using EventType = HostEventInput::EventType;
    return Engine::NamesBetween<EventType::None, EventType::ChangeBotMode>();
}

} // namespace Game
