/*
 * Keeps the application's scenes and empties, adds and removes them. A SceneList starts with one
 * active scene and a persistent one held apart from the list, which Find doesn't search. Scenes
 * store only plain pointers to their root transforms; Transform keeps these up to date, so
 * clearing means destroying or unlinking roots until none is left.
 */
#include "engine/objects/Scene.h"

#include "engine/context/Context.h"
#include "engine/objects/ComponentLoop.h"
#include "engine/objects/Transform.h"

#include <algorithm>

namespace Engine
{

namespace
{
const ApplicationState<SceneList> s_scenes;
} // namespace

void Scene::Clear()
{
    // One that goes may take others along, or bring new ones.
    while (!m_roots.empty())
    {
        GameObject& root = m_roots.back()->GetGameObject();
        // A root that is already being destroyed isn't destroyed again but linked to neither
        // parent nor scene, which takes it off m_roots. If it stayed there, the loop would meet it
        // again and never end.
        if (ComponentLoop::IsBeingDestroyed(root))
            m_roots.back()->Link(nullptr, nullptr);
        else
            DestroyImmediate(&root);
    }
}

SceneList::SceneList() : m_persistent("Persistent", "")
{
    m_active = &Add("Main", "");
}

SceneList& SceneList::Current()
{
    return *s_scenes;
}

Scene* SceneList::Find(std::string_view nameOrPath) const
{
    const auto found = std::ranges::find_if(
        m_scenes, [&](const auto& scene) { return scene->Name() == nameOrPath || scene->Path() == nameOrPath; });
    return found == m_scenes.end() ? nullptr : found->get();
}

Scene& SceneList::Add(std::string name, std::string path)
{
    // Scenes are held by pointer, so m_active and references to them stay valid when the vector
    // grows.
    return *m_scenes.emplace_back(std::make_unique<Scene>(std::move(name), std::move(path)));
}

void SceneList::Remove(Scene& scene)
{
    if (m_scenes.size() == 1)
        throw std::logic_error("The last scene can't be removed: " + scene.Name());
    scene.Clear();
    // Read after Clear, as code that runs there may call SetActive, and before the erase, which
    // ends the life of scene.
    const bool wasActive = m_active == &scene;
    std::erase_if(m_scenes, [&](const auto& candidate) { return candidate.get() == &scene; });
    if (wasActive)
        m_active = m_scenes.front().get();
}

void SceneList::RemoveAll()
{
    ComponentLoop::Current().StopWaking();
    for (const auto& scene : m_scenes)
        scene->Clear();
    m_persistent.Clear();
}

std::vector<Transform*> SceneList::Roots()
{
    std::vector<Transform*> roots;
    for (const auto& scene : m_scenes)
        roots.insert(roots.end(), scene->Roots().begin(), scene->Roots().end());
    roots.insert(roots.end(), m_persistent.Roots().begin(), m_persistent.Roots().end());
    return roots;
}

void KeepOnLoad(GameObject& root)
{
    MoveToScene(root, SceneList::Current().Persistent());
}

void MoveToScene(GameObject& root, Scene& scene)
{
    if (root.Parent())
        throw std::invalid_argument("Only a root can change its scene: " + root.Name());
    if (root.GetScene() != &scene)
        root.Place(scene);
}

} // namespace Engine
