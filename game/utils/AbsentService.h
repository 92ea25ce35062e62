#pragma once

#include "engine/context/Context.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <set>

namespace Game
{

// Stands in for a service that this build doesn't have, and says so at the first use. It keeps nothing itself, so that
// all games share one of each, see Absent.
class AbsentService
{
protected:
    explicit AbsentService(const char* name) : m_name(name) {}
    void SayOnce() const
    {
        if (s_said->insert(m_name).second)
            Core::Log::Info(LogID::CORE, "{0}: there are none in this build", m_name);
    }

private:
    inline static const Engine::ApplicationState<std::set<std::string_view>> s_said;

    const char* m_name;
};

template<class Service>
Service& Absent()
{
    static_assert(std::is_base_of_v<AbsentService, Service>);
    static Service s_service;
    return s_service;
}

} // namespace Game
