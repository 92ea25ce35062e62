#include "game/store/RIROStore.h"

#include "engine/async/FrameLoop.h"
#include "engine/json/JSON.h"
#include "engine/scenes/Assets.h"
#include "game/customization/CustomizationUtils.h"
#include "game/liveservices/RIROAdvertising.h"
#include "game/liveservices/RIROConsentManager.h"
#include "game/liveservices/RiroCloudSaveManager.h"
#include "game/offers/OfferManager.h"
#include "game/store/PurchaseLog.h"
#include "packages/core/platform/networkconnectivity/NetworkState.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/services/ReceiptService.h"
#include "packages/orvane/users/UserService.h"

namespace Game
{

using Engine::JsonDictionary;
using Engine::Task;
using Store::PurchaseResponse;
using Store::PurchaseState;
using Store::StoreProduct;

namespace
{

void ReportFailure(const PurchaseResponse& response)
{
    const bool isOffline = Core::NetworkState::CurrentState() == Core::NetworkState::Status::Offline;
    const std::string failure = Engine::Format(
        "Purchase Failed: {0} ({1})", response.m_errorMessage, isOffline ? 404 : int(response.m_failReason));
    Core::Log::Error(LogID::IAP, failure);
    Engine::CrashReporter::Current().Exception(std::make_exception_ptr(std::runtime_error(failure)));
}

// What is sold until the back-end has told more.
JsonDictionary ReadOwnCatalogue()
{
    const auto text = Engine::Assets::Current().Source()->Read("Resources/Store/ProductCatalogue.json");
    const Engine::JsonValue file = Engine::JSON::Parse(text.value());
    return file.As<JsonDictionary>()->Get<JsonDictionary>("catalogue");
}

std::string WritePrice(const Store::Purchasing* option, bool includeDiscount)
{
    return option && option->m_pricing ? option->m_pricing->GetLocalisedPrice(includeDiscount) : "";
}

} // namespace

// ---- The shop -------------------------------------------------------------------------------------------------------

RIROStore::Shop::Shop(RewardManager& rewards, Store::IPurchaseReports& reports)
    : m_iapManager(m_catalogue),
      m_storeManager(m_catalogue, m_iapManager),
      m_purchaseFlowHandler(rewards, reports),
      m_purchaseManager(m_iapManager, m_purchaseFlowHandler)
{
}

RIROStore::BackEnd::BackEnd(Shop& shop, Orvane::OrvaneManager& online)
    : m_online(online),
      m_catalogueConfig(shop.m_catalogue, online),
      m_storeMessaging(shop.m_storeManager, online)
{
}

void RIROStore::Start(RewardManager& rewards, Orvane::OrvaneManager* online, OfferManager* offers)
{
    if (!m_shop)
        OpenShop(rewards, offers);
    m_shop->m_catalogue.LoadSaved(ReadOwnCatalogue());
    GiveOwed();
    for (const auto& product : m_shop->m_catalogue.Products())
        m_shop->m_purchaseFlowHandler.GiveAddedItems(*product);
    if (!online)
        return;
    if (!m_backEnd)
        m_backEnd.emplace(*m_shop, *online);
    m_backEnd->m_catalogueConfig.Download().Forget();
    m_backEnd->m_storeMessaging.RefreshSales().Forget();
    CloseReceipts();
}

void RIROStore::OpenShop(RewardManager& rewards, OfferManager* offers)
{
    m_shop.emplace(rewards, m_services.m_reports);
    m_shop->m_storeManager.StoreUpdated.Add([this] { OnChanged(); });
    m_shop->m_purchaseManager.OnPendingTransactions.Add([this] { OnChanged(); });
    m_shop->m_purchaseManager.OnPendingTransaction.Add(
        [this](const Store::Transaction&)
        {
            if (!m_giving || m_giving->IsComplete())
                m_giving = GiveWhatIsPaid();
        });
    if (offers)
        m_shop->m_purchaseFlowHandler.OnGranted.Add([offers](const Store::Transaction& transaction)
                                                    { offers->OnPurchased(transaction.m_product->Identifier()); });
    PaidOrders::OnOwed().Add([this] { GiveOwed(); });
    m_shop->m_iapManager.Init();
}

void RIROStore::GiveOwed()
{
    if (m_shop->m_purchaseFlowHandler.GiveOwed())
        OnChanged();
}

void RIROStore::OnChanged()
{
    const StoreProduct* removeAds = FindProduct(ProductIDs::REMOVE_ADS);
    if (removeAds && removeAds->Purchased())
        m_services.m_advertising.DisableAds();
    m_onProductsChanged.Raise();
}

// ---- Products -------------------------------------------------------------------------------------------------------

StoreProduct* RIROStore::FindProduct(std::string_view productID) const
{
    return m_shop ? m_shop->m_catalogue.FindProduct(productID) : nullptr;
}

std::optional<RIROStoreProduct> RIROStore::GetProduct(std::string_view productID) const
{
    const StoreProduct* product = FindProduct(productID);
    return product ? std::optional(Describe(*product)) : std::nullopt;
}

RIROStoreProduct RIROStore::Describe(const StoreProduct& product) const
{
    using enum RIROStoreProduct::TransactionState;
    const Store::PurchaseManager& purchases = m_shop->m_purchaseManager;
    const bool canGive = m_shop->m_purchaseFlowHandler.CanGive(product);
    const bool isForSale = canGive && product.Enabled();
    return {
        .m_identifier = product.Identifier(),
        .m_category = product.Category(),
        .m_rewardID = canGive ? product.Property("RewardId") : "",
        .m_isPurchased = product.Purchased(),
        .m_state = purchases.IsPending(product)          ? ReadyToCollect
                   : purchases.IsPaymentPending(product) ? PendingPayment
                                                         : None,
        .m_price = isForSale ? WritePrice(product.PurchaseInformation(), true) : "",
        .m_regularPrice = isForSale ? WritePrice(product.DefaultPurchaseInformation(), false) : ""};
}

bool RIROStore::Sells(std::string_view productID) const
{
    const StoreProduct* product = FindProduct(productID);
    return product && product->Enabled() && !product->Purchased() && m_shop->m_purchaseFlowHandler.CanGive(*product);
}

bool RIROStore::IsOrdered(std::string_view productID) const
{
    const std::optional<RIROStoreProduct> product = GetProduct(productID);
    return product && product->m_state != RIROStoreProduct::TransactionState::None;
}

// ---- Buying ---------------------------------------------------------------------------------------------------------

Task<> RIROStore::PurchaseProduct(std::string productID)
{
    LogPurchase("Purchasing Product: " + productID);
    if (!m_shop)
        co_return LogPurchase("No PurchaseManager or ProductCatalogue. Stop. " + productID);
    StoreProduct* product = FindProduct(productID);
    if (!product)
        co_return LogPurchase("Missing StoreProduct. Stop. " + productID);
    const RIROStoreProduct offered = Describe(*product);
    if (offered.m_state == RIROStoreProduct::TransactionState::None && !m_shop->m_purchaseFlowHandler.CanGive(*product))
        co_return LogPurchase("Unknown reward. Stop. " + productID);
    if (m_services.m_consent.IsIAPDisclosureEnabled() && offered.m_state == RIROStoreProduct::TransactionState::None)
    {
        if (!co_await AskForPurchase(m_services.m_popups, offered))
            co_return;
    }

    constexpr double SecondsToGive = 7; // What was paid before.
    IConnectionScreens::InputBlock block = m_services.m_screens.BlockInput("IAP", true);
    co_await Engine::Until([this] { return !m_shop->m_purchaseManager.Busy(); }, SecondsToGive);
    const PurchaseResponse response = co_await m_shop->m_purchaseManager.PurchaseProduct(*product);
    LogPurchase(Engine::Format("Purchase [{0}] - {1}", response.m_state, productID));
    const Task<> telling = TellOfOutcome(response);
    co_await Engine::NextFrame(); // Until its popup is in front of the price.
    block.reset();
    co_await telling;
}

Task<> RIROStore::RestorePurchases(bool silent)
{
    bool hasAnswered = false;
    if (m_shop)
    {
        IConnectionScreens::InputBlock block = m_services.m_screens.BlockInput("IAP", true);
        hasAnswered = co_await m_shop->m_purchaseManager.RestorePurchases();
        block.reset();
        co_await TellOfGoods();
    }
    if (silent)
        co_return;
    co_await ShowPurchaseMessage(m_services.m_popups, hasAnswered ? Message::RestoreSuccess : Message::GeneralFailure);
}

// It was paid at a till or on another phone, say, or the shop has told of it too late. The goods come as soon as the
// player does nothing else.
Task<> RIROStore::GiveWhatIsPaid()
{
    constexpr float SecondsBetweenTries = 60;
    Store::PurchaseManager& purchases = m_shop->m_purchaseManager;
    while (purchases.HasPending())
    {
        co_await Engine::Until([&] { return m_services.m_popups.IsQuiet() && !purchases.Busy(); });
        co_await purchases.RestorePurchases();
        co_await Engine::Until([this] { return m_services.m_popups.IsQuiet(); }); // The shop may have taken long.
        co_await TellOfGoods();
        if (purchases.HasPending())
            co_await Engine::DelayRealtime(SecondsBetweenTries);
    }
}

// ---- What the player hears of it ------------------------------------------------------------------------------------

Task<> RIROStore::TellOfOutcome(PurchaseResponse response)
{
    const bool isGiven = m_shop->m_purchaseFlowHandler.HasNews(); // Also where it can't be saved yet.
    co_await TellOfGoods();
    if ((response.m_state == PurchaseState::Success || isGiven) && !response.m_isRestored)
        co_return;
    Message message = Message::GeneralFailure;
    if (response.m_state == PurchaseState::Success)
        message = Message::RestoreSuccess;
    else if (response.m_state == PurchaseState::PaymentPending)
        message = Message::PaymentPending;
    else if (response.m_state != PurchaseState::Cancelled)
        ReportFailure(response);
    co_await ShowPurchaseMessage(m_services.m_popups, message);
}

Task<> RIROStore::TellOfGoods()
{
    CloseReceipts();
    for (const RIROPurchaseFlowHandler::News& news : m_shop->m_purchaseFlowHandler.TakeNews())
    {
        m_services.m_cloudSave.SaveToCloud();
        if (news.m_transaction.m_isAcknowledged)
            continue;
        const bool isGift = news.m_transaction.m_product->Identifier() == ProductIDs::PRE_REGISTRATION;
        co_await ShowPurchaseMessage(m_services.m_popups, isGift ? Message::PreRegisterGift : Message::GeneralSuccess);
        ShowGoods(news);
    }
}

void RIROStore::ShowGoods(const RIROPurchaseFlowHandler::News& news) const
{
    const StoreProduct& product = *news.m_transaction.m_product;
    if (!news.m_reward.IsNotEmpty())
        return;
    if (product.Category() == "CoinPack")
        return m_services.m_popups.Open(
            "CoinPackConfirmationPopup", CoinPackContext{product.Property("RewardId"), news.m_reward.TotalCoinValue()});
    if (product.Category() != "Seasonal" && product.Category() != "PreRegistration")
        return m_services.m_popups.Open("RewardPopup", RewardPopupContext{news.m_reward, {}});
    const std::vector<Customization> items = CustomizationUtils::TakeNewCustomizations();
    if (!items.empty())
        m_services.m_popups.Open("CustomizationUnlockedPopup", items);
}

void RIROStore::CloseReceipts()
{
    if (m_backEnd && (!m_closing || m_closing->IsComplete()))
        m_closing = CloseOpenReceipts();
}

// What the back-end doesn't take yet waits for the next purchase, or the next start.
Task<> RIROStore::CloseOpenReceipts()
{
    using Orvane::Error;
    RIROPurchaseFlowHandler& handler = m_shop->m_purchaseFlowHandler;
    std::size_t kept = 0;
    while (const std::optional<std::string> receipt = handler.FindOpenReceipt(kept))
    {
        auto* receipts = m_backEnd->m_online.GetService<Orvane::Receipt::ReceiptService>();
        const auto* users = m_backEnd->m_online.GetService<Orvane::UserService>();
        if (!receipts || !users || !users->IsCurrentUserAuthenticated())
            co_return;
        const Orvane::GenericResult result = co_await receipts->CloseProductReceipt(Core::ReadForeignJson(*receipt));
        if (!result.m_errorStatus || result.m_errorStatus->m_httpStatusCode == 0) // Nobody is there.
            co_return;
        constexpr Error Refusals[] = {Error::ReceiptConsumed, Error::ReceiptFailure, Error::ReceiptExpired};
        if (result.m_isSuccessful || std::ranges::count(Refusals, result.ErrorCode()) > 0)
            handler.ForgetReceipt(*receipt);
        else
            ++kept;
    }
}

} // namespace Game
