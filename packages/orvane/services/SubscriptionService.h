#pragma once

#include "packages/orvane/services/OnlineService.h"

#include <string>

namespace Orvane::Subscription
{

class SubscriptionService : public OnlineService
{
public:
    struct DiscountInfo
    {
        bool m_success = false;
        Engine::JsonValue m_info; // The signed data, as the back-end sent it.
        std::string m_product;
        std::string m_offer;
    };

    SubscriptionService() : OnlineService("subscription", "v1") {}

    // Lets the back-end sign the discount that a store offers on a product.
    Engine::Task<DiscountInfo>
    RequestPaymentDiscountInfo(std::string productId, std::string discountId, std::string bundleId);
};

} // namespace Orvane::Subscription
