#include "packages/audio/VolumeManager.h"

#include "engine/audio/Audio.h"
#include "packages/core/keyvaluesave/DefaultSave.h"

namespace Sounds
{

namespace
{

const Engine::RegisteredType<SystemAudioManager> s_systemAudio;
const Engine::RegisteredType<VolumeManager> s_volumes;

constexpr std::string_view SaveKey = "tavelu.audio";

std::string MuteKey(const std::string& category)
{
    return category + ".mute";
}

std::string VolumeKey(const std::string& category)
{
    return category + ".volume";
}

void Pop(int& mutes, const char* which)
{
    if (--mutes < 0)
        throw std::logic_error(
            std::string("Decremented ") + which +
            " mutes BELOW ZERO! This means you are closing more scopes than you have opened.");
}

} // namespace

// ---- Other applications' music -------------------------------------------------------------------------------------

void SystemAudioManager::SetPlatform(std::unique_ptr<ISystemAudio> platform)
{
    m_audioPlatform = std::move(platform);
    IsSystemMusicPlaying();
}

bool SystemAudioManager::IsSystemMusicPlaying()
{
    const bool isPlaying = m_audioPlatform && m_audioPlatform->IsSystemMusicPlaying();
    if (std::exchange(m_lastKnownState, isPlaying) != isPlaying)
        m_onStateChanged.Raise(isPlaying);
    return isPlaying;
}

void SystemAudioManager::OnFocus(bool hasFocus)
{
    if (hasFocus)
        IsSystemMusicPlaying();
}

void SystemAudioManager::OnPause(bool isPaused)
{
    if (!isPaused)
        IsSystemMusicPlaying();
}

// ---- Volumes -------------------------------------------------------------------------------------------------------

void VolumeManager::Initialise(SystemAudioManager& systemAudio)
{
    m_systemMusicPlaying = systemAudio.IsSystemMusicPlaying();
    m_saved = Core::DefaultSave::Instance().GetDictionary(SaveKey, true);
    for (const VolumeCategory& category : m_categories)
    {
        const std::string& name = category.m_categoryName;
        m_currentState[name] = {m_saved->GetBool(MuteKey(name), false), m_saved->GetFloat(VolumeKey(name), 1)};
    }
    ApplyAll();
    Listen(
        systemAudio.OnStateChanged(),
        [this](bool isPlaying)
        {
            m_systemMusicPlaying = isPlaying;
            ApplyAll();
        });
}

void VolumeManager::Apply(const VolumeCategory& category) const
{
    const VolumeState& state = m_currentState.at(category.m_categoryName);
    Engine::AudioBus& bus = Engine::Audio::Current().Bus(category.m_audioBusPath);
    bus.SetMuted(
        state.m_muted || state.m_scopedMutes > 0 || m_globalMuteScope > 0 ||
        (category.m_muteIfSystemAudioPlaying && m_systemMusicPlaying));
    bus.SetVolume(state.m_volume);
}

void VolumeManager::Apply(const std::string& category) const
{
    Apply(*std::ranges::find(m_categories, category, &VolumeCategory::m_categoryName));
}

void VolumeManager::ApplyAll() const
{
    for (const VolumeCategory& category : m_categories)
        Apply(category);
}

void VolumeManager::SetCategoryVolume(const std::string& category, float volume)
{
    m_currentState.at(category).m_volume = volume;
    m_saved->SetFloat(VolumeKey(category), volume);
    Apply(category);
}

void VolumeManager::SetCategoryMute(const std::string& category, bool mute)
{
    m_currentState.at(category).m_muted = mute;
    m_saved->SetBool(MuteKey(category), mute);
    Apply(category);
}

void VolumeManager::PushGlobalMute()
{
    ++m_globalMuteScope;
    ApplyAll();
}

void VolumeManager::PopGlobalMute()
{
    Pop(m_globalMuteScope, "global scoped");
    ApplyAll();
}

void VolumeManager::PushScopedMute(const std::string& category)
{
    ++m_currentState.at(category).m_scopedMutes;
    Apply(category);
}

void VolumeManager::PopScopedMute(const std::string& category)
{
    Pop(m_currentState.at(category).m_scopedMutes, "scoped");
    Apply(category);
}

void VolumeManager::Flush()
{
    Core::DefaultSave::Instance().Save();
}

} // namespace Sounds
