#pragma once

#include "engine/objects/Object.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Engine
{

// Owns the current application's objects and resolves references to them.
class ObjectTable
{
public:
    static ObjectTable& Current();

    ObjectTable() = default;
    ~ObjectTable();

    Object& Add(std::unique_ptr<Object> object, const Type& type);
    template<class T>
    T& Add(std::unique_ptr<T> object, const Type& type)
    {
        return static_cast<T&>(Add(std::unique_ptr<Object>(std::move(object)), type));
    }

    Object* Find(std::int32_t instanceId, std::uint32_t slot) const
    {
        return slot < m_slots.size() && m_slots[slot] && m_slots[slot]->m_instanceId == instanceId ? m_slots[slot].get()
                                                                                                   : nullptr;
    }
    static std::uint32_t SlotOf(const Object& object) { return object.m_slot; }

    // From here on references read as none. The memory stays until the next CollectRemoved, since the object's own
    // code may still be running.
    void Remove(Object& object);
    void CollectRemoved();

private:
    std::vector<std::unique_ptr<Object>> m_slots;
    std::vector<std::uint32_t> m_freeSlots;
    std::vector<std::unique_ptr<Object>> m_removed;
    std::int32_t m_lastInstanceId = 0;
};

} // namespace Engine
