#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Object.h"

namespace Engine
{

// Removes its handler when it goes, from an event that belongs to an object which may have gone before:
//
//     m_textureRebuilt = {font, font.m_textureRebuilt, [this] { SetVerticesDirty(); }};
class ObjectSubscription
{
public:
    ObjectSubscription() = default;
    ObjectSubscription(const Object& owner, Event<>& event, Event<>::Handler handler)
        : m_owner(&owner),
          m_event(&event),
          m_id(event.Add(std::move(handler)))
    {
    }
    ObjectSubscription(ObjectSubscription&& other) noexcept { *this = std::move(other); }
    ObjectSubscription& operator=(ObjectSubscription&& other) noexcept
    {
        std::swap(m_owner, other.m_owner);
        std::swap(m_event, other.m_event);
        std::swap(m_id, other.m_id);
        return *this;
    }
    ~ObjectSubscription() { Reset(); }

    void Reset()
    {
        if (m_owner)
            m_event->Remove(m_id);
        m_owner = nullptr;
    }

private:
    Ref<Object> m_owner;
    Event<>* m_event = nullptr;
    HandlerId m_id;
};

} // namespace Engine
