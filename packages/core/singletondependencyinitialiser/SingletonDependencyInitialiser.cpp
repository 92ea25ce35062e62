/*
 * Runs the registered initialisers in the order that their dependencies demand, by counting. Link
 * turns names into pointers and gives each state the number of dependencies it waits for; those at
 * zero start first. Whenever one finishes, the counts of its dependents go down, and each that
 * reaches zero starts. StartUp owns all of this and looks once a frame for finished tasks, until
 * one fails or none is pending.
 */
#include "packages/core/singletondependencyinitialiser/SingletonDependencyInitialiser.h"

#include "engine/async/FrameLoop.h"
#include "packages/core/collections/ListUtils.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

namespace Core
{

// ---- Registration --------------------------------------------------------------------------------------------------

namespace
{

// Climbs through interfaces and bases, and gives up a branch as soon as it no longer leads to
// baseType. With C from B from A and A as the base, it collects C, B and A; an interface of C
// unrelated to A is left out.
void AddTypesBetween(const Engine::Type& type, const Engine::Type& baseType, std::set<const Engine::Type*>& types)
{
    if (!type.IsA(baseType))
        return;
    types.insert(&type);
    for (const Engine::Type* interface : type.Interfaces())
        AddTypesBetween(*interface, baseType, types);
    if (type.Base())
        AddTypesBetween(*type.Base(), baseType, types);
}

} // namespace

std::set<const Engine::Type*>
SingletonDependencyInitialiser::TypesBetween(const Engine::Type& type, const Engine::Type& baseType)
{
    // Both ends are put in beforehand, as the classes may not describe the way between them. Being
    // a set, it holds a type reached by two ways once, which matters because Register throws on a
    // repeated name.
    std::set<const Engine::Type*> types = {&type, &baseType};
    AddTypesBetween(type, baseType, types);
    return types;
}

void SingletonDependencyInitialiser::Register(States& states, std::string_view name, State& state)
{
    if (!states.try_emplace(std::string(name), &state).second)
        throw std::invalid_argument(Engine::Format("{0} is already registered", name));
}

// ---- Dependencies --------------------------------------------------------------------------------------------------

void SingletonDependencyInitialiser::Link()
{
    const auto link =
        [](State& state, const std::vector<std::string>& dependencies, const States& states, std::string_view error)
    {
        for (const std::string& name : dependencies)
        {
            const auto found = states.find(name);
            if (found == states.end())
                throw std::logic_error(Engine::Format(error, state.m_name, name));
            // Each entry here is matched by one count below, so a dependency named twice, or one
            // manager named by two of its classes, still comes out at zero.
            found->second->m_dependentStates.push_back(&state);
            ++state.m_waitsFor;
        }
    };
    for (const auto& state : m_states)
    {
        link(
            *state, state->m_dependentOnSingletons, m_singletons,
            "Invalid singleton dependency for '<b>{0}</b>'! '<b>{1}</b>' does not exists or is not registered as a "
            "singleton! Aborting!");
        link(
            *state, state->m_dependentOnCallbacks, m_callbacks,
            "Invalid callback dependency for '<b>{0}</b>'! '<b>{1}</b>' does not exists or is not registered as a "
            "callback! Aborting!");
    }
}

// None of a circle can ever start.
void SingletonDependencyInitialiser::ReportCycles() const
{
    std::set<const State*> seen;
    std::vector<const State*> path;
    const std::function<void(const State&)> follow = [&](const State& state)
    {
        // Must come before the test of seen, because a state on the path has been seen already and
        // its circle would go unnoticed. If B waits for A and A for B, the path is A, B when A
        // turns up again, and the log says "A -> B -> A".
        const auto repeated = std::ranges::find(path, &state);
        if (repeated != path.end())
        {
            std::string names;
            for (const State* member : std::span(repeated, path.end()))
                names += member->m_name + " -> ";
            Log::Error(
                LogID::CORE, "[SingletonDependencyInitialiser] Circular dependency, never started: {0}{1}", names,
                state.m_name);
        }
        if (!seen.insert(&state).second)
            return;
        path.push_back(&state);
        for (const State* dependent : state.m_dependentStates)
            follow(*dependent);
        path.pop_back();
    };
    for (const auto& state : m_states)
        follow(*state);
}

// ---- The run -------------------------------------------------------------------------------------------------------

// Owns the registrations, so that whoever started the run may go before it ends.
class SingletonDependencyInitialiser::StartUp
{
public:
    // Moving the registrations keeps the State pointers in the maps and lists valid, since
    // m_states holds each State by unique_ptr.
    StartUp(SingletonDependencyInitialiser registered, ProgressChangedDelegate onProgressChanged)
        : m_registered(std::move(registered)),
          m_onProgressChanged(std::move(onProgressChanged))
    {
    }

    // Static and with the object by value, so that the coroutine itself keeps it alive across
    // frames; a member function would hold just a pointer to it.
    static Engine::Task<bool> Run(StartUp startUp)
    {
        startUp.StartIndependent();
        while (startUp.FinishComplete())
        {
            // Comes before the test for the end, so the last completions are reported too; after a
            // failure there is no further report.
            startUp.ReportProgress();
            if (startUp.m_pending.empty())
                co_return true;
            co_await Engine::NextFrame();
        }
        co_return false;
    }

private:
    struct Pending
    {
        Engine::Task<bool> m_result;
        State* m_state;
    };

    void StartIndependent()
    {
        m_registered.Link();
        m_registered.ReportCycles();
        for (const auto& state : m_registered.m_states)
            if (state->m_waitsFor == 0)
                Start(*state);
    }

    void Start(State& state)
    {
        Log::Verbose(LogID::CORE, "[SingletonDependencyInitialiser] <b>{0}</b> : Initialising", state.m_name);
        // The task and its name are added together, because Finish removes both by one index.
        m_pending.push_back({state.m_initialise(m_registered.m_singletons), &state});
        m_activeNames.push_back(state.m_name);
        ++m_started;
    }

    // False at the first failure.
    bool FinishComplete()
    {
        // What starts on the way may be complete at once: then it takes another pass.
        std::size_t started;
        // If B waits for A and completes at once, the first pass finishes A and starts B, the
        // count rises from 1 to 2, and a second pass finishes B in the same frame.
        do
        {
            started = m_started;
            // Backwards, so that removing entry i doesn't shift those still to be looked at.
            for (std::size_t i = m_pending.size(); i-- > 0;)
                if (m_pending[i].m_result.IsComplete() && !Finish(i))
                    return false;
        } while (m_started != started);
        return true;
    }

    bool Finish(std::size_t index)
    {
        // A copy, not a reference: Start below appends to m_pending, which may move its elements.
        const auto [result, state] = m_pending[index];
        if (!result.Result())
        {
            Log::Error(
                LogID::CORE, "[SingletonDependencyInitialiser] <b>{0}</b> : Failed to initialise", state->m_name);
            return false;
        }
        Log::Verbose(LogID::CORE, "[SingletonDependencyInitialiser] <b>{0}</b> : Completed", state->m_name);
        for (State* dependent : state->m_dependentStates)
            if (--dependent->m_waitsFor == 0)
                Start(*dependent);
        ListUtils::FastEraseAt(m_pending, index);
        ListUtils::FastEraseAt(m_activeNames, index);
        ++m_finished;
        return true;
    }

    void ReportProgress()
    {
        // m_reported is empty at first and so differs even from 0, which gives one report at the
        // start. Later calls with an unchanged count return here.
        if (std::exchange(m_reported, m_finished) == m_finished || !m_onProgressChanged)
            return;
        // At least 1, so that no registrations give 0 and not 0/0. States in a circle count as
        // well: if two of three wait for each other, progress ends at 1/3.
        const std::size_t count = std::max<std::size_t>(m_registered.m_states.size(), 1);
        m_onProgressChanged(float(m_finished) / float(count), m_activeNames);
    }

    SingletonDependencyInitialiser m_registered;
    ProgressChangedDelegate m_onProgressChanged;
    std::vector<Pending> m_pending;
    std::vector<std::string> m_activeNames; // In the order of m_pending.
    std::size_t m_started = 0;
    std::size_t m_finished = 0;
    std::optional<std::size_t> m_reported;
};

// Empties this initialiser by moving it into the run, so another run needs a newly filled one.
Engine::Task<bool> SingletonDependencyInitialiser::Run(ProgressChangedDelegate onProgressChanged)
{
    return StartUp::Run(StartUp(std::move(*this), std::move(onProgressChanged)));
}

} // namespace Core
