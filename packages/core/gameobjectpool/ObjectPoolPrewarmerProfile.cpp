/*
 * Registers the profile's three lists as its described fields and flattens them into one list of
 * plain object references, which a scope works through when it prewarms.
 */
#include "packages/core/gameobjectpool/ObjectPoolPrewarmerProfile.h"

#include "engine/objects/Values.h"

namespace Core
{

namespace
{
const Engine::RegisteredType<ObjectPoolPrewarmerProfile> s_type;
} // namespace

void ObjectPoolPrewarmerProfile::Describe(Engine::TypeBuilder<ObjectPoolPrewarmerProfile>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &ObjectPoolPrewarmerProfile::m_gameObjectPrewarmData, &ObjectPoolPrewarmerProfile::m_componentPrewarmData,
        &ObjectPoolPrewarmerProfile::m_poolablePrewarmData>();
}

std::vector<PrewarmData<Engine::Object>> ObjectPoolPrewarmerProfile::AllPrewarmData() const
{
    std::vector<PrewarmData<Engine::Object>> all;
    // Entries without a source or with a count of 0 are left out, so a half-filled profile does no
    // harm.
    const auto add = [&all](const auto& list)
    {
        for (const auto& data : list)
            if (data.m_prefab && data.m_count > 0)
                all.push_back({data.m_prefab, data.m_count});
    };
    // Poolables go first: under a frame rate limit, the lists added later are ready later.
    add(m_poolablePrewarmData);
    add(m_componentPrewarmData);
    add(m_gameObjectPrewarmData);
    return all;
}

} // namespace Core
