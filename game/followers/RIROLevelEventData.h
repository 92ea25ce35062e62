#pragma once

#include "game/utils/Enumerations.h"

#include <cstdint>
#include <string>

namespace Game
{

// A level of a match, as analytics hear of it when it begins.
struct RIROLevelEventData
{
    std::string m_instanceUID; // No other level that was ever played has the same.
    std::string m_levelID;
    int m_startingPosition = -1;
    int m_usersPlaying = 0;
    int m_usersPending = 0;
    int m_botsPlaying = 0;
    std::string m_roomID;
    int m_roomSize = 0;
    std::string m_mode;
    std::string m_userStatus;
    GameMode m_gameMode = GameMode::Endless;
    int m_nufPart = 0;     // As in the match's state, like the next.
    int m_roundNumber = 0; // From 0.
    std::string m_entryMethod;
};

// The same when it is over for the local player.
struct RIROLevelEndData : RIROLevelEventData
{
    std::string m_boostsUsed; // "0~1~0", in the order of AllBoosts.
    int m_shotsTaken = 0;
    int m_rank = 0; // 0 for who didn't finish.
    std::string m_ball;
    std::string m_trail;
    std::string m_flag;
    std::string m_holeEffect;
    int m_playTime = 0;     // In seconds.
    double m_firstShot = 0; // The same, since the round began.
    bool m_holeFinished = false;
    bool m_wonByPlayer = false;     // By a person, not a bot.
    std::int64_t m_maxLatency = -1; // In milliseconds.
    std::int64_t m_averageLatency = -1;
};

} // namespace Game
