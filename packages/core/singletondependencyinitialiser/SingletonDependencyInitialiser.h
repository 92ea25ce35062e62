#pragma once

#include "engine/objects/Type.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace Core
{

// Starts managers, each as soon as all that it depends on is ready, many at the same time:
//
//     initialiser.AddSingleton(*BackEndManager::Instance());
//     initialiser.AddCallback("OnSignedIn", [](BackEndManager& backEnd) -> Engine::Task<bool> { ... });
//     initialiser.AddSingleton(*BotController::Instance());                 // its contract names what it depends on
//     initialiser.AddSingleton(*ConsentManager::Instance(), {"OnSignedIn"}); // waits for the callback too
//     const bool success = co_await initialiser.Run();
//
// The order of registration doesn't matter to dependencies.
class SingletonDependencyInitialiser
{
public:
    // The part that is done, up to 1, and the names of those at work: a manager's class or a callback's id. The list
    // is valid during the call only.
    using ProgressChangedDelegate =
        std::function<void(float progress, std::span<const std::string> activeInitialisers)>;

    // Others may depend on the manager by its class T. With a Base (`AddSingleton<IStore>(store)`) also by that one,
    // and by what lies between the two as far as the classes describe their bases and interfaces.
    template<class Base = void, class T>
    void AddSingleton(T& singleton, std::vector<std::string> dependentOnCallbacks = {})
    {
        using Furthest = std::conditional_t<std::is_void_v<Base>, T, Base>;
        static_assert(std::derived_from<T, Furthest>);
        const Engine::Type& type = Engine::Type::Of<T>();
        State& state = Add(std::string(type.Name()), InitialiseOf(singleton), std::move(dependentOnCallbacks));
        state.m_singleton = &singleton;
        for (const Engine::Type* registeredAs : TypesBetween(type, Engine::Type::Of<Furthest>()))
            Register(m_singletons, registeredAs->Name(), state);
    }

    // The callback takes the managers that it depends on, by reference, and gives a Task<bool> like a manager.
    template<class Callback>
    void AddCallback(std::string callbackID, Callback callback, std::vector<std::string> dependentOnCallbacks = {})
    {
        State& state = Add(std::move(callbackID), std::function(std::move(callback)), std::move(dependentOnCallbacks));
        Register(m_callbacks, state.m_name, state);
    }

    // Once, after all registrations. Gives false as soon as one of them fails, without waiting for the others, and
    // true when nothing is left that could start. Progress is reported in the call itself, and from then on in frames
    // in which something has finished. An error raised by a manager, or a dependency that isn't registered, becomes
    // the task's.
    Engine::Task<bool> Run(ProgressChangedDelegate onProgressChanged = {});

private:
    class StartUp;
    struct State;
    using States = std::map<std::string, State*, std::less<>>;

    struct State
    {
        std::string m_name;
        ISingletonInitialiserBase* m_singleton = nullptr; // None for a callback.
        std::function<Engine::Task<bool>(const States& singletons)> m_initialise;
        std::vector<std::string> m_dependentOnSingletons;
        std::vector<std::string> m_dependentOnCallbacks;
        std::vector<State*> m_dependentStates; // Those that wait for this one.
        int m_waitsFor = 0;                    // Dependencies that have not finished.
    };

    template<class... Dependencies>
    static std::function<Engine::Task<bool>(Dependencies&...)>
    InitialiseOf(ISingletonInitialiser<Dependencies...>& singleton)
    {
        return [&singleton](Dependencies&... dependencies) { return singleton.Initialise(dependencies...); };
    }

    template<class... Dependencies>
    State&
    Add(std::string name, std::function<Engine::Task<bool>(Dependencies&...)> initialise,
        std::vector<std::string> dependentOnCallbacks)
    {
        auto state = std::make_unique<State>();
        state->m_name = std::move(name);
        state->m_initialise = [initialise = std::move(initialise)](const States& singletons) {
            return initialise(
                dynamic_cast<Dependencies&>(*singletons.find(NameOf<Dependencies>())->second->m_singleton)...);
        };
        state->m_dependentOnSingletons = {std::string(NameOf<Dependencies>())...};
        state->m_dependentOnCallbacks = std::move(dependentOnCallbacks);
        return *m_states.emplace_back(std::move(state));
    }

    template<class T>
    static std::string_view NameOf()
    {
        return Engine::Type::Of<std::remove_const_t<T>>().Name();
    }

    static std::set<const Engine::Type*> TypesBetween(const Engine::Type& type, const Engine::Type& baseType);
    static void Register(States& states, std::string_view name, State& state);
    void Link();
    void ReportCycles() const;

    std::vector<std::unique_ptr<State>> m_states; // In the order of registration.
    States m_singletons;
    States m_callbacks;
};

} // namespace Core
