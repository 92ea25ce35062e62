#pragma once

#include "engine/ui/controls/Slider.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/Badges.h"
#include "game/interface/widgets/RIROSuperButton.h"

namespace Game
{

// What players set as they like it, and the ways to all that is seldom needed. Opened with the text "menu" or "game" it
// shows what belongs there, and without one everything.
class SettingsPopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // For its controls. A slider that is moved ends the silence.
    void OnSFXVolumeChanged(float newVolume);
    void OnMusicVolumeChanged(float newVolume);
    void ToggleMuteSFX();
    void ToggleMuteMusic();
    void ToggleCameraInverted();
    void OnEmoteEnabledToggled();

    // For its buttons.
    void OnChangeNameButtonPressed() { Flow().Trigger("EnterNamePopup"); }
    void OnTutorialButtonPressed();
    void OnLeaveGameButtonPressed() { Flow().LeaveGameAndGoToMainMenu().Forget(); }
    void OnCreditsButtonPressed() { Flow().Trigger("CreditsPopup"); }
    void OnInboxButtonPressed() { Flow().Trigger("InboxPopup"); }
    void OnLanguageButtonPressed() { Flow().Trigger("LanguagePopup"); }
    void OnTOUButtonPressed() const;
    void OnFAQButtonPressed() const;
    void OnSupportButtonPressed() const;
    void OnMoreGamesButtonPressed() const;
    void OnDataPrivacyButtonPressed() const;

    static void Describe(Engine::TypeBuilder<SettingsPopup>& type);

private:
    using Objects = std::vector<Engine::Ref<Engine::GameObject>>;

    void ShowSettings();
    void ShowControlsFor(const Flow::FlowContext& context);
    void RefreshInvertButton(bool cameraInverted);
    void RefreshEmotesEnabledButton(bool enabled);
    void OpenURL(std::string url) const;
    Engine::Task<> AskAboutPrivacy() const;

    Engine::Ref<Engine::Slider> m_sfxSlider;
    Engine::Ref<Engine::Slider> m_musicSlider;
    Engine::Ref<RIROSuperToggle> m_audioToggle; // These two are on while there is silence.
    Engine::Ref<RIROSuperToggle> m_musicToggle;
    Engine::Ref<RIROSuperToggle> m_cameraInvertToggle;
    Engine::Ref<RIROSuperToggle> m_emotesEnabledToggle;
    Objects m_gameUIGroup; // Only for somebody who is in a match.
    Objects m_menuUIGroup;
    std::vector<Engine::Ref<ABadgeComponent>> m_badges;
};

} // namespace Game
