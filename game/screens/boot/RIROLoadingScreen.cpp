/*
 * Moves the progress bar smoothly and titles the screen after the boot step now under way. OnShow
 * sets the title once by hand and then follows Boot's changes, OnUpdate eases the bar on each
 * frame, and OnPop ends the subscription and sends the bar to full.
 */
#include "game/screens/boot/RIROLoadingScreen.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/screens/boot/Boot.h"
#include "game/start/RiroSingletonInitialiser.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIROLoadingScreen> s_type;
} // namespace

void RIROLoadingScreen::OnShow(const Flow::FlowContext& context)
{
    LoadingScreen::OnShow(context);
    BootOnTextChanged();
    m_textChanged = {Boot::OnBootTextChanged(), [this] { BootOnTextChanged(); }};
}

void RIROLoadingScreen::OnUpdate()
{
    LoadingScreen::OnUpdate();
    // At 9, a frame of 0.02 seconds covers 18% of what is left. The limit of 1 below keeps a long
    // frame from overshooting: 0.2 seconds would give 1.8.
    const float haste = m_isLeaving ? 18 : 9; // Of what is left, in a second.
    const float left = (m_isLeaving ? 1 : m_progressBar->NormalisedValue()) - m_shownProgress;
    m_shownProgress += left * std::min(haste * Engine::Clock::Current().UnscaledDeltaTime(), 1.0F);
    m_progressBar->SetNormalisedValue(m_shownProgress);
}

Engine::Task<> RIROLoadingScreen::OnPop(Flow::FlowContext& context)
{
    m_textChanged.Reset();
    m_isLeaving = true;
    return LoadingScreen::OnPop(context);
}

void RIROLoadingScreen::OnDestroy()
{
    // The callback holds a bare this, so it must go before the object does, even if no pop came
    // first.
    m_textChanged.Reset();
    LoadingScreen::OnDestroy();
}

void RIROLoadingScreen::BootOnTextChanged()
{
    const std::span<const std::string> active = Boot::LoadingText();
    std::string names;
    for (const std::string& name : active)
        names += (names.empty() ? "" : ",") + name;
    if (!names.empty())
        Core::Log::Info(LogID::BOOT, "BootOnTextChanged: {0}", names);
    const std::string key = active.empty() ? "" : RiroSingletonInitialiser::LoadingKeyOf(active.front());
    m_localiseSmartText->SetKey(key.empty() ? "LOADING_TITLE" : key);
}

void RIROLoadingScreen::Describe(Engine::TypeBuilder<RIROLoadingScreen>& type)
{
    type.Base<LoadingScreen>();
    type.Fields<&RIROLoadingScreen::m_localiseSmartText>();
}

} // namespace Game
