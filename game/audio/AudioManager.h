#pragma once

#include "engine/async/Task.h"
#include "engine/audio/Audio.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

// The game's music and sounds, as loud as the player wants them. Settings are kept in the profile.
class AudioManager : public Core::Singleton<AudioManager>, public Core::ISingletonInitialiser<>
{
public:
    enum class MusicType
    {
        None,
        MainMenu,
        Toy // Of the match.
    };

    // Once the sounds are loaded, the menu's music begins.
    Engine::Task<bool> Initialise() override;

    // The former music fades out. The same goes on.
    void StartMusic(MusicType type);
    void PauseMusic(bool pause) { m_currentMusic.SetPaused(pause); }

    float MusicVolume() const { return m_music.m_volume; }
    bool MusicMuted() const { return m_music.m_isMuted; }
    float SFXVolume() const { return m_sfx.m_volume; }
    bool SFXMuted() const { return m_sfx.m_isMuted; }
    void SetMusicVolume(float volume);
    void SetMusicMuted(bool muted);
    void SetSFXVolume(float volume);
    void SetSFXMuted(bool muted);
    void ToggleMusicMuted() { SetMusicMuted(!MusicMuted()); }
    void ToggleSFXMuted() { SetSFXMuted(!SFXMuted()); }

    // Sounds by their paths. This one is for the caller to start.
    Engine::Sound CreateAudioEventInstance(std::string_view path);
    Engine::Sound PlayOneShot(std::string_view path, const Engine::Vector3& position = {});
    // Until the caller stops it.
    Engine::Sound PlayLooping(std::string_view path, const Engine::Vector3& position = {});
    // Every so many seconds, for as long as that. Ends with the last one's interval.
    Engine::Task<> RepeatAudio(std::string path, float duration, float interval, Engine::Vector3 position = {});

    // While an advert plays, whatever the settings are.
    void TempMuteAll(bool mute);
    void MuteTimers(bool mute);

private:
    struct BusSettings
    {
        float m_volume = 1;
        bool m_isMuted = false;
    };

    Engine::Sound m_toyMusic;
    Engine::Sound m_mainMenuMusic;
    Engine::Sound m_currentMusic;
    Engine::Sound m_muteTimerSnapshot;
    MusicType m_musicType = MusicType::None;
    BusSettings m_music;
    BusSettings m_sfx;
};

} // namespace Game
