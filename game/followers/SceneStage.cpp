#include "engine/objects/Scene.h"
#include "engine/objects/Transform.h"
#include "engine/scenes/SceneManager.h"
#include "engine/text/Format.h"
#include "game/followers/IMatchStage.h"
#include "game/world/Environment.h"
#include "game/world/LevelGroup.h"

namespace Game
{

namespace
{
template<class T>
T& RootOf(const std::string& sceneName)
{
    if (const Engine::Scene* scene = Engine::SceneList::Current().Find(sceneName))
        for (const Engine::Transform* root : scene->Roots())
            if (T* found = root->GetComponent<T>())
                return *found;
    throw std::runtime_error(
        Engine::Format("The scene '{0}' has no {1}", sceneName, Engine::Type::Of<T>().ShortName()));
}

} // namespace

Engine::Task<> SceneStage::LoadScene(std::string name)
{
    const Engine::SceneLoad load = Engine::SceneManager::Current().Load(std::move(name), Engine::LoadMode::Additive);
    co_await load.End();
}

Engine::Task<> SceneStage::UnloadScene(std::string name)
{
    co_await Engine::SceneManager::Current().Unload(std::move(name));
}

void SceneStage::ShowNode(const LevelOverrideData& level, SeasonConfig::Season /*season*/)
{
    LevelGroup& group = RootOf<LevelGroup>(level.m_level);
    RootOf<Environment>(level.m_environment).ToggleLevel(group.Name());
    const LevelNode* node = group.GetNodeFromIndex(level.m_node);
    if (!node)
        throw std::runtime_error(Engine::Format("The scene '{0}' has no node {1}", level.m_level, level.m_node));
    group.ToggleLevelNode(*node);
}

} // namespace Game
