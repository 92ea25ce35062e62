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

// Calls its handlers in the order in which they were added. Raising works on the handlers of that moment: one that
// is added or removed meanwhile, by itself too, counts from the next raise on. The event may even go while it is
// raised.
template<class... Arguments>
class Event
{
public:
    using Handler = std::function<void(Arguments...)>;

    HandlerId Add(Handler handler)
    {
        HandlerId id(++m_lastId);
        Writable().push_back({id, std::move(handler)});
        return id;
    }

    // Unknown and empty ids are ignored.
    void Remove(HandlerId id)
    {
        if (!m_entries || std::ranges::find(*m_entries, id, &Entry::m_id) == m_entries->end())
            return;
        std::erase_if(Writable(), [id](const Entry& entry) { return entry.m_id == id; });
    }

    void Clear() { m_entries.reset(); }
    bool Empty() const { return !m_entries || m_entries->empty(); }

    void Raise(Arguments... arguments) const
    {
        if (Empty())
            return;
        std::shared_ptr<const Entries> snapshot = m_entries;
        for (const Entry& entry : *snapshot)
            entry.m_handler(arguments...);
    }

private:
    struct Entry
    {
        HandlerId m_id;
        Handler m_handler;
    };
    using Entries = std::vector<Entry>;

    // Copies the handlers only while a raise still walks over them.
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

// Removes its handler when it goes, for handlers that live as long as an object. The event has to outlive it.
template<class... Arguments>
class Subscription
{
public:
    Subscription() = default;
    Subscription(Event<Arguments...>& event, typename Event<Arguments...>::Handler handler)
        : m_event(&event),
          m_id(event.Add(std::move(handler)))
    {
    }
    Subscription(Subscription&& other) noexcept : m_event(std::exchange(other.m_event, nullptr)), m_id(other.m_id) {}
    Subscription& operator=(Subscription&& other) noexcept
    {
        std::swap(m_event, other.m_event);
        std::swap(m_id, other.m_id);
        return *this;
    }
    ~Subscription() { Reset(); }

    void Reset()
    {
        if (m_event)
            std::exchange(m_event, nullptr)->Remove(m_id);
    }

private:
    Event<Arguments...>* m_event = nullptr;
    HandlerId m_id;
};

} // namespace Engine
