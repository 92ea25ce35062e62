/*
 * Keeps a time frame for each season and tells which season is on. Arriving settings fill
 * m_seasonTimes through SetTime, and CurrentSeason and EndDate read it, with a cheat taking
 * precedence.
 */
#include "game/remoteconfig/SeasonConfig.h"

#include "game/utils/LogID.h"
#include "game/utils/ServerTime.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"

namespace Game
{

using Core::Log;
using LogID::SEASONAL_CONTENT;

void SeasonConfig::OnDataReceived(const KeyValues& keyValues)
{
    Log::Info(SEASONAL_CONTENT, "Receiving Data");
    for (const auto& [name, value] : keyValues)
    {
        const std::optional<Season> season = Engine::EnumFromText<Season>(name);
        // Other keys in the same settings are passed over.
        if (!season || *season == Season::None || !Engine::HasName(*season))
            continue;
        const Engine::JsonValue data = Core::ReadForeignJson(value);
        const auto* dates = data.As<Engine::JsonDictionary>();
        if (!dates)
        {
            Log::Error(SEASONAL_CONTENT, "The dates of {0} can't be read: {1}", name, value);
            // The season keeps the dates it had, and the others are still read.
            continue;
        }
        SetTime(*season, {dates->Get<std::string>("start"), dates->Get<std::string>("end")});
    }
    Log::Info(SEASONAL_CONTENT, "Current Season: {0}", CurrentSeason());
}

SeasonConfig::Season SeasonConfig::CurrentSeason() const
{
    const auto current = std::ranges::find_if(m_seasonTimes, [](const auto& entry) { return entry.second.IsActive(); });
    // If frames overlap, the season that was entered first wins. A cheat of None counts as well
    // and turns an active season off.
    return m_cheatSeason.value_or(current == m_seasonTimes.end() ? Season::None : current->first);
}

void SeasonConfig::SetTime(Season season, const TimeFrame& time)
{
    const auto known = std::ranges::find(m_seasonTimes, season, &std::pair<Season, TimeFrame>::first);
    if (known == m_seasonTimes.end())
        m_seasonTimes.emplace_back(season, time);
    else
        known->second = time;
}

void SeasonConfig::CheatSetSeason(Season season)
{
    // Gives EndDate an entry to find, in place of the season's real dates.
    if (season != Season::None)
        SetTime(season, {"01/01/0001", "01/01/0002"});
    m_cheatSeason = season;
}

Engine::DateTime SeasonConfig::EndDate() const
{
    const auto current = std::ranges::find(m_seasonTimes, CurrentSeason(), &std::pair<Season, TimeFrame>::first);
    // None has no entry, so it ends right now.
    return current == m_seasonTimes.end() ? Utils::GetLocalServerTime() : current->second.EndDate();
}

} // namespace Game
