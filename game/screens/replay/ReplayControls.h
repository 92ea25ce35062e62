#pragma once

#include "engine/ui/controls/Slider.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "packages/rollback/replay/ReplayRunner.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

// The buttons under a replay: to play and pause, to look at any moment of it, and to watch it faster or slower.
class ReplayControls : public Engine::Component
{
public:
    // Null for none, in which case they can't be used.
    void SetRunner(Rollback::ReplayRunner* runner);

    // For the buttons and the slider.
    void OnPlayPauseClicked();
    void OnSpeedClicked();
    void OnTrackSliderChanged(float value);

    void OnUpdate() override { RefreshUI(); }
    static void Describe(Engine::TypeBuilder<ReplayControls>& type);

private:
    void RefreshUI();

    std::string m_playText = "Play";
    std::string m_pauseText = "Pause";
    Engine::Ref<RIROSuperButton> m_playPauseButton;
    Engine::Ref<RIROSuperButton> m_speedButton;
    Engine::Ref<Engine::Slider> m_trackSlider; // In sub-frames from the first one.
    Engine::Ref<UI::SmartText> m_currentFrameText;

    Rollback::ReplayRunner* m_runner = nullptr;
    std::optional<Rollback::SubFrame> m_prevSubstepFrame; // As shown. None after other changes.
};

} // namespace Game
