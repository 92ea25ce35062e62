#pragma once

#include "engine/objects/Type.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace AssetBundles
{

// How a copy of a bundle is delivered with the application: not at all, among its own files, or in an asset pack of one
// of three kinds.
enum class BundleEmbeddedMode : int
{
    None = 0,
    StreamingAsset = 1,
    InstallTime = 2,
    FastFollow = 3,
    OnDemand = 4
};

constexpr auto EnumNames(BundleEmbeddedMode)
{
    return std::to_array<std::pair<std::string_view, BundleEmbeddedMode>>(
        {{"None", BundleEmbeddedMode::None},
         {"StreamingAsset", BundleEmbeddedMode::StreamingAsset},
         {"InstallTime", BundleEmbeddedMode::InstallTime},
         {"FastFollow", BundleEmbeddedMode::FastFollow},
         {"OnDemand", BundleEmbeddedMode::OnDemand}});
}

struct BundleDistributionMode
{
    bool m_remoteMode = false; // May be fetched from the server.
    BundleEmbeddedMode m_embeddedMode = BundleEmbeddedMode::None;

    bool operator==(const BundleDistributionMode&) const = default;

    static const BundleDistributionMode None; // Left out of the build.
    static const BundleDistributionMode EmbeddedStreamingAssets;
    static const BundleDistributionMode Remote;

    void Visit(Engine::Archive& archive);
};

inline constexpr BundleDistributionMode BundleDistributionMode::None = {false, BundleEmbeddedMode::None};
inline constexpr BundleDistributionMode BundleDistributionMode::EmbeddedStreamingAssets = {
    false, BundleEmbeddedMode::StreamingAsset};
inline constexpr BundleDistributionMode BundleDistributionMode::Remote = {true, BundleEmbeddedMode::None};

// What the catalogue knows of a bundle.
struct AssetBundleInfo
{
    std::string m_assetBundleName;
    bool m_loadInMemory = false; // It is read whole before it is used.
    std::uint32_t m_crc = 0;
    BundleDistributionMode m_distributionMode;

    void Visit(Engine::Archive& archive);
};

} // namespace AssetBundles
