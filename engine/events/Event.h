#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Engine
{

// Names one handler of one event. The empty id names none.
class HandlerId
{
public:
    HandlerId() = default;
    explicit operator bool() const { return m_value != 0; }
    bool operator==(const HandlerId&) const = default;

private:
    template<class... Arguments>
    friend class Event;
    explicit HandlerId(std::uint64_t value) : m_value(value) {}

    std::uint64_t m_value = 0;
};

template<class... Arguments>
class Subscription;

// Calls its handlers in the order in which they were added. Raising works on the handlers of that moment: one that
// is added or removed meanwhile, by itself too, counts from the next raise on. The event may even go while it is
// raised.
template<class... Arguments>
class Event
{
public:
    using Handler = std::function<void(Arguments...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    HandlerId Add(Handler handler)
    {
        if (!m_handlers)
            m_handlers = std::make_shared<Handlers>();
        return m_handlers->Add(std::move(handler));
    }

    // Unknown and empty ids are ignored.
    void Remove(HandlerId id)
    {
        if (m_handlers)
            m_handlers->Remove(id);
    }

    void Clear()
    {
        if (m_handlers)
            m_handlers->m_entries.reset();
    }
    bool Empty() const { return !m_handlers || !m_handlers->m_entries || m_handlers->m_entries->empty(); }

    void Raise(Arguments... arguments) const
    {
        if (Empty())
            return;
        const std::shared_ptr<const Entries> snapshot = m_handlers->m_entries;
        for (const Entry& entry : *snapshot)
            entry.m_handler(arguments...);
    }

private:
    friend class Subscription<Arguments...>;

    struct Entry
    {
        HandlerId m_id;
        Handler m_handler;
    };
    using Entries = std::vector<Entry>;

    // Apart from the event, so that a subscription can tell whether that is still there.
    struct Handlers
    {
        HandlerId Add(Handler handler)
        {
            const HandlerId id(++m_lastId);
            Writable().push_back({id, std::move(handler)});
            return id;
        }

        void Remove(HandlerId id)
        {
            const auto isIt = [id](const Entry& entry) { return entry.m_id == id; };
            if (m_entries && std::any_of(m_entries->begin(), m_entries->end(), isIt))
                std::erase_if(Writable(), isIt);
        }

        // Copies the entries only while a raise still walks over them.
        Entries& Writable()
        {
            if (!m_entries)
                m_entries = std::make_shared<Entries>();
            else if (m_entries.use_count() > 1)
                m_entries = std::make_shared<Entries>(*m_entries);
            return *m_entries;
        }

        std::shared_ptr<Entries> m_entries;
        std::uint64_t m_lastId = 0;
    };

    std::shared_ptr<Handlers> m_handlers; // None before the first.
};

// Removes its handler when it goes, unless the event has gone before.
template<class... Arguments>
class Subscription
{
public:
    Subscription() = default;
    Subscription(Event<Arguments...>& event, typename Event<Arguments...>::Handler handler)
        : m_id(event.Add(std::move(handler))),
          m_handlers(event.m_handlers)
    {
    }
    Subscription(Subscription&& other) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept
    {
        std::swap(m_id, other.m_id);
        std::swap(m_handlers, other.m_handlers);
        return *this;
    }
    ~Subscription() { Reset(); }

    void Reset()
    {
        if (const auto handlers = std::exchange(m_handlers, {}).lock())
            handlers->Remove(m_id);
    }

private:
    HandlerId m_id;
    std::weak_ptr<typename Event<Arguments...>::Handlers> m_handlers;
};

} // namespace Engine
