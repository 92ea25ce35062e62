#include "packages/orvane/services/SubscriptionService.h"

namespace Orvane::Subscription
{

Engine::Task<SubscriptionService::DiscountInfo>
SubscriptionService::RequestPaymentDiscountInfo(std::string productId, std::string discountId, std::string bundleId)
{
    const Response response = co_await Post(
        "sign", Request::RequireAuth,
        {{"product", productId}, {"offer", discountId}, {"bundle_id", std::move(bundleId)}});
    DiscountInfo info{response.IsSuccessful(), {}, std::move(productId), std::move(discountId)};
    if (const Engine::JsonDictionary* data = response.RawData())
        info.m_info = *data;
    co_return info;
}

} // namespace Orvane::Subscription
