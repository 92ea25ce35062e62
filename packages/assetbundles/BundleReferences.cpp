/*
 * Walks a JSON tree and collects the places that name something in a bundle. Visit goes down
 * through lists and objects and extends the place with each index or field name. Strings are
 * checked for paths into the bundle folder, objects for the shape of a resource field, and both
 * checks append to one list.
 */
#include "packages/assetbundles/BundleReferences.h"

#include "packages/assetbundles/AssetBundleUtils.h"

namespace AssetBundles
{

namespace
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;

class Finder
{
public:
    void Visit(const std::string& place, const JsonValue& value)
    {
        if (const auto* text = value.As<std::string>())
            AddLoaded(place, *text);
        else if (const auto* list = value.As<JsonList>())
            for (std::size_t i = 0; i < list->size(); ++i)
                Visit(Engine::Format("{0}/{1}", place, i), (*list)[i]);
        else if (const auto* fields = value.As<JsonDictionary>())
        {
            // The fields of a resource field are still visited afterwards, as they may hold
            // references too.
            AddResource(place, *fields);
            for (const auto& [name, field] : *fields)
                Visit(place + "/" + name, field);
        }
    }

    std::vector<BundleReference> m_found;

private:
    void AddLoaded(const std::string& place, std::string_view text)
    {
        if (!text.starts_with(AssetBundleUtils::FOLDER))
            return;
        text.remove_prefix(AssetBundleUtils::FOLDER.size());
        // "Bundles/bots/a.json#3" gives "bots/a.json"; without a '#' the whole rest is kept.
        m_found.push_back({place, std::string(text.substr(0, text.find('#'))), true});
    }

    void AddResource(const std::string& place, const JsonDictionary& fields)
    {
        const auto bundle = fields.Get<std::string>("m_assetBundle");
        const auto* asset = fields.Find<std::string>("m_assetName");
        if (bundle.empty() || !asset)
            return;
        const auto part = fields.Get<std::string>("m_subAssetName");
        // "bots", "BotData" and "Icon" give "bots/BotData/Icon"; without a sub-asset it ends at
        // "BotData".
        m_found.push_back({place + "/m_assetName", bundle + "/" + *asset + (part.empty() ? "" : "/") + part, false});
    }
};

} // namespace

std::vector<BundleReference> FindBundleReferences(const JsonValue& file)
{
    Finder finder;
    finder.Visit("", file);
    // A member isn't moved implicitly on return, so without the move the list would be copied.
    return std::move(finder.m_found);
}

} // namespace AssetBundles
