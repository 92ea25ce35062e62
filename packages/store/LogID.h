#pragma once

#include "packages/core/logging/EngineLog.h"

namespace Store::LogID
{

inline const int PURCHASE_FLOW = Core::EngineLog::CreateCategory("PurchaseFlow");
inline const int STORE = Core::EngineLog::CreateCategory("Store");
inline const int IAP_MANAGER = Core::EngineLog::CreateCategory("IAPManager");

} // namespace Store::LogID
