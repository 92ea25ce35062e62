#pragma once

#include "engine/context/Context.h"
#include "engine/objects/Type.h"
#include "engine/text/Format.h"

#include <memory>
#include <stdexcept>

namespace Core
{

// A plain object of which an application has one, made at the first use of `T::Instance()`.
template<class T>
class SimpleSingleton
{
public:
    static T& Instance()
    {
        if (!*s_instance)
        {
            // Stored once it is complete: making it may ask for others, but not for itself.
            auto instance = std::make_unique<T>();
            *s_instance = std::move(instance);
        }
        return **s_instance;
    }
    static bool Exists() { return bool(*s_instance); }

    // Requires an instance.
    static void Destroy()
    {
        if (!Exists())
            throw std::logic_error("There is no instance to destroy");
        (*s_instance)->Dispose();
        s_instance->reset();
    }

    virtual ~SimpleSingleton() = default;
    virtual void Dispose() {}

protected:
    SimpleSingleton()
    {
        if (Exists())
            throw std::logic_error(Engine::Format(
                "Singleton {0} already exist! Are you trying to instantiate it manually?",
                Engine::Detail::QualifiedName<T>()));
    }

private:
    inline static const Engine::ApplicationState<std::unique_ptr<T>> s_instance;
};

} // namespace Core
