#pragma once

#include "packages/core/utils/PlatformUtility.h"

#include <string>
#include <vector>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Flow
{

// Names a scene.
struct SceneField
{
    std::string m_scenePath;
    std::string m_assetBundle; // That holds it; empty for one that is built in.

    void Visit(Engine::Archive& archive);
};

// Names a scene for each platform; the first pair that fits counts.
struct PlatformSceneField
{
    struct PlatformScenePair
    {
        Core::PlatformUtility::Platform m_platformFlag = Core::PlatformUtility::Platform::Everything;
        SceneField m_scenePath;

        void Visit(Engine::Archive& archive);
    };
    std::vector<PlatformScenePair> m_platformSceneList;

    // An empty one when nothing fits.
    SceneField ForActivePlatform() const;

    void Visit(Engine::Archive& archive);
};

} // namespace Flow
