#pragma once

#include "engine/events/Event.h"
#include "engine/objects/BoundEvent.h"

namespace Engine
{

// An event of a control, for the handlers that stand in its scene and then for those that code has added. A copy of the
// control has the scene's ones only.
template<class... Arguments>
class ControlEvent : public Event<Arguments...>
{
public:
    ControlEvent() = default;
    ControlEvent(const ControlEvent& other) : Event<Arguments...>(), m_bound(other.m_bound) {}
    ControlEvent& operator=(const ControlEvent& other)
    {
        m_bound = other.m_bound;
        return *this;
    }

    void Raise(const Arguments&... arguments) const
    {
        if constexpr (sizeof...(Arguments) == 1 && (std::constructible_from<Argument, Arguments> && ...))
            m_bound.Invoke(Argument(arguments...));
        else
            m_bound.Invoke();
        Event<Arguments...>::Raise(arguments...);
    }

    void Visit(Archive& archive) { m_bound.Visit(archive); }

private:
    BoundEvent m_bound;
};

} // namespace Engine
