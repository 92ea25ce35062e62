#pragma once

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/objects/Find.h"
#include "engine/text/Format.h"

#include <stdexcept>
#include <string>

namespace Core
{

enum class CreationFlags : int
{
    None = 0,                   // The instance must have woken in a scene before it is asked for.
    AllowAutomaticCreation = 1, // Asking makes one when there is none.
    AllowFindObjects = 2,       // Asking looks for an active one in the loaded scenes first.
    DontDestroyOnLoad = 4       // On waking it moves to the root and survives scene loads.
};

constexpr CreationFlags operator|(CreationFlags a, CreationFlags b)
{
    return CreationFlags(int(a) | int(b));
}
constexpr bool Has(CreationFlags flags, CreationFlags flag)
{
    return (int(flags) & int(flag)) != 0;
}

// A singleton that is used in a way that its class doesn't allow.
class AccessViolationException : public std::logic_error
{
public:
    using std::logic_error::logic_error;
};

// A component of which an application has one at the most, reached through `T::Instance()`. Managers derive from one
// of the three kinds below:
//
//     class AudioManager : public Core::Singleton<AudioManager> { ... };
//
// A class that overrides OnWake or OnDestroy calls the base's first.
template<class T, CreationFlags Flags>
class BaseSingleton : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = -31998;
    static constexpr CreationFlags CreationProperties = Flags;

    // The one instance, found or made as the class allows; an AccessViolationException when it may do neither. None
    // only while the application isn't playing.
    static T* Instance();
    // Whether there is one, without looking or making.
    static bool Exists() { return bool(*s_instance); }

    void OnWake() override;
    void OnDestroy() override;

private:
    static T* FindInstance();
    static T* CreateInstance();
    static std::string ClassName() { return std::string(Engine::Type::Of<T>().ShortName()); }

    inline static const Engine::ApplicationState<Engine::Ref<Engine::Component>> s_instance;
};

template<class T>
using Singleton = BaseSingleton<
    T, CreationFlags::AllowAutomaticCreation | CreationFlags::AllowFindObjects | CreationFlags::DontDestroyOnLoad>;
template<class T>
using SingletonBehaviour = BaseSingleton<T, CreationFlags::AllowAutomaticCreation | CreationFlags::DontDestroyOnLoad>;
template<class T>
using SceneSingleton = BaseSingleton<T, CreationFlags::None>;

template<class T, CreationFlags Flags>
T* BaseSingleton<T, Flags>::Instance()
{
    if (Engine::Component* instance = s_instance->Get())
        return static_cast<T*>(instance);
    if (!Engine::Device::Current().m_isPlaying)
        return nullptr;

    T* instance = FindInstance();
    if (!instance)
        instance = CreateInstance();
    *s_instance = instance;
    return instance;
}

template<class T, CreationFlags Flags>
T* BaseSingleton<T, Flags>::FindInstance()
{
    if constexpr (!Has(Flags, CreationFlags::AllowFindObjects))
        return nullptr;
    const std::vector<T*> found = Engine::FindObjects<T>();
    if (found.size() <= 1)
        return found.empty() ? nullptr : found.front();

    std::string names;
    for (const T* component : found)
        names += (names.empty() ? "" : ", ") + component->Name();
    throw AccessViolationException(
        Engine::Format("Multiple instances of {0} attached to {1} objects: ", ClassName(), names));
}

template<class T, CreationFlags Flags>
T* BaseSingleton<T, Flags>::CreateInstance()
{
    if constexpr (Has(Flags, CreationFlags::AllowAutomaticCreation))
        return &Engine::GameObject::Create(ClassName()).template AddComponent<T>();
    throw AccessViolationException(Engine::Format(
        "Creating Singleton: {0} these should be instantiated in the scene not at runtime", ClassName()));
}

template<class T, CreationFlags Flags>
void BaseSingleton<T, Flags>::OnWake()
{
    if (Exists() && s_instance->Get() != this)
    {
        Engine::DestroyImmediate(this);
        throw AccessViolationException(
            Engine::Format("Multiple instances of singleton (type:{0}) detected! Very strange!", ClassName()));
    }
    *s_instance = this;
    if constexpr (Has(Flags, CreationFlags::DontDestroyOnLoad))
    {
        GetTransform().SetParent(nullptr);
        Engine::KeepOnLoad(GetGameObject());
    }
}

template<class T, CreationFlags Flags>
void BaseSingleton<T, Flags>::OnDestroy()
{
    if (s_instance->Get() == this)
        *s_instance = nullptr;
}

} // namespace Core
