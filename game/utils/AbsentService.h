#pragma once

#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <utility>

namespace Game
{

// Stands in for a service that this build doesn't have, and says so at the first use.
class AbsentService
{
protected:
    explicit AbsentService(const char* name) : m_name(name) {}
    void SayOnce() const
    {
        if (!std::exchange(m_hasSaid, true))
            Core::Log::Info(LogID::CORE, "{0}: there are none in this build", m_name);
    }

private:
    const char* m_name;
    mutable bool m_hasSaid = false;
};

} // namespace Game
