#pragma once

#include "engine/objects/Asset.h"
#include "packages/core/gameobjectpool/Poolable.h"

#include <vector>

namespace Core
{

// A source and how many copies of it shall lie ready.
template<class T>
struct PrewarmData
{
    Engine::Ref<T> m_prefab;
    unsigned m_count = 0;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("Prefab", m_prefab);
        archive.Field("Count", m_count);
    }
};

// What a pool scope holds from the start. One scope at a time uses it.
class ObjectPoolPrewarmerProfile : public Engine::Asset
{
public:
    std::vector<PrewarmData<Engine::GameObject>> m_gameObjectPrewarmData;
    std::vector<PrewarmData<Engine::Component>> m_componentPrewarmData;
    std::vector<PrewarmData<Poolable>> m_poolablePrewarmData;

    int m_activeScopeID = -2; // The pool's own: the scope that uses it, -2 when none does.

    // In the order of prewarming, without those that are empty.
    std::vector<PrewarmData<Engine::Object>> AllPrewarmData() const;

    static void Describe(Engine::TypeBuilder<ObjectPoolPrewarmerProfile>& type);
};

} // namespace Core
