#pragma once

#include "game/online/OnlineServices.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

#include <cstdint>

namespace Game
{

class AudioManager;

// Adverts, as far as the player allows them. It starts once they were asked.
class RIROAdvertising : public IInterstitials, public Core::ISingletonInitialiser<AudioManager>
{
public:
    // Before it starts.
    virtual void SetOrvaneId(std::int64_t id) = 0;

    // The player has paid for it. Videos that they ask for stay.
    virtual void DisableAds() = 0;

    static constexpr std::string_view REWARDED_VIDEO_PLACEMENT_ID = "DefaultRewardedVideo";
    enum class VideoState
    {
        None,
        Initialising,
        Available,
        NoFill
    };
    virtual VideoState IsVideoReady(std::string_view placement) const = 0;
    // Ends with whether the player has watched it, and gets what was promised.
    virtual Engine::Task<bool> PlayVideo(std::string_view adPurpose, std::string_view placement) = 0;
};

} // namespace Game
