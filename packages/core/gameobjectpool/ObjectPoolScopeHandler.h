#pragma once

#include "engine/async/Cancellation.h"
#include "packages/core/gameobjectpool/ObjectPoolPrewarmerProfile.h"

namespace Core
{

// Holds a pool scope open while it is active.
class ObjectPoolScopeHandler : public Engine::Component
{
public:
    int m_scopeID = -1;
    Engine::Ref<ObjectPoolPrewarmerProfile> m_profile;
    bool m_autoPrewarm = false;
    unsigned m_targetPrewarmRateLimitFPS = 0;

    void OnEnable() override;
    void OnDisable() override;

    static void Describe(Engine::TypeBuilder<ObjectPoolScopeHandler>& type);

private:
    Engine::CancellationSource m_cancellationTokenSource; // Of the latest prewarming.
};

} // namespace Core
