#pragma once

#include "game/utils/ServerTime.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/localisation/TimeSpanFormatter.h"

#include <chrono>

namespace Game
{

// A countdown that runs, as the player's language writes it. What has passed shows as 0. UI::TimerManager tells when to
// write it anew.
inline std::string TimeLeft(std::chrono::milliseconds time)
{
    return Localisation::TimeSpanFormatter::ToString(
        std::max(std::chrono::duration_cast<std::chrono::seconds>(time).count(), std::int64_t(0)), true, true,
        Localisation::LocalisationManager::Instance()->CurrentLanguageDetails());
}

} // namespace Game
