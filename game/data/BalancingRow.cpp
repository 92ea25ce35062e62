#include "game/data/BalancingRow.h"

#include "game/data/ClientVersion.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

void BalancingRow::VisitVersion(Engine::Archive& archive)
{
    std::int32_t number = 0;
    if (archive.IsReading() && archive.Field(MIN_CLIENT_VERSION_KEY, number))
        m_minClientVersion = VersionIntToString(number);
    else
        archive.Field(MIN_CLIENT_VERSION_KEY, m_minClientVersion);
    archive.Field(AB_VERSION_KEY, m_abVersion);
}

void RemoveUnusable(
    std::string_view name, Engine::JsonValue& data, const std::function<void(const Engine::JsonValue& list)>& read)
{
    const auto isUnusable = [&](const Engine::JsonValue& record)
    {
        if (!record.As<Engine::JsonDictionary>())
            return false;
        try
        {
            read(Engine::JsonList{record});
            return false;
        }
        catch (const std::exception& error)
        {
            Core::Log::Warning(LogID::BALANCING, "{0}: left out: {1}", name, error.what());
            return true;
        }
    };
    if (auto* list = data.As<Engine::JsonList>())
        std::erase_if(*list, isUnusable);
}

} // namespace Game
