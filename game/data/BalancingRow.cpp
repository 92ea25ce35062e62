/*
 * Reads the version fields that rows share, and takes unusable records out of raw data.
 * RemoveUnusable tries each record by itself with the caller's reader and erases it when that
 * throws. Which faults are then logged depends on the same choice of version that the tables make.
 */
#include "game/data/BalancingRow.h"

#include "game/data/ClientVersion.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

// Of a table, or of the settings, which call their version otherwise.
struct Record : BalancingRow
{
    // What the reader threw; empty means that the record stays.
    std::string m_fault;

    void Visit(Engine::Archive& archive)
    {
        VisitVersion(archive);
        archive.Field("client_version", m_minClientVersion);
    }
};

} // namespace

void BalancingRow::VisitVersion(Engine::Archive& archive)
{
    std::int32_t number = 0;
    // A number is tried first, and only when reading. A version read that way is written back as
    // text.
    if (archive.IsReading() && archive.Field(MIN_CLIENT_VERSION_KEY, number))
        m_minClientVersion = VersionIntToString(number);
    else
        archive.Field(MIN_CLIENT_VERSION_KEY, m_minClientVersion);
    archive.Field(AB_VERSION_KEY, m_abVersion);
}

void RemoveUnusable(
    const ClientVersion& application, std::string_view name, Engine::JsonValue& data,
    const std::function<void(const Engine::JsonValue& list)>& read)
{
    std::vector<Record> records;
    const auto isUnusable = [&](const Engine::JsonValue& value)
    {
        if (!value.As<Engine::JsonDictionary>())
            return false;
        // The reference holds until the next emplace_back, which comes only with the next item.
        Record& record = records.emplace_back(Engine::FromJson<Record>(value));
        try
        {
            read(Engine::JsonList{value});
        }
        catch (const std::exception& error)
        {
            record.m_fault = error.what();
        }
        return !record.m_fault.empty();
    };
    if (auto* list = data.As<Engine::JsonList>())
        std::erase_if(*list, isUnusable);

    // Good records take part too, as the choice depends on all versions present. A faulty one is
    // reported only if its version is chosen or can't be read.
    RemoveDataNotForVersion(application, records, &Record::m_minClientVersion, name);
    for (const Record& record : records)
        if (!record.m_fault.empty())
            Core::Log::Warning(LogID::BALANCING, "{0}: left out: {1}", name, record.m_fault);
}

} // namespace Game
