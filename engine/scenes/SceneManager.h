#pragma once

#include "engine/async/Task.h"
#include "engine/events/Event.h"
#include "engine/objects/Scene.h"

#include <string>
#include <string_view>

namespace Engine
{

enum class LoadMode
{
    Single,  // All other scenes go, but for objects that survive loads.
    Additive // The scene comes beside the others.
};

// A scene on its way. Await End, or look at it once a frame.
class SceneLoad
{
public:
    // 0 to 0.9 while the file is read; it stays there while the scene is held back, and 1 is the end.
    float Progress() const { return m_state->m_progress; }
    bool IsComplete() const { return m_end.IsComplete(); }

    // While activation is not allowed, the scene waits at 0.9.
    void SetActivationAllowed(bool allowed) { m_state->m_activationAllowed = allowed; }

    // The loaded scene, or the reason why there is none.
    const Task<Scene*>& End() const { return m_end; }

private:
    friend class SceneManager;
    struct State
    {
        float m_progress = 0;
        bool m_activationAllowed = true;
    };
    SceneLoad(std::shared_ptr<State> state, Task<Scene*> end) : m_state(std::move(state)), m_end(std::move(end)) {}

    std::shared_ptr<State> m_state;
    Task<Scene*> m_end;
};

// Loads and unloads the current application's scenes. A scene is named by its file's path without the ending, or by
// the path's last part when it lies in the folder "Scenes".
class SceneManager
{
public:
    static SceneManager& Current();

    // Ends in a later frame.
    SceneLoad Load(std::string nameOrPath, LoadMode mode);
    // The scene is there when the call returns.
    Scene& LoadAdditiveNow(std::string_view nameOrPath);
    // Ends in a later frame, with whether there was such a scene.
    Task<bool> Unload(std::string nameOrPath);

    Event<Scene&> m_sceneLoaded;
    Event<const std::string&> m_sceneUnloaded; // With the scene's name.

private:
    Task<Scene*> Run(std::string nameOrPath, LoadMode mode, std::shared_ptr<SceneLoad::State> state);
    Scene& Activate(const class ObjectFile& file, const std::string& path, LoadMode mode);
    void Remove(Scene& scene);
};

} // namespace Engine
