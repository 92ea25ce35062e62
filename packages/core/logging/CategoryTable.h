#pragma once

#include "packages/core/logging/EngineLog.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <string>
#include <unordered_map>

namespace Core
{

// The categories of the whole process: names to ids, and what the code declared. It only grows, so that an id that the
// code holds as a constant means the same in every application.
class CategoryTable
{
public:
    static CategoryTable& Shared();

    // The name's id; ids are 1, 2, 3 and so on.
    int Intern(std::string_view name);
    // -1 for a name that nobody used.
    int Find(std::string_view name) const;

    int Declare(EngineLogConfig config);
    std::size_t DeclarationCount() const { return m_declarationCount.load(std::memory_order_acquire); }
    EngineLogConfig Declaration(std::size_t index) const;

private:
    mutable std::mutex m_mutex;
    std::unordered_map<std::string, int> m_ids;
    std::deque<EngineLogConfig> m_declarations;
    std::atomic<std::size_t> m_declarationCount = 0;
};

} // namespace Core
