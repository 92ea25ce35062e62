#pragma once

#include "engine/time/DateTime.h"
#include "packages/core/keyvaluesave/Decimal.h"
#include "packages/core/keyvaluesave/KVSException.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>

namespace Core
{

class KVSDictionary;
class KVSList;

// What a save can hold. An alternative's place is its type key in saved files: never reorder. Dictionaries and lists
// are shared, so that one that was read stays usable when the save is reloaded. The last alternative stands for data of
// a kind that this version doesn't know.
using KVSValue = std::variant<
    bool, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t, std::int64_t, std::uint64_t, float,
    double, Decimal, std::optional<std::string>, Engine::DateTime, std::shared_ptr<KVSDictionary>,
    std::shared_ptr<KVSList>, std::monostate>;

// The kind's name in messages.
std::string_view KindName(const KVSValue& value);

// Changes inside nested dictionaries and lists; other values have none.
bool IsModified(const KVSValue& value);
void SetIsModified(const KVSValue& value, bool modified);

// The value as a T; one of another kind is a KVSTypeException.
template<class T>
auto& Expect(auto& value)
{
    if (auto* found = std::get_if<T>(&value))
        return *found;
    throw KVSTypeException(KindName(T()), KindName(value));
}

// Stores the value and returns true, unless it is stored already.
template<class T>
bool Update(T& stored, T value)
{
    if (stored == value)
        return false;
    if constexpr (std::floating_point<T>)
        if (stored != stored && value != value)
            return false; // Not-a-number over not-a-number.
    stored = std::move(value);
    return true;
}
// Times are kept in UTC only; others are reported and not stored.
bool Update(Engine::DateTime& stored, Engine::DateTime value);

} // namespace Core
