#pragma once

#include "engine/bundles/Hash128.h"
#include "engine/objects/Asset.h"

#include <string>
#include <vector>

namespace Engine
{

// A sound as the game knows it, by its path or id.
struct AudioEvent
{
    std::string m_path{}; // "event:/SFX/Bumper", or "snapshot:/MuteTimers" for what only silences others.
    Hash128 m_id{};
    std::string m_bus{}; // "bus:/SFX"
    std::string m_clip{};
    float m_seconds = 0;
    float m_volume = 1;
    float m_pitchVariation = 0; // In semitones, up or down.
    float m_fadeOut = 0;        // Seconds.
    float m_reach = 0; // Up to this distance it is heard in full; 0 for one that is heard alike from everywhere.
    bool m_isLooping = false;
    std::string m_silencedBus{}; // While the event plays.

    void Visit(Archive& archive);
};

// What a bank of sounds holds: a bundle with this asset, named "Bank", and the clips that it speaks of.
class AudioBank : public Asset
{
public:
    static constexpr std::string_view AssetName = "Bank";

    std::vector<AudioEvent> m_events;

    static void Describe(TypeBuilder<AudioBank>& type);
};

} // namespace Engine
