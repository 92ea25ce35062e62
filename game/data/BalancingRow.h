#pragma once

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"

#include <functional>
#include <stdexcept>

namespace Game
{

struct ClientVersion;

// What every row of a balancing table ends with: the application's version from which on it applies, and the name of
// the test group that it was made for.
struct BalancingRow
{
    static constexpr std::string_view MIN_CLIENT_VERSION_KEY = "min_client_version";
    static constexpr std::string_view AB_VERSION_KEY = "version";

    std::string m_minClientVersion = "1.0.0";
    std::string m_abVersion = "default";

    // The version may also be a number: 1002003 for 1.2.3.
    void VisitVersion(Engine::Archive& archive);

    static bool IsVersionKey(std::string_view key) { return key == MIN_CLIENT_VERSION_KEY || key == AB_VERSION_KEY; }
};

// Balancing data is taken whole or not at all: what is no list of such records is an exception.
template<class T>
std::vector<T> ReadBalancingList(const Engine::JsonValue& data)
{
    const auto* list = data.As<Engine::JsonList>();
    if (!list)
        throw std::invalid_argument("there is no list");
    std::vector<T> records = Engine::FromJson<std::vector<T>>(data);
    if (records.size() != list->size())
        throw std::invalid_argument("some items are of another kind");
    return records;
}

// Takes out the records that the reader throws on. It gets each in a list of its own. The log names those that this
// application should have had: what is for newer ones is no news. What is no list of records stays as it is.
void RemoveUnusable(
    const ClientVersion& application, std::string_view name, Engine::JsonValue& data,
    const std::function<void(const Engine::JsonValue& list)>& read);

} // namespace Game
