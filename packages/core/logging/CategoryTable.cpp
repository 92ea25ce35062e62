/*
 * Gives category names their ids and keeps declared configurations in order, all behind one mutex.
 * The count of declarations can be read without it.
 */
#include "packages/core/logging/CategoryTable.h"

namespace Core
{

CategoryTable& CategoryTable::Shared()
{
    static CategoryTable s_table;
    return s_table;
}

int CategoryTable::Intern(std::string_view name)
{
    std::scoped_lock lock(m_mutex);
    // A known name keeps its id; a new one gets the size plus one.
    return m_ids.try_emplace(std::string(name), int(m_ids.size()) + 1).first->second;
}

int CategoryTable::Find(std::string_view name) const
{
    std::scoped_lock lock(m_mutex);
    const auto found = m_ids.find(std::string(name));
    return found == m_ids.end() ? -1 : found->second;
}

int CategoryTable::Declare(EngineLogConfig config)
{
    // Before the lock, since Intern takes the same mutex, which isn't recursive.
    const int id = Intern(config.CategoryName());
    std::scoped_lock lock(m_mutex);
    m_declarations.push_back(std::move(config));
    // Published after the push, so an index below the count is valid.
    m_declarationCount.store(m_declarations.size(), std::memory_order_release);
    return id;
}

EngineLogConfig CategoryTable::Declaration(std::size_t index) const
{
    std::scoped_lock lock(m_mutex);
    return m_declarations[index];
}

} // namespace Core
