#include "packages/core/application/SessionManager.h"

#include "packages/core/application/Application.h"
#include "packages/core/keyvaluesave/DefaultSave.h"

namespace Core
{

SessionManager::SessionManager()
{
    SetSessionCount(SessionCount() + 1);
    m_onPaused = Application::ApplicationPaused().Add(
        [this](bool paused)
        {
            if (!paused)
                SetSessionCount(SessionCount() + 1);
        });
}

void SessionManager::Dispose()
{
    Application::ApplicationPaused().Remove(m_onPaused);
}

int SessionManager::SessionCount() const
{
    return DefaultSave::Instance().GetInt(SessionCountKey, 0);
}

void SessionManager::SetSessionCount(int count)
{
    DefaultSave::Instance().SetInt(SessionCountKey, count);
}

} // namespace Core
