#include "packages/treeflowmanager/flow/SceneField.h"

#include "engine/objects/Values.h"

namespace Flow
{

SceneField PlatformSceneField::ForActivePlatform() const
{
    for (const PlatformScenePair& pair : m_platformSceneList)
        if (Core::PlatformUtility::IsValidForActivePlatform(pair.m_platformFlag))
            return pair.m_scenePath;
    return {};
}

void SceneField::Visit(Engine::Archive& archive)
{
    archive.Field("m_scenePath", m_scenePath);
    archive.Field("m_assetBundle", m_assetBundle);
}

void PlatformSceneField::PlatformScenePair::Visit(Engine::Archive& archive)
{
    archive.Field("PlatformFlag", m_platformFlag);
    archive.Field("ScenePath", m_scenePath);
}

void PlatformSceneField::Visit(Engine::Archive& archive)
{
    archive.Field("m_platformSceneList", m_platformSceneList);
}

} // namespace Flow
