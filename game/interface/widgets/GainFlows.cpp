#include "game/interface/widgets/GainFlows.h"

#include "engine/objects/Values.h"
#include "game/economy/Economy.h"
#include "game/interface/RIROPopup.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <numbers>

namespace Game
{

namespace
{
const Engine::RegisteredType<CoinGainFlow> s_coins;
const Engine::RegisteredType<XPGainFlow> s_xp;
} // namespace

int CoinGainFlow::ParticlesFor(int amount)
{
    return int(std::atan(float(amount) / 100) * 400 / std::numbers::pi_v<float>);
}

void CoinGainFlow::PlayerGainedCoins(int amount, const Engine::Transform& from)
{
    const int particles = ParticlesFor(amount);
    Core::Log::Info(LogID::UI, "DISPLAY AMOUNT: {0}", particles);
    m_particleFlowEffect->m_hasParticleReachedTarget = false;
    m_particleFlowEffect->SpawnParticles(particles, from);
}

void XPGainFlow::OnEnable()
{
    m_xpGained = {RIROPopup::Of(*this).Game().m_economy.m_levels.OnXPGained(), [this](int xp) { PlayerGainedXP(xp); }};
}

// Without one there is nothing to wait for.
void XPGainFlow::PlayerGainedXP(int xp)
{
    const auto* earned = RIROPopup::Of(*this).Find<IXPOrigin>();
    const Engine::Transform* origin = earned ? earned->XPStarOrigin() : nullptr;
    m_particleFlowEffect->m_hasParticleReachedTarget = !origin;
    if (origin)
        m_particleFlowEffect->SpawnParticles(xp * m_particlesPerXP, *origin);
}

void GainFlow::Describe(Engine::TypeBuilder<GainFlow>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&GainFlow::m_particleFlowEffect>();
}

void XPGainFlow::Describe(Engine::TypeBuilder<XPGainFlow>& type)
{
    type.Base<GainFlow>();
    type.Fields<&XPGainFlow::m_particlesPerXP>();
}

} // namespace Game
