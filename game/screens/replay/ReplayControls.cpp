#include "game/screens/replay/ReplayControls.h"

#include "engine/objects/Values.h"

namespace Game
{

using Rollback::SubFrame;

namespace
{

const Engine::RegisteredType<ReplayControls> s_type;

constexpr float Speeds[] = {1, 2, 4, 0.25F, 0.5F};

} // namespace

void ReplayControls::Describe(Engine::TypeBuilder<ReplayControls>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ReplayControls::m_playText, &ReplayControls::m_pauseText, &ReplayControls::m_playPauseButton,
        &ReplayControls::m_speedButton, &ReplayControls::m_trackSlider, &ReplayControls::m_currentFrameText>();
    type.Method<&ReplayControls::OnPlayPauseClicked>("OnPlayPauseClicked");
    type.Method<&ReplayControls::OnSpeedClicked>("OnSpeedClicked");
    type.Method<&ReplayControls::OnTrackSliderChanged>("OnTrackSliderChanged");
}

void ReplayControls::SetRunner(Rollback::ReplayRunner* runner)
{
    m_runner = runner;
    m_prevSubstepFrame.reset();
    RefreshUI();
}

void ReplayControls::OnPlayPauseClicked()
{
    m_runner->IsPlaying() ? m_runner->Pause() : m_runner->Play();
    m_prevSubstepFrame.reset();
}

void ReplayControls::OnSpeedClicked()
{
    const auto* current = std::ranges::find(Speeds, m_runner->Speed());
    m_runner->SetSpeed(current + 1 == std::end(Speeds) ? Speeds[0] : current[1]);
    m_prevSubstepFrame.reset();
}

void ReplayControls::OnTrackSliderChanged(float value)
{
    m_runner->SeekSubstep(m_runner->ToSubFrames(m_runner->FirstFrameNumber()) + SubFrame(int(value)));
    m_prevSubstepFrame.reset();
}

void ReplayControls::RefreshUI()
{
    const auto end = m_runner ? m_runner->ToSubFrames(m_runner->LastFrameNumber()) : SubFrame::None;
    m_playPauseButton->SetInteractable(m_runner && m_runner->CurrentSubstepFrameNumber() < end);
    m_speedButton->SetInteractable(m_runner);
    m_trackSlider->SetInteractable(m_runner);
    if (!m_runner)
        return m_currentFrameText->SetText("-");
    const SubFrame current = m_runner->CurrentSubstepFrameNumber();
    if (std::exchange(m_prevSubstepFrame, current) == current)
        return;
    const SubFrame first = m_runner->ToSubFrames(m_runner->FirstFrameNumber());
    m_playPauseButton->SetContent(UI::SuperButtonText(m_runner->IsPlaying() ? m_pauseText : m_playText));
    m_speedButton->SetContent(UI::SuperButtonText(Engine::Format("{0} x", m_runner->Speed())));
    m_trackSlider->SetMaxValue(float(int(end - first)));
    m_trackSlider->SetValueWithoutNotify(float(int(current - first)));
    m_currentFrameText->SetText(Engine::Format("{0} ({1})", m_runner->CurrentFrameNumber(), current));
}

} // namespace Game
