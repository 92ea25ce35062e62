#include "packages/localisation/LocalisationSet.h"

#include "packages/localisation/LogID.h"

#include <algorithm>

namespace Localisation
{

using Core::Log;

bool LocalisationSet::Supports(std::string_view language) const
{
    return std::ranges::find(m_manifest->m_supportedLanguages, language) != m_manifest->m_supportedLanguages.end();
}

bool LocalisationSet::Load(std::string_view language)
{
    if (!m_manifest)
    {
        Log::Error(LogID::LOCALISATION, "Manifest is null, cannot load localisation");
        return false;
    }
    const auto* manifest = dynamic_cast<const LocalisationBaseManifest*>(m_manifest.Get());
    if (!manifest)
    {
        Log::Warning(
            LogID::LOCALISATION, "Cannot load streaming resource with blocking call : {0} for {1}", language,
            m_manifest->Name());
        return false;
    }
    if (!Supports(language))
        return false;
    const StringTableData* table = manifest->Load(language);
    if (table)
        Fill(*table);
    else
        Log::Warning(
            LogID::LOCALISATION, "Unable to load language resource : {0} for {1}", language, m_manifest->Name());
    return table;
}

Engine::Task<bool> LocalisationSet::LoadAsync(std::string language)
{
    Log::Verbose(LogID::LOCALISATION, "Starting to load {0}", language);
    if (!m_manifest)
    {
        Log::Warning(LogID::LOCALISATION, "Manifest is null");
        co_return false;
    }
    const StringTableData* table = nullptr;
    if (Supports(language))
        table = co_await m_manifest->LoadAsync(language);
    if (table)
        Fill(*table);
    else
        Log::Warning(
            LogID::LOCALISATION, "Unable to load language resource : {0} for {1}", language, m_manifest->Name());
    m_manifest->Unload();
    co_return table != nullptr;
}

// One bad row costs that text alone.
void LocalisationSet::Fill(const StringTableData& table)
{
    m_strings.clear();
    m_strings.reserve(table.m_strings.size());
    for (const StringTableEntry& entry : table.m_strings)
        if (entry.m_key.empty())
            Log::Error(LogID::LOCALISATION, "A text without a key: {0}", entry.m_value);
        else if (!m_strings.emplace(entry.m_key, entry.m_value).second)
            Log::Error(LogID::LOCALISATION, "Key {0} already in localisation dict", entry.m_key);
}

const std::string* LocalisationSet::Find(std::string_view id) const
{
    const auto found = m_strings.find(id);
    return found != m_strings.end() ? &found->second : nullptr;
}

} // namespace Localisation
