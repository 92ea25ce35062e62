#pragma once

#include "engine/bundles/AssetBundle.h"
#include "packages/orvane/services/OnlineService.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Orvane
{

// An asset bundle that belongs to a message or a setting, and where to get it.
struct PayloadDescription
{
    // None when anything is missing.
    static std::optional<PayloadDescription> CreateFromDataTree(const Engine::JsonDictionary* data);
    Engine::JsonDictionary ToDataTree() const;

    // From the device, if it was there before. One that can't be had is an Engine::AssetBundleError.
    Engine::Task<Engine::AssetBundle::Pointer> Download() const;

    bool HasContentOf(const PayloadDescription& other) const { return m_hash == other.m_hash && m_crc == other.m_crc; }

    std::string m_guid;
    std::string m_alias;
    std::string m_url;
    std::string m_hash;
    std::int32_t m_id = 0;
    std::int32_t m_version = 0;
    std::uint32_t m_crc = 0;
};

} // namespace Orvane
