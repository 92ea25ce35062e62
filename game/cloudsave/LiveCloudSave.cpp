#include "game/cloudsave/LiveCloudSave.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/Console.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "game/utils/ServerTime.h"
#include "packages/core/application/Application.h"
#include "packages/core/logging/Log.h"
#include "packages/orvane/services/TimeService.h"

namespace Game
{

using Core::Log;
using LogID::CLOUD_SAVE;

namespace
{

void NotePlaying()
{
    using Orvane::TimeService;
    if (TimeService::ServerTimeReliability() != TimeService::Reliability::NoTime)
        RIROSave::LastPlayed.Set(Utils::GetServerTime());
}

} // namespace

Engine::Task<> LiveCloudSave::FetchProfile()
{
    Listen();
    return m_manager.FetchProfile();
}

// Where the player has to choose, they do so at a quiet moment.
Engine::Task<bool> LiveCloudSave::Initialise()
{
    Listen();
    m_manager.Synchronise();
    Log::Info(CLOUD_SAVE, "RiroCloudSaveManager Initialised");
    return Engine::CompletedTask(true);
}

void LiveCloudSave::Listen()
{
    if (std::exchange(m_isListening, true))
        return;
    Log::Info(CLOUD_SAVE, "RiroCloudSaveManager Initialising");
    m_manager.BeginCounting();
    SignInLater().Forget();
    KeepSaved().Forget();
    PlayerProfile::OnProgress().Add(
        [this](bool isPaid)
        {
            NotePlaying();
            isPaid ? m_manager.CountChange() : m_manager.CountProgress();
        });
    m_manager.OnCloudSaveChanged().Add([] { Log::Info(CLOUD_SAVE, "RiroCloudSaveManager OnCloudSaveChanged"); });
    m_screens.OnToyLeft().Add([this] { SaveToCloud(); });
    Core::Application::ApplicationPaused().Add([this](bool paused) { paused ? Leave() : Return(); });
    Core::Application::ApplicationQuit().Add([this] { Leave(); });
}

// The phone may only have failed to when the game started. It knows as well who doesn't want to.
Engine::Task<> LiveCloudSave::SignInLater()
{
    constexpr int MostTries = 4;
    constexpr float SecondsBetween = 12;
    for (int tries = 0; tries < MostTries; ++tries)
    {
        co_await Engine::DelayRealtime(SecondsBetween);
        if (m_games.UserId().empty())
            Authenticate().Forget();
    }
}

// What couldn't be saved is tried again.
Engine::Task<> LiveCloudSave::KeepSaved()
{
    constexpr float SecondsAfterChange = 3; // More may follow.
    constexpr float SecondsBetween = 12;
    while (true)
    {
        co_await Engine::Until([this] { return m_manager.HasNews(); });
        co_await Engine::DelayRealtime(SecondsAfterChange);
        SaveToCloud();
        co_await Engine::DelayRealtime(SecondsBetween);
    }
}

void LiveCloudSave::SaveToCloud()
{
    Log::Info(CLOUD_SAVE, "RiroCloudSaveManager SaveToCloud");
    if (!m_screens.IsSettled())
        return Log::Info(CLOUD_SAVE, "RiroCloudSaveManager: Unable to save while Loading");
    if (m_manager.IsResolvingConflict())
        return Log::Info(CLOUD_SAVE, "RiroCloudSaveManager IsResolvingConflict");
    m_manager.Synchronise();
}

// The phone may end the game at any moment from now on.
void LiveCloudSave::Leave()
{
    if (m_manager.IsResolvingConflict())
        return; // The player may look at the other phone before they choose.
    NotePlaying();
    m_manager.SaveNow();
}

// The phone may have failed to sign the player in when the game started, and the game may go on for days.
void LiveCloudSave::Return()
{
    m_manager.BeginPlaying();
    if (m_games.UserId().empty())
        Authenticate().Forget();
    m_manager.Synchronise();
}

Engine::Task<bool> LiveCloudSave::Authenticate()
{
    const Engine::Completion<bool> answer;
    m_games.Authenticate(
        [answer](bool isSignedIn)
        {
            Engine::Console::Current().Log(isSignedIn ? "Authenticate - success" : "Authenticate - fail");
            answer.SetResult(isSignedIn);
        });
    return answer.GetTask();
}

} // namespace Game
