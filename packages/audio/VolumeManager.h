#pragma once

#include "engine/events/Event.h"
#include "packages/core/keyvaluesave/KVSDictionary.h"
#include "packages/core/singletons/Singleton.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Sounds
{

// Whether the device plays music of another application.
class ISystemAudio
{
public:
    virtual ~ISystemAudio() = default;
    virtual bool IsSystemMusicPlaying() const = 0;
};

// Asks the device whenever the player comes back to the game.
class SystemAudioManager : public Core::SceneSingleton<SystemAudioManager>
{
public:
    // Nobody plays any without one.
    void SetPlatform(std::unique_ptr<ISystemAudio> platform);
    bool IsSystemMusicPlaying();
    Engine::Event<bool>& OnStateChanged() { return m_onStateChanged; }

    void OnFocus(bool hasFocus) override;
    void OnPause(bool isPaused) override;

private:
    std::unique_ptr<ISystemAudio> m_audioPlatform;
    bool m_lastKnownState = false;
    Engine::Event<bool> m_onStateChanged;
};

// Volumes and mutes by category, as the player has set them. Whoever needs silence for a while pushes a mute, and pops
// it afterwards.
class VolumeManager : public Core::SceneSingleton<VolumeManager>
{
public:
    struct VolumeCategory
    {
        std::string m_categoryName;
        std::string m_audioBusPath;
        bool m_muteIfSystemAudioPlaying;
    };
    std::vector<VolumeCategory> m_categories{{"Music", "bus:/Music", true}, {"SFX", "bus:/SFX", false}};

    // Once, with the categories set.
    void Initialise(SystemAudioManager& systemAudio);

    // As set, whatever mutes there are besides.
    bool IsCategoryMuted(const std::string& category) const { return m_currentState.at(category).m_muted; }
    float GetCategoryVolume(const std::string& category) const { return m_currentState.at(category).m_volume; }
    void SetCategoryVolume(const std::string& category, float volume);
    void SetCategoryMute(const std::string& category, bool mute);

    // A pop without a push is an error.
    void PushGlobalMute();
    void PopGlobalMute();
    void PushScopedMute(const std::string& category);
    void PopScopedMute(const std::string& category);

    void Flush();

private:
    struct VolumeState
    {
        bool m_muted;
        float m_volume;
        int m_scopedMutes = 0;
    };
    void Apply(const VolumeCategory& category) const;
    void Apply(const std::string& category) const;
    void ApplyAll() const;

    std::map<std::string, VolumeState> m_currentState;
    std::shared_ptr<Core::KVSDictionary> m_saved;
    bool m_systemMusicPlaying = false;
    int m_globalMuteScope = 0;
};

} // namespace Sounds
