#include "engine/context/Context.h"

#include <stdexcept>

namespace Engine
{

namespace
{
std::atomic<std::size_t>& SlotCount()
{
    static std::atomic<std::size_t> s_count = 0;
    return s_count;
}
} // namespace

constinit thread_local Context* Context::s_current = nullptr;

Context::Context() : m_slotCount(SlotCount()), m_slots(std::make_unique<Slot[]>(m_slotCount)) {}

Context::~Context()
{
    Clear();
}

Context& Context::Current()
{
    if (!s_current)
        throw std::logic_error("No application is current on this thread");
    if (s_current->m_slotCount < SlotCount().load(std::memory_order_relaxed))
        throw std::logic_error("The current application was made before all state was declared");
    return *s_current;
}

void Context::Clear()
{
    Scope scope(*this);
    while (!m_made.empty())
    {
        Slot& slot = *m_made.back();
        m_made.pop_back();
        // The value can still be reached while it is being destroyed; a late use must not make a second one.
        slot.m_destroy(slot.m_value.load(std::memory_order_relaxed));
        slot.m_value.store(nullptr, std::memory_order_relaxed);
    }
}

std::size_t Context::ReserveSlot()
{
    return SlotCount()++;
}

} // namespace Engine
