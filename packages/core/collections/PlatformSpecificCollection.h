#pragma once

#include "engine/device/Device.h"
#include "engine/objects/Archive.h"

#include <algorithm>
#include <span>
#include <vector>

namespace Core
{

template<class EntryType>
struct SinglePlatformCollection
{
    Engine::Platform TargetPlatform{};
    std::vector<EntryType> CollectionElements;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("TargetPlatform", TargetPlatform);
        archive.Field("CollectionElements", CollectionElements);
    }
};

// Entries that differ from platform to platform, as settings assets hold them.
template<class EntryType>
struct PlatformSpecificCollection
{
    std::vector<SinglePlatformCollection<EntryType>> AllPlatformCollections;

    void Visit(Engine::Archive& archive) { archive.Field("AllPlatformCollections", AllPlatformCollections); }

    // Those of the first collection for the platform that the program runs on; empty when there is none.
    std::span<const EntryType> GetCurrentPlatformEntries() const
    {
        const Engine::Platform platform = Engine::Device::Current().m_platform;
        const auto found =
            std::ranges::find(AllPlatformCollections, platform, &SinglePlatformCollection<EntryType>::TargetPlatform);
        if (found == AllPlatformCollections.end())
            return {};
        return found->CollectionElements;
    }
};

} // namespace Core
