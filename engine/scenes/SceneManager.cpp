#include "engine/scenes/SceneManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Workers.h"
#include "engine/context/Context.h"
#include "engine/objects/GameObject.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/ObjectFile.h"

namespace Engine
{

namespace
{

const ApplicationState<SceneManager> s_manager;

std::string ToPath(std::string_view nameOrPath)
{
    return nameOrPath.find('/') == std::string_view::npos ? "Scenes/" + std::string(nameOrPath)
                                                          : std::string(nameOrPath);
}

ObjectFile ReadScene(const AssetSource& source, const std::string& path)
{
    const std::optional<std::string> text = source.Read(path + ".json");
    if (!text)
        throw ObjectFileError(path + ": there is no such scene");
    return ObjectFile(path, *text);
}

} // namespace

SceneManager& SceneManager::Current()
{
    return *s_manager;
}

SceneLoad SceneManager::Load(std::string nameOrPath, LoadMode mode)
{
    const auto state = std::make_shared<SceneLoad::State>();
    return SceneLoad(state, Run(ToPath(nameOrPath), mode, state));
}

Task<Scene*> SceneManager::Run(std::string path, LoadMode mode, std::shared_ptr<SceneLoad::State> state)
{
    const std::shared_ptr<const ObjectFile> file =
        co_await RunOnWorker([source = Assets::Current().Source(), path]
                             { return std::make_shared<const ObjectFile>(ReadScene(*source, path)); });
    state->m_progress = 0.9F;
    FrameWait allowed = Until([state] { return state->m_activationAllowed; });
    co_await allowed;
    Scene& scene = Activate(*file, path, mode);
    state->m_progress = 1;
    co_return &scene;
}

Scene& SceneManager::LoadAdditiveNow(std::string_view nameOrPath)
{
    const std::string path = ToPath(nameOrPath);
    return Activate(ReadScene(*Assets::Current().Source(), path), path, LoadMode::Additive);
}

Scene& SceneManager::Activate(const ObjectFile& file, const std::string& path, LoadMode mode)
{
    ObjectFile::Contents contents;
    file.Load(contents);

    SceneList& scenes = SceneList::Current();
    Scene& scene = scenes.Add(path.substr(path.rfind('/') + 1), path);
    if (mode == LoadMode::Single)
    {
        scenes.SetActive(scene);
        while (scenes.Scenes().size() > 1)
            Remove(*scenes.Scenes().front());
    }
    GameObject::Place(contents.m_roots, scene);
    m_sceneLoaded.Raise(scene);
    return scene;
}

Task<bool> SceneManager::Unload(std::string nameOrPath)
{
    co_await NextFrame();
    Scene* scene = SceneList::Current().Find(nameOrPath);
    if (!scene)
        co_return false;
    Remove(*scene);
    co_return true;
}

void SceneManager::Remove(Scene& scene)
{
    const std::string name = scene.Name();
    SceneList::Current().Remove(scene);
    m_sceneUnloaded.Raise(name);
}

} // namespace Engine
