#pragma once

#include "packages/core/logging/EngineLog.h"

namespace AssetBundles::LogID
{

inline const int ASSET_MANAGER = Core::EngineLog::CreateCategory("AssetBundleManager");

} // namespace AssetBundles::LogID
