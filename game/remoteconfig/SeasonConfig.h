#pragma once

#include "engine/text/EnumNames.h"
#include "game/remoteconfig/RemoteKeyValueConfig.h"
#include "game/remoteconfig/TimeFrame.h"

#include <vector>

namespace Game
{

// Which of the year's seasons the game celebrates, as the back-end says.
class SeasonConfig : public RemoteKeyValueConfig
{
public:
    enum class Season : int
    {
        None = 0,
        StPatrick = 1,
        Easter = 2,
        IndependenceDay = 3,
        Halloween = 4,
        Thanksgiving = 5,
        Christmas = 6
    };
    friend constexpr auto EnumNames(Season) { return Engine::NamesBetween<Season::None, Season::Christmas>(); }

    SeasonConfig() : RemoteKeyValueConfig("Season") {}

    // The first of those that go on today.
    Season CurrentSeason() const;
    // For developers: it goes on all year then.
    void CheatSetSeason(Season season);
    // The last day of the current season; now when there is none.
    Engine::DateTime EndDate() const;

private:
    void OnDataReceived(const KeyValues& keyValues) override;

    void SetTime(Season season, const TimeFrame& time);

    std::vector<std::pair<Season, TimeFrame>> m_seasonTimes; // In the order in which they came first.
    std::optional<Season> m_cheatSeason;
};

} // namespace Game
