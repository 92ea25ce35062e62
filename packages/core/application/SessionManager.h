#pragma once

#include "engine/events/Event.h"
#include "packages/core/singletons/SimpleSingleton.h"

#include <string_view>

namespace Core
{

// Counts how often the application was started or resumed since it was installed. It counts from its first use on; the
// count reaches the disk with the default save's next save.
class SessionManager : public SimpleSingleton<SessionManager>
{
public:
    static constexpr std::string_view SessionCountKey = "param:sc";

    SessionManager();
    void Dispose() override;

    int SessionCount() const;
    void SetSessionCount(int count);

private:
    Engine::HandlerId m_onPaused;
};

} // namespace Core
