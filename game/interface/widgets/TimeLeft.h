#pragma once

#include "game/utils/ServerTime.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/localisation/TimeSpanFormatter.h"

#include <chrono>

namespace Game
{

// As the player's language writes it.
inline std::string ShortTime(std::chrono::milliseconds time, bool keepZeros = false)
{
    return Localisation::TimeSpanFormatter::ToString(
        std::chrono::duration_cast<std::chrono::seconds>(time).count(), true, keepZeros,
        Localisation::LocalisationManager::Instance()->CurrentLanguageDetails());
}

// Of a countdown that runs. Only what has passed shows as 0. UI::TimerManager tells when to write it anew.
inline std::string TimeLeft(std::chrono::milliseconds time)
{
    return ShortTime(std::chrono::ceil<std::chrono::seconds>(std::max(time, std::chrono::milliseconds(0))), true);
}

} // namespace Game
