#include "engine/objects/ObjectTable.h"

#include "engine/context/Context.h"

namespace Engine
{

namespace
{
const ApplicationState<ObjectTable> s_table;
} // namespace

ObjectTable& ObjectTable::Current()
{
    return *s_table;
}

ObjectTable::~ObjectTable()
{
    // Each one reads as none to those that go after it.
    for (std::unique_ptr<Object>& slot : m_slots)
        slot.reset();
}

Object& ObjectTable::Add(std::unique_ptr<Object> object, const Type& type)
{
    if (m_freeSlots.empty())
    {
        m_freeSlots.push_back(std::uint32_t(m_slots.size()));
        m_slots.emplace_back();
    }
    object->m_type = &type;
    object->m_instanceId = ++m_lastInstanceId;
    object->m_slot = m_freeSlots.back();
    m_freeSlots.pop_back();
    std::unique_ptr<Object>& slot = m_slots[object->m_slot];
    slot = std::move(object);
    return *slot;
}

void ObjectTable::Remove(Object& object)
{
    if (m_slots[object.m_slot].get() != &object)
        return; // It went with an object that it destroyed on its way out.
    m_freeSlots.push_back(object.m_slot);
    m_removed.push_back(std::move(m_slots[object.m_slot]));
}

void ObjectTable::CollectRemoved()
{
    // A destructor may remove more.
    while (!m_removed.empty())
        std::exchange(m_removed, {}).clear();
}

Ref<Object>::Ref(const Object* object)
{
    if (!object)
        return;
    m_instanceId = object->InstanceId();
    m_slot = ObjectTable::SlotOf(*object);
}

Object* Ref<Object>::Get() const
{
    return m_instanceId == 0 ? nullptr : s_table->Find(m_instanceId, m_slot);
}

} // namespace Engine
