#pragma once

#include "engine/events/Event.h"
#include "packages/rollback/Frame.h"

#include <concepts>
#include <memory>
#include <optional>
#include <typeindex>
#include <vector>

namespace Rollback
{

// Stands between the simulation, which may be rolled back, and effects and sounds, which can't be. Each event that the
// simulation queues is triggered once. Later it is cancelled, if it doesn't happen again after a rollback, or
// confirmed, once no rollback can reach its sub-step. Both calls name the event by the id that it was triggered with.
//
// An event type is a small value. Two equal events of one sub-step count as one that was simulated twice. So operator==
// ignores what a rollback may change, such as positions, and tells real events apart, by a counter for instance.
class SimulationEventHandler
{
public:
    SimulationEventHandler() = default;
    SimulationEventHandler(const SimulationEventHandler&) = delete;
    SimulationEventHandler& operator=(const SimulationEventHandler&) = delete;

    template<std::equality_comparable T>
    using TriggeredEvent = Engine::Event<int /*eventId*/, SubFrame /*subFrame*/, const T&>;

    template<std::equality_comparable T>
    void QueueEvent(T event)
    {
        GetOrCreateHandler<T>().Queue({m_nextEventId++, m_substepFrameNumber, std::move(event)});
    }

    // Listeners may queue further events.
    template<std::equality_comparable T>
    TriggeredEvent<T>& EventTriggered()
    {
        return GetOrCreateHandler<T>().m_triggered;
    }
    Engine::Event<int>& EventConfirmed() { return m_confirmed; }
    Engine::Event<int>& EventCancelled() { return m_cancelled; }

    // The rest is for the session or replay that runs the simulation.

    // Before each sub-step: events queued from now on belong to it.
    void SetCurrentSubstepFrameNumber(SubFrame substepFrameNumber) { m_substepFrameNumber = substepFrameNumber; }

    // After each tick, with the first sub-step that it simulated again, if any.
    void ProcessAndDispatchEvents(SubFrame oldestUnconfirmedSubstep, std::optional<SubFrame> firstResimulatedSubstep)
    {
        for (std::size_t i = 0; i < m_eventHandlers.size(); ++i) // Listeners may add more.
            m_eventHandlers[i]->ProcessAndDispatchEvents(oldestUnconfirmedSubstep, firstResimulatedSubstep);
    }

    // Ends every event: cancelled or confirmed if it was triggered, without a call if it was not.
    void Reset(bool dispatchCancelEvents)
    {
        for (std::size_t i = 0; i < m_eventHandlers.size(); ++i)
            m_eventHandlers[i]->Reset(dispatchCancelEvents);
    }

private:
    struct ATypedHandler
    {
        explicit ATypedHandler(std::type_index type) : m_type(type) {}
        virtual ~ATypedHandler() = default;
        virtual void ProcessAndDispatchEvents(SubFrame oldestUnconfirmed, std::optional<SubFrame> firstResimulated) = 0;
        virtual void Reset(bool dispatchCancelEvents) = 0;

        std::type_index m_type;
    };

    template<class T>
    struct TypedHandler : ATypedHandler
    {
        struct SimulationEvent
        {
            int m_eventId;
            SubFrame m_substepFrameNumber;
            T m_event;
        };
        using Events = std::vector<SimulationEvent>;

        explicit TypedHandler(SimulationEventHandler& owner) : ATypedHandler(typeid(T)), m_owner(owner) {}

        void Queue(SimulationEvent event)
        {
            if (!Contains(m_pending, event))
                m_pending.push_back(std::move(event));
        }

        void ProcessAndDispatchEvents(SubFrame oldestUnconfirmed, std::optional<SubFrame> firstResimulated) override
        {
            End(m_owner.m_cancelled,
                [&](const SimulationEvent& event) {
                    return firstResimulated && event.m_substepFrameNumber >= *firstResimulated &&
                           !Contains(m_pending, event);
                });
            std::erase_if(m_pending, [&](const SimulationEvent& event) { return Contains(m_executed, event); });
            End(m_owner.m_confirmed,
                [&](const SimulationEvent& event) { return event.m_substepFrameNumber < oldestUnconfirmed; });

            std::swap(m_triggering, m_pending);
            for (const SimulationEvent& event : m_triggering)
            {
                m_executed.push_back(event);
                m_triggered.Raise(event.m_eventId, event.m_substepFrameNumber, event.m_event);
            }
            m_triggering.clear();
        }

        void Reset(bool dispatchCancelEvents) override
        {
            m_pending.clear();
            End(dispatchCancelEvents ? m_owner.m_cancelled : m_owner.m_confirmed,
                [](const SimulationEvent&) { return true; });
        }

        template<class Condition>
        void End(const Engine::Event<int>& raised, const Condition& condition)
        {
            for (std::size_t i = 0; i < m_executed.size();)
                if (condition(m_executed[i]))
                {
                    const int id = m_executed[i].m_eventId;
                    m_executed.erase(m_executed.begin() + std::ptrdiff_t(i));
                    raised.Raise(id);
                }
                else
                    ++i;
        }

        static bool Contains(const Events& events, const SimulationEvent& event)
        {
            return std::ranges::any_of(
                events, [&](const SimulationEvent& other)
                { return other.m_substepFrameNumber == event.m_substepFrameNumber && other.m_event == event.m_event; });
        }

        TriggeredEvent<T> m_triggered;
        SimulationEventHandler& m_owner;
        Events m_executed; // Triggered, and neither cancelled nor confirmed yet.
        Events m_pending;  // Queued since the last dispatch.
        Events m_triggering;
    };

    template<class T>
    TypedHandler<T>& GetOrCreateHandler()
    {
        const std::type_index type = typeid(T);
        auto handler = std::ranges::find(m_eventHandlers, type, [](const auto& typed) { return typed->m_type; });
        if (handler == m_eventHandlers.end())
            handler = m_eventHandlers.insert(handler, std::make_unique<TypedHandler<T>>(*this));
        return static_cast<TypedHandler<T>&>(**handler);
    }

    std::vector<std::unique_ptr<ATypedHandler>> m_eventHandlers;
    Engine::Event<int> m_confirmed;
    Engine::Event<int> m_cancelled;
    int m_nextEventId = 0;
    SubFrame m_substepFrameNumber;
};

} // namespace Rollback
