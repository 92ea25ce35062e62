/*
 * Registers the manifest as an asset type, names the fields that its entries pass to an archive,
 * and finds an entry by going through the list.
 */
#include "engine/bundles/AssetBundleManifest.h"

#include "engine/objects/Values.h"

#include <algorithm>

namespace Engine
{

namespace
{
const RegisteredType<AssetBundleManifest> s_type;
} // namespace

void AssetBundleManifest::Describe(TypeBuilder<AssetBundleManifest>& type)
{
    type.Base<Asset>();
    type.Fields<&AssetBundleManifest::m_bundles>();
}

void AssetBundleManifest::Bundle::Visit(Archive& archive)
{
    archive.Field("m_name", m_name);
    archive.Field("m_hash", m_hash);
    archive.Field("m_dependencies", m_dependencies);
}

const AssetBundleManifest::Bundle& AssetBundleManifest::Find(std::string_view name) const
{
    // Shared by all failed searches, so the reference stays good after the call.
    static const Bundle s_unknown;
    const auto found = std::ranges::find(m_bundles, name, &Bundle::m_name);
    return found == m_bundles.end() ? s_unknown : *found;
}

} // namespace Engine
