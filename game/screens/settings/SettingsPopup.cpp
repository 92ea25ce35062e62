#include "game/screens/settings/SettingsPopup.h"

#include "engine/objects/Values.h"
#include "game/audio/AudioManager.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/interface/PrivacyLinks.h"
#include "game/liveservices/RIROConsentManager.h"
#include "game/match/RIROSimulation.h"
#include "game/profile/RIROSave.h"
#include "game/screens/match/guidance/TutorialContext.h"
#include "game/stage/camera/CameraLocalInput.h"
#include "game/utils/Links.h"
#include "game/utils/LogID.h"
#include "packages/core/links/Links.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<SettingsPopup> s_type;

struct FromMenuContext : ITutorialContext
{
    bool TutorialPopup_FromMenu() const override { return true; }
};

} // namespace

Engine::Task<> SettingsPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    ShowSettings();
    for (const auto& badge : m_badges)
        badge->Refresh();
    ShowControlsFor(context);
}

void SettingsPopup::ShowSettings()
{
    const AudioManager& audio = Game().m_audio;
    m_audioToggle->SetIsOnWithoutNotify(audio.SFXMuted());
    m_sfxSlider->SetValueWithoutNotify(audio.SFXVolume());
    m_musicToggle->SetIsOnWithoutNotify(audio.MusicMuted());
    m_musicSlider->SetValueWithoutNotify(audio.MusicVolume());

    const bool isInverted = CameraLocalInput::Inverted.Get();
    m_cameraInvertToggle->SetIsOnWithoutNotify(isInverted);
    RefreshInvertButton(isInverted);
    const bool hasEmotes = RIROSave::EmotesEnabled.Get();
    m_emotesEnabledToggle->SetIsOnWithoutNotify(hasEmotes);
    RefreshEmotesEnabledButton(hasEmotes);
}

void SettingsPopup::ShowControlsFor(const Flow::FlowContext& context)
{
    if (!context.HaveUserData())
        return;
    std::string place = context.GetUserData<std::string>();
    std::ranges::transform(place, place.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    if (place != "menu" && place != "game")
    {
        Core::Log::Warning(LogID::CORE, "Settings Menu Opened with Invalid Context. Displaying Full Menu");
        return;
    }
    for (const auto& object : m_gameUIGroup)
        object->SetActive(place == "game");
    for (const auto& object : m_menuUIGroup)
        object->SetActive(place == "menu");
}

// ---- Sound and music -----------------------------------------------------------------------------------------------

void SettingsPopup::OnSFXVolumeChanged(float newVolume)
{
    constexpr float Steps = 10; // At each of them the player hears how loud it is now.
    AudioManager& audio = Game().m_audio;
    const bool hasStepped = std::lround(Steps * newVolume) != std::lround(Steps * audio.SFXVolume());
    audio.SetSFXVolume(newVolume);
    if (audio.SFXMuted())
        m_audioToggle->SetIsOn(false);
    if (hasStepped)
        audio.PlayOneShot("event:/SFX/Interface/Press");
}

void SettingsPopup::OnMusicVolumeChanged(float newVolume)
{
    Game().m_audio.SetMusicVolume(newVolume);
    if (Game().m_audio.MusicMuted())
        m_musicToggle->SetIsOn(false);
}

void SettingsPopup::ToggleMuteSFX()
{
    Game().m_audio.ToggleSFXMuted();
}

void SettingsPopup::ToggleMuteMusic()
{
    Game().m_audio.ToggleMusicMuted();
}

// ---- Play ----------------------------------------------------------------------------------------------------------

void SettingsPopup::ToggleCameraInverted()
{
    CameraLocalInput::Inverted.Set(m_cameraInvertToggle->IsOn());
    PlayerProfile::Save();
    RefreshInvertButton(m_cameraInvertToggle->IsOn());
}

void SettingsPopup::OnEmoteEnabledToggled()
{
    RIROSave::EmotesEnabled.Set(!RIROSave::EmotesEnabled.Get());
    RefreshEmotesEnabledButton(RIROSave::EmotesEnabled.Get());
}

void SettingsPopup::RefreshInvertButton(bool cameraInverted)
{
    m_cameraInvertToggle->SetContent(SuperButtonLocalisedSubtextContent(
        cameraInverted ? "settings.pan_right_to_left" : "settings.pan_left_to_right"));
}

void SettingsPopup::RefreshEmotesEnabledButton(bool enabled)
{
    m_emotesEnabledToggle->SetContent(
        SuperButtonLocalisedSubtextContent(enabled ? "settings.enabled" : "settings.disabled"));
}

// ---- Ways out ------------------------------------------------------------------------------------------------------

void SettingsPopup::OnTutorialButtonPressed()
{
    Flow().TriggerWithContext("TutorialPopup", FromMenuContext());
}

void SettingsPopup::OnTOUButtonPressed() const
{
    OpenURL(Core::Links::TermsOfUse());
}

void SettingsPopup::OnFAQButtonPressed() const
{
    OpenURL(Core::Links::Questions());
}

void SettingsPopup::OnSupportButtonPressed() const
{
    OpenURL(Core::Links::CustomerSupport());
}

void SettingsPopup::OnMoreGamesButtonPressed() const
{
    OpenURL(Core::Links::MoreGames());
}

void SettingsPopup::OnDataPrivacyButtonPressed() const
{
    AskAboutPrivacy().Forget();
}

Engine::Task<> SettingsPopup::AskAboutPrivacy() const
{
    RIROConsentManager& consent = Game().m_live.m_consent;
    GenericMessagePopup::Context message{"settings.privacy", "privacy.text"};
    message.m_links = PrivacyLinks(consent);
    message.m_buttons.push_back({"BUTTON_OK", false, UI::SuperButtonType::CTA});
    if (consent.HasChoices())
        message.m_buttons.push_back({"privacy.ads", true});
    if (co_await Game().m_messages.ShowAsync(std::move(message)))
        consent.OpenManageConsentLink();
}

void SettingsPopup::OpenURL(std::string url) const
{
    Utils::OpenSoon(std::move(url), Game().m_simulation.GetMatch().LocalPlayerId()).Forget();
}

void SettingsPopup::Describe(Engine::TypeBuilder<SettingsPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &SettingsPopup::m_sfxSlider, &SettingsPopup::m_musicSlider, &SettingsPopup::m_audioToggle,
        &SettingsPopup::m_musicToggle, &SettingsPopup::m_cameraInvertToggle, &SettingsPopup::m_emotesEnabledToggle,
        &SettingsPopup::m_gameUIGroup, &SettingsPopup::m_menuUIGroup, &SettingsPopup::m_badges>();
    type.Method<&SettingsPopup::OnSFXVolumeChanged>("OnSFXVolumeChanged");
    type.Method<&SettingsPopup::OnMusicVolumeChanged>("OnMusicVolumeChanged");
    type.Method<&SettingsPopup::ToggleMuteSFX>("ToggleMuteSFX");
    type.Method<&SettingsPopup::ToggleMuteMusic>("ToggleMuteMusic");
    type.Method<&SettingsPopup::ToggleCameraInverted>("ToggleCameraInverted");
    type.Method<&SettingsPopup::OnEmoteEnabledToggled>("OnEmoteEnabledToggled");
    type.Method<&SettingsPopup::OnChangeNameButtonPressed>("OnChangeNameButtonPressed");
    type.Method<&SettingsPopup::OnTutorialButtonPressed>("OnTutorialButtonPressed");
    type.Method<&SettingsPopup::OnLeaveGameButtonPressed>("OnLeaveGameButtonPressed");
    type.Method<&SettingsPopup::OnCreditsButtonPressed>("OnCreditsButtonPressed");
    type.Method<&SettingsPopup::OnInboxButtonPressed>("OnInboxButtonPressed");
    type.Method<&SettingsPopup::OnLanguageButtonPressed>("OnLanguageButtonPressed");
    type.Method<&SettingsPopup::OnTOUButtonPressed>("OnTOUButtonPressed");
    type.Method<&SettingsPopup::OnFAQButtonPressed>("OnFAQButtonPressed");
    type.Method<&SettingsPopup::OnSupportButtonPressed>("OnSupportButtonPressed");
    type.Method<&SettingsPopup::OnMoreGamesButtonPressed>("OnMoreGamesButtonPressed");
    type.Method<&SettingsPopup::OnDataPrivacyButtonPressed>("OnDataPrivacyButtonPressed");
}

} // namespace Game
