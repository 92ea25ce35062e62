#include "packages/assetbundles/AssetBundleInfo.h"

#include "engine/objects/Values.h"

namespace AssetBundles
{

void BundleDistributionMode::Visit(Engine::Archive& archive)
{
    archive.Field("m_remoteMode", m_remoteMode);
    archive.Field("m_embeddedMode", m_embeddedMode);
}

void AssetBundleInfo::Visit(Engine::Archive& archive)
{
    archive.Field("m_assetBundleName", m_assetBundleName);
    archive.Field("m_loadInMemory", m_loadInMemory);
    archive.Field("m_crc", m_crc);
    archive.Field("m_distributionMode", m_distributionMode);
}

} // namespace AssetBundles
