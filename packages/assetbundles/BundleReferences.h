#pragma once

#include "engine/json/JsonValue.h"

namespace AssetBundles
{

// A place in a content file that names something in a bundle.
struct BundleReference
{
    std::string m_place; // "/objects/0/m_icon"
    std::string m_path;  // The bundle's name, then the path within it.
    bool m_isLoaded;     // With the file itself, or only when it is asked for, as resource fields are.
};

std::vector<BundleReference> FindBundleReferences(const Engine::JsonValue& file);

} // namespace AssetBundles
