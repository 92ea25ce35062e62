#include "game/cloudsave/LiveCloudSave.h"

#include "game/utils/LogID.h"
#include "packages/core/application/Application.h"
#include "packages/core/logging/Log.h"

namespace Game
{

// The game doesn't wait for the cloud: the player may have to choose, at a quiet moment.
Engine::Task<bool> LiveCloudSave::Initialise()
{
    if (!std::exchange(m_isListening, true))
    {
        m_screens.OnToyLeft().Add([this] { SaveToCloud(); });
        Core::Application::ApplicationPaused().Add(
            [this](bool paused)
            {
                if (!paused)
                    SaveToCloud();
            });
    }
    m_manager.SaveCurrent();
    return Engine::CompletedTask(true);
}

void LiveCloudSave::SaveToCloud()
{
    Core::Log::Info(LogID::CLOUD_SAVE, "RiroCloudSaveManager SaveToCloud");
    if (!m_screens.IsSettled())
        return Core::Log::Info(LogID::CLOUD_SAVE, "RiroCloudSaveManager: Unable to save while Loading");
    if (m_manager.IsResolvingConflict())
        return Core::Log::Info(LogID::CLOUD_SAVE, "RiroCloudSaveManager IsResolvingConflict");
    m_manager.SaveCurrent();
}

Engine::Task<bool> LiveCloudSave::Authenticate()
{
    const Engine::Completion<bool> answer;
    m_games.Authenticate([answer](bool isSignedIn) { answer.SetResult(isSignedIn); });
    return answer.GetTask();
}

} // namespace Game
