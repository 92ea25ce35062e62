#pragma once

#include "packages/store/Transaction.h"

#include <set>

namespace Orvane
{
class IOnlineServiceManager;
} // namespace Orvane

namespace Store
{

// The usual flow, for a game that keeps what the player has in the default save. It says only what an order brings.
class DefaultTaveluFlowHandler : public IPurchaseFlowHandler
{
public:
    // Both have to outlive it.
    DefaultTaveluFlowHandler(IPurchaseReports& reports, const Orvane::IOnlineServiceManager& online)
        : m_reports(reports),
          m_online(online)
    {
    }

    bool HasGranted(const Transaction& transaction) const override;
    PurchaseResponse PurchaseCompleteFlow(const Transaction& transaction) override;
    void PaymentPendingFlow(const Transaction& transaction) override { m_reports.PaymentPending(transaction); }

protected:
    // Once for each order, also for one that the player got on another device. It needs no saving.
    virtual void RewardFlow(const Transaction& transaction) = 0;

private:
    void CloseOffOrvaneReceipt(const Transaction& transaction) const;

    IPurchaseReports& m_reports;
    const Orvane::IOnlineServiceManager& m_online;
    std::set<std::string> m_unreported; // Orders whose goods aren't on the disk yet, by their tokens.
};

} // namespace Store
