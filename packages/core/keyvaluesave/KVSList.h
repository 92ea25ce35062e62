#pragma once

#include "packages/core/keyvaluesave/KVSValue.h"

#include <vector>

namespace Core
{

// A list in a save. It only grows; to change it otherwise, set a new one in its place.
class KVSList
{
public:
    std::size_t Count() const { return m_values.size(); }

    void AddInt(std::int32_t value) { Add(value); }
    void AddString(std::optional<std::string> value) { Add(std::move(value)); }
    // An index that the list doesn't have is a std::out_of_range, a value of another kind a KVSTypeException.
    std::int32_t GetInt(std::size_t index) const { return Expect<std::int32_t>(m_values.at(index)); }
    std::string GetString(std::size_t index) const
    {
        return Expect<std::optional<std::string>>(m_values.at(index)).value_or("");
    }

    void Add(KVSValue value);
    const std::vector<KVSValue>& Values() const { return m_values; }

    // Whether anything changed here or further down since the mark was last cleared.
    bool IsModified() const;
    void SetIsModified(bool modified);

private:
    std::vector<KVSValue> m_values;
    bool m_hasModifications = false;
};

} // namespace Core
