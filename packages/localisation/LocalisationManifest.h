#pragma once

#include "engine/async/Task.h"
#include "engine/bundles/AssetBundle.h"
#include "packages/localisation/StringTable.h"

#include <string>
#include <string_view>
#include <vector>

namespace Localisation
{

// Knows where the texts of some languages lie: "strings_english" and so on.
class LocalisationManifest : public Engine::Asset
{
public:
    int m_sortingOrder = 1; // A text of a higher one takes the place of those below.
    std::vector<std::string> m_supportedLanguages;

    // The texts stay as they are until Unload. None when there are none.
    virtual Engine::Task<const StringTableData*> LoadAsync(std::string language) = 0;
    virtual void Unload() {}

    static std::string TableName(std::string_view language) { return "strings_" + std::string(language); }

    static void Describe(Engine::TypeBuilder<LocalisationManifest>& type);
};

// Texts that are built into the application.
class LocalisationBaseManifest : public LocalisationManifest
{
public:
    // None when the application has no texts.
    static LocalisationBaseManifest* LoadResource();
    const StringTableData* Load(std::string_view language) const;

    Engine::Task<const StringTableData*> LoadAsync(std::string language) override;
};

// Texts in an asset bundle for each language: "loc.english".
class LocalisationAssetManifest : public LocalisationManifest
{
public:
    Engine::Task<const StringTableData*> LoadAsync(std::string language) override;
    void Unload() override;

private:
    std::string m_assetBundleName; // That is held.
};

// Texts in an asset bundle that somebody else has loaded.
class LocalisationDynamicManifest : public LocalisationManifest
{
public:
    void Initialise(Engine::AssetBundle::Pointer assetBundle) { m_assetBundle = std::move(assetBundle); }

    Engine::Task<const StringTableData*> LoadAsync(std::string language) override;

private:
    Engine::AssetBundle::Pointer m_assetBundle;
};

} // namespace Localisation
