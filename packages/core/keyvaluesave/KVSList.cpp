/*
 * Marks the list as modified when a value is added, and asks the values too, since a nested object
 * changed through its pointer marks only itself.
 */
#include "packages/core/keyvaluesave/KVSList.h"

#include <algorithm>

namespace Core
{

void KVSList::Add(KVSValue value)
{
    m_values.push_back(std::move(value));
    m_hasModifications = true;
}

bool KVSList::IsModified() const
{
    return m_hasModifications || std::ranges::any_of(m_values, &Core::IsModified);
}

void KVSList::SetIsModified(bool modified)
{
    m_hasModifications = modified;
    for (const KVSValue& value : m_values)
        Core::SetIsModified(value, modified);
}

} // namespace Core
