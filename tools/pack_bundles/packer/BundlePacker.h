#pragma once

#include <filesystem>

namespace Tools
{

// Packs each folder of the source into a bundle of its name, and writes all bundles into the folder "AssetBundles"
// below the streaming assets, which is made anew, together with what the application needs to find them.
//
// Files refer to others by the path "Bundles/<bundle>/<file>", wherever they lie; a reference to another bundle makes
// the one depend on the other. A reference that leads nowhere is an error. A folder may say how its bundle is
// delivered, in a file "bundle.json" of its own:
//
//     {"asset": {"type": "Tools::BundleSettings", "m_loadInMemory": true,
//                "m_distributionMode": {"m_remoteMode": true, "m_embeddedMode": "None"}}}
//
// What was made of a folder's drawings lies in a folder of the same name among the pictures, and takes the place of
// files of the same names.
void PackBundles(
    const std::filesystem::path& source, const std::filesystem::path& streamingAssets,
    const std::filesystem::path& pictures = {});

} // namespace Tools
