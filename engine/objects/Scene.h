#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Engine
{

class GameObject;
class Transform;

// A set of object trees that come and go together.
class Scene
{
public:
    Scene(std::string name, std::string path) : m_name(std::move(name)), m_path(std::move(path)) {}
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    const std::string& Name() const { return m_name; }
    const std::string& Path() const { return m_path; }
    std::span<Transform* const> Roots() const { return m_roots; }

    // Destroys all objects, but for one that is going already and asks for this. That one leaves the scene.
    void Clear();

private:
    friend class Transform;

    std::string m_name;
    std::string m_path;
    std::vector<Transform*> m_roots;
};

// The current application's scenes. One is active: new objects come there. One more holds what survives scene loads.
class SceneList
{
public:
    SceneList();
    static SceneList& Current();

    // In the order of loading, without the one that survives.
    std::span<const std::unique_ptr<Scene>> Scenes() const { return m_scenes; }
    Scene* Find(std::string_view nameOrPath) const;
    Scene& Add(std::string name, std::string path);
    // Destroys the scene's objects and forgets it. When it was active, the first scene is from then on.
    void Remove(Scene& scene);
    // At the application's end: what is still made on the way doesn't come to life.
    void RemoveAll();

    Scene& Active() const { return *m_active; }
    void SetActive(Scene& scene) { m_active = &scene; }
    Scene& Persistent() { return m_persistent; }

    // All roots of all scenes, the surviving ones last.
    std::vector<Transform*> Roots();

private:
    std::vector<std::unique_ptr<Scene>> m_scenes;
    Scene m_persistent;
    Scene* m_active;
};

// Makes a root survive scene loads. Other objects are refused with an error.
void KeepOnLoad(GameObject& root);
void MoveToScene(GameObject& root, Scene& scene);

} // namespace Engine
