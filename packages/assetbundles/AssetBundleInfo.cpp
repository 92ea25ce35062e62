#include "packages/assetbundles/AssetBundleInfo.h"

#include "engine/objects/Values.h"

namespace AssetBundles
{

void BundleDistributionMode::Describe(Engine::TypeBuilder<BundleDistributionMode>& type)
{
    type.Field<&BundleDistributionMode::m_remoteMode>("m_remoteMode");
    type.Field<&BundleDistributionMode::m_embeddedMode>("m_embeddedMode");
}

void AssetBundleInfo::Describe(Engine::TypeBuilder<AssetBundleInfo>& type)
{
    type.Field<&AssetBundleInfo::m_assetBundleName>("m_assetBundleName");
    type.Field<&AssetBundleInfo::m_loadInMemory>("m_loadInMemory");
    type.Field<&AssetBundleInfo::m_crc>("m_crc");
    type.Field<&AssetBundleInfo::m_distributionMode>("m_distributionMode");
}

} // namespace AssetBundles
