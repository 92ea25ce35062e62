#include "game/audio/PlacementSounds.h"

#include "engine/audio/Audio.h"

#include <array>

namespace Game
{

namespace
{

void Play(std::string_view path)
{
    Engine::Audio& audio = Engine::Audio::Current();
    audio.PlayOneShot(audio.IdOf(path));
}

} // namespace

void PlaySunkSound(int placement)
{
    constexpr std::array<std::string_view, 4> Sounds{
        "event:/SFX/Placement1st", "event:/SFX/Placement2nd", "event:/SFX/Placement3rd", "event:/SFX/PlacementLater"};
    Play(Sounds.at(std::min(std::size_t(placement), Sounds.size()) - 1));
}

void PlayFinalSound(int placement)
{
    Play(placement == 1 ? "event:/SFX/FinalWinner" : "event:/SFX/FinalRunnerUp");
}

} // namespace Game
