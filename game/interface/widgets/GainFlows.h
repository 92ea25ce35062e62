#pragma once

#include "engine/events/Event.h"
#include "game/interface/widgets/UIParticleFlowEffect.h"

namespace Game
{

// What the player gains flies to where it is counted. Each screen has one of either kind at the most; whatever waits
// for its arrival finds it there.
class GainFlow : public Engine::Component
{
public:
    // Since the last gain began.
    bool HasParticleReachedTarget() const { return m_particleFlowEffect->m_hasParticleReachedTarget; }
    bool HasCompleted() const { return m_particleFlowEffect->Completed(); }
    void Clear() { m_particleFlowEffect->Clear(); }

    static void Describe(Engine::TypeBuilder<GainFlow>& type);

protected:
    Engine::Ref<UIParticleFlowEffect> m_particleFlowEffect;
};

class CoinGainFlow : public GainFlow
{
public:
    void PlayerGainedCoins(int amount, const Engine::Transform& from);

    // The more coins, the fewer pictures for each: never 200.
    static int ParticlesFor(int amount);

    static void Describe(Engine::TypeBuilder<CoinGainFlow>& type) { type.Base<GainFlow>(); }
};

// A part of a screen that shows the player's experience where it is earned.
class IXPOrigin
{
public:
    virtual ~IXPOrigin() = default;
    virtual const Engine::Transform* XPStarOrigin() const = 0; // Null while it doesn't show the player.
};

// Stars for the experience that the player gains while the screen is there. They come from the
// screen's IXPOrigin.
class XPGainFlow : public GainFlow
{
public:
    void PlayerGainedXP(int xp);

    void OnEnable() override;
    void OnDisable() override { m_xpGained.Reset(); }
    static void Describe(Engine::TypeBuilder<XPGainFlow>& type);

private:
    int m_particlesPerXP = 1;
    Engine::Subscription<int> m_xpGained;
};

} // namespace Game
