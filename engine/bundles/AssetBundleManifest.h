#pragma once

#include "engine/bundles/Hash128.h"
#include "engine/objects/Asset.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

// Which version of each bundle belongs to a build, and what each one needs.
class AssetBundleManifest : public Asset
{
public:
    struct Bundle
    {
        std::string m_name;
        Hash128 m_hash;
        std::vector<std::string> m_dependencies; // Those of the dependencies too.

        void Visit(Archive& archive);
    };

    // An unknown bundle has an invalid hash and needs nothing.
    const Bundle& Find(std::string_view name) const;

    std::vector<Bundle> m_bundles;

    static void Describe(TypeBuilder<AssetBundleManifest>& type);
};

} // namespace Engine
