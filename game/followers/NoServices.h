#pragma once

#include "game/followers/MatchServices.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

// Stands in for a service that this build doesn't have, and says so at the first use.
class AbsentService
{
protected:
    explicit AbsentService(const char* name) : m_name(name) {}
    void SayOnce()
    {
        if (!std::exchange(m_hasSaid, true))
            Core::Log::Info(LogID::CORE, "{0}: there are none in this build", m_name);
    }

private:
    const char* m_name;
    bool m_hasSaid = false;
};

class NoInterstitials : public IInterstitials, private AbsentService
{
public:
    NoInterstitials() : AbsentService("Interstitials") {}
    void Cache(std::string_view /*placementId*/) override { SayOnce(); }
    Engine::Task<> Play(std::string_view /*adPurpose*/, std::string_view /*placementId*/) override
    {
        SayOnce();
        co_return;
    }
};

class NoMatchReports : public IMatchReports, private AbsentService
{
public:
    NoMatchReports() : AbsentService("Reports of matches") {}
    void LevelLoaded(const GameState&, std::string_view /*level*/, double /*milliseconds*/) override { SayOnce(); }
    void BoostConsumed(BoostType, int /*used*/, int /*newBalance*/, std::string_view /*levelId*/) override
    {
        SayOnce();
    }
};

} // namespace Game
