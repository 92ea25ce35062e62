#include "game/audio/AudioManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/time/Clock.h"
#include "game/profile/RIROSave.h"

namespace Game
{

using Engine::Audio;
using Engine::Sound;

namespace
{

const Engine::RegisteredType<AudioManager> s_manager;

constexpr std::string_view MasterBus = "bus:/";
constexpr std::string_view MusicBus = "bus:/Music";
constexpr std::string_view SFXBus = "bus:/SFX";

} // namespace

Engine::Task<bool> AudioManager::Initialise()
{
    while (!Audio::Current().AreBanksLoaded())
        co_await Engine::NextFrame();
    m_toyMusic = CreateAudioEventInstance("event:/Music/Match");
    m_mainMenuMusic = CreateAudioEventInstance("event:/Music/Menu");
    SetMusicMuted(RIROSave::AudioMusicMute.Get());
    SetSFXMuted(RIROSave::AudioSFXMute.Get());
    SetMusicVolume(RIROSave::AudioMusicVolume.Get());
    SetSFXVolume(RIROSave::AudioSFXVolume.Get());
    StartMusic(MusicType::MainMenu);
    co_return true;
}

void AudioManager::StartMusic(MusicType type)
{
    if (std::exchange(m_musicType, type) == type)
        return;
    m_currentMusic.Stop();
    m_currentMusic = type == MusicType::Toy ? m_toyMusic : type == MusicType::MainMenu ? m_mainMenuMusic : Sound();
    m_currentMusic.Start();
}

// ---- Settings ------------------------------------------------------------------------------------------------------

void AudioManager::SetMusicVolume(float volume)
{
    m_music.m_volume = std::clamp(volume, 0.0F, 1.0F);
    Audio::Current().Bus(MusicBus).SetVolume(m_music.m_volume);
    RIROSave::AudioMusicVolume.Set(m_music.m_volume);
}

void AudioManager::SetMusicMuted(bool muted)
{
    m_music.m_isMuted = muted;
    Audio::Current().Bus(MusicBus).SetMuted(muted);
    RIROSave::AudioMusicMute.Set(muted);
}

void AudioManager::SetSFXVolume(float volume)
{
    m_sfx.m_volume = std::clamp(volume, 0.0F, 1.0F);
    Audio::Current().Bus(SFXBus).SetVolume(m_sfx.m_volume);
    RIROSave::AudioSFXVolume.Set(m_sfx.m_volume);
}

void AudioManager::SetSFXMuted(bool muted)
{
    m_sfx.m_isMuted = muted;
    Audio::Current().Bus(SFXBus).SetMuted(muted);
    RIROSave::AudioSFXMute.Set(muted);
}

void AudioManager::TempMuteAll(bool mute)
{
    Audio::Current().Bus(MasterBus).SetVolume(mute ? 0 : 1);
}

void AudioManager::MuteTimers(bool mute)
{
    if (m_muteTimerSnapshot.IsPlaying() == mute)
        return;
    m_muteTimerSnapshot.Stop(Sound::Ending::AtOnce);
    m_muteTimerSnapshot = mute ? CreateAudioEventInstance("event:/Snapshots/MuteTimers") : Sound();
    m_muteTimerSnapshot.Start();
}

// ---- Sounds --------------------------------------------------------------------------------------------------------

Sound AudioManager::CreateAudioEventInstance(std::string_view path)
{
    return Audio::Current().Create(Audio::Current().IdOf(path));
}

Sound AudioManager::PlayOneShot(std::string_view path, const Engine::Vector3& position)
{
    return Audio::Current().PlayOneShot(Audio::Current().IdOf(path), position);
}

Sound AudioManager::PlayLooping(std::string_view path, const Engine::Vector3& position)
{
    Sound sound = CreateAudioEventInstance(path);
    sound.SetPosition(position);
    sound.Start();
    return sound;
}

Engine::Task<> AudioManager::RepeatAudio(std::string path, float duration, float interval, Engine::Vector3 position)
{
    for (float time = 0; time < duration; time += interval)
    {
        PlayOneShot(path, position);
        co_await Engine::Delay(interval);
    }
}

} // namespace Game
