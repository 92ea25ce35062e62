#pragma once

#include "packages/localisation/LocalisationManifest.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Localisation
{

// The texts of the current language out of one manifest. They stay until another language has been loaded.
class LocalisationSet
{
public:
    explicit LocalisationSet(LocalisationManifest* manifest) : m_manifest(manifest) {}

    LocalisationManifest* Manifest() const { return m_manifest.Get(); }
    int SortingOrder() const { return m_manifest ? m_manifest->m_sortingOrder : 0; }

    // Within the call. Only for texts that are built in.
    bool Load(std::string_view language);
    Engine::Task<bool> LoadAsync(std::string language);

    // None for an unknown id.
    const std::string* Find(std::string_view id) const;

private:
    struct Hash
    {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    bool Supports(std::string_view language) const;
    void Fill(const StringTableData& table);

    Engine::Ref<LocalisationManifest> m_manifest;
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> m_strings;
};

} // namespace Localisation
