#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"
#include "services/phone/Phone.h"
#include "services/phone/sheet/Sheet.h"

namespace Phones
{

using Engine::JsonDictionary;
using Engine::PluginObject;
using Engine::PluginPointer;
using Engine::Plugins;
using Engine::PluginValue;

namespace
{

// What an application is told when a purchase fails.
enum class BillingResponse
{
    Cancelled = 1,
    ProductUnavailable = 4,
    Error = 6,
    AlreadyOwned = 7
};

using Texts = std::vector<std::string>;

PluginPointer MakeData(const std::vector<std::pair<const char*, PluginValue>>& values)
{
    const auto data = std::make_shared<PluginObject>();
    for (const auto& [getter, value] : values)
        data->Method(getter, [value = value] { return value; });
    return data;
}

PluginPointer MakeList(Texts texts)
{
    return MakeData({{"GetStrings", std::move(texts)}});
}

std::string WriteProduct(const ShopProduct& product)
{
    const Price price = PriceIn(Engine::Device::Current().m_country, product.m_dollars);
    return Engine::JSON::Serialise(JsonDictionary{
        {"productId", product.m_id},
        {"type", product.m_isSubscription ? "subs" : "inapp"},
        {"title", product.m_title},
        {"description", product.m_description},
        {"price", price.m_text},
        {"price_currency_code", price.m_currency},
        {"price_amount_micros", price.m_micros}});
}

std::string WriteOrder(const Order& order)
{
    return Engine::JSON::Serialise(JsonDictionary{
        {"orderId", order.m_id},
        {"packageName", Engine::Device::Current().m_applicationIdentifier},
        {"productId", order.m_product},
        {"purchaseTime", order.m_time},
        {"purchaseState", 0},
        {"purchaseToken", order.m_token},
        {"acknowledged", order.m_isAcknowledged}});
}

// Nobody checks it yet, but it is never the same for two purchases.
std::string Sign(const Order& order)
{
    return "signed:" + order.m_token;
}

PluginPointer MakePurchase(const Order& order)
{
    return MakeData({{"GetPurchaseData", WriteOrder(order)}, {"GetDataSignature", Sign(order)}});
}

PluginPointer MakePurchaseList(const std::vector<Order>& orders, OrderState state)
{
    Texts data;
    Texts signatures;
    for (const Order& order : orders)
        if (order.m_state == state)
        {
            data.push_back(WriteOrder(order));
            signatures.push_back(Sign(order));
        }
    return MakeData(
        {{"GetPurchaseDataList", MakeList(std::move(data))},
         {"GetPurchaseSignatureList", MakeList(std::move(signatures))}});
}

// The phone's shop as applications reach it. It answers with messages that carry nothing: the application then asks the
// interface object for what belongs to the message.
class AndroidStore : public PluginObject, public std::enable_shared_from_this<AndroidStore>
{
public:
    AndroidStore()
    {
        Method("Init", &AndroidStore::Init);
        Method("GetInterface", [interface = m_interface] { return interface; });
        Method("RequestProductInfo", &AndroidStore::RequestProductInfo);
        Method("Purchase", &AndroidStore::Purchase);
        Method("QueryPurchases", &AndroidStore::QueryPurchases);
        Method("Consume", &AndroidStore::Consume);
        Method("Acknowledge", &AndroidStore::Acknowledge);
        m_interface->Method("GetUserCancelledCode", [] { return std::int64_t(BillingResponse::Cancelled); });
    }

private:
    using Answer = void (AndroidStore::*)(bool works);

    void Init(bool /*isTest*/, std::string receiver)
    {
        m_receiver = std::move(receiver);
        Give(
            Question::ShopSupport,
            [](AndroidStore& store, bool works)
            {
                store.Send(works ? "RequestOnIAPSupported" : "RequestOnIAPNotSupported");
                store.Send(works ? "RequestOnSubsSupported" : "RequestOnSubsNotSupported");
            });
    }

    void RequestProductInfo(Texts products, Texts subscriptions)
    {
        Give(
            Question::ShopPrices,
            [products = std::move(products), subscriptions = std::move(subscriptions)](AndroidStore& store, bool works)
            {
                if (!works)
                    return store.Send("RequestProductInfoFailed", "GetProductInfoFailedMessage", NoAnswer);
                store.Send(
                    "RequestProductInfoReceived", "GetProductInfo",
                    MakeData(
                        {{"GetIap", MakeList(store.Describe(products, false))},
                         {"GetSubs", MakeList(store.Describe(subscriptions, true))}}));
            });
    }

    void Purchase(std::string product, bool /*isSubscription*/)
    {
        Give(
            Question::ShopSheet,
            [product = std::move(product)](AndroidStore& store, bool works)
            {
                if (works)
                    Sell(store.shared_from_this(), product).Forget();
                else
                    store.Refuse(BillingResponse::Error, NoAnswer);
            });
    }

    void QueryPurchases()
    {
        Give(
            Question::ShopPurchases,
            [](AndroidStore& store, bool works)
            {
                if (!works)
                    return store.Send("RequestPurchaseInfoFailed", "GetPurchaseInfoFailedMessage", NoAnswer);
                const std::vector<Order> orders = store.m_phone.m_purchases.Orders();
                store.Tell("GetPendingInfo", MakePurchaseList(orders, OrderState::Pending));
                store.Send(
                    "RequestPurchaseInfoReceived", "GetPurchasesInfo", MakePurchaseList(orders, OrderState::Paid));
            });
    }

    void Consume(std::string token, std::string product, std::string transaction)
    {
        Finish(Question::ShopConsume, "Consume", &Ledger::Consume, {token, product, transaction});
    }
    void Acknowledge(std::string token, std::string product, std::string transaction)
    {
        Finish(Question::ShopAcknowledge, "Acknowledge", &Ledger::Acknowledge, {token, product, transaction});
    }

    // What the application says of the purchase comes back as it was said.
    struct Finished
    {
        std::string m_token;
        std::string m_product;
        std::string m_transaction;
    };
    void
    Finish(Question question, const std::string& what, bool (Ledger::*finish)(const std::string&), Finished finished)
    {
        Give(
            question,
            [what, finish, finished = std::move(finished)](AndroidStore& store, bool works)
            {
                const bool isDone = works && (store.m_phone.m_purchases.*finish)(finished.m_token);
                store.Send(
                    "Request" + what + (isDone ? "Success" : "Failed"), "Get" + what + (isDone ? "Data" : "FailedData"),
                    MakeData(
                        {{"GetPurchaseToken", finished.m_token},
                         {"GetProductId", finished.m_product},
                         {"GetTransactionId", finished.m_transaction}}));
            });
    }

    // ---- Selling ---------------------------------------------------------------------------------------------------

    static Engine::Task<> Sell(std::shared_ptr<AndroidStore> store, std::string id)
    {
        const std::optional<ShopProduct> product = store->m_phone.m_prices.Find(id);
        if (!product)
            co_return store->Refuse(BillingResponse::ProductUnavailable, "The shop doesn't sell this");
        if (store->m_phone.m_purchases.Holds(id))
            co_return store->Refuse(BillingResponse::AlreadyOwned, "This was bought already");

        const std::string price = PriceIn(Engine::Device::Current().m_country, product->m_dollars).m_text;
        Sheet sheet{.m_from = "Shop", .m_title = product->m_title, .m_aside = price, .m_text = product->m_description};
        sheet.m_buttons = {
            {"PhoneBuy", "Buy"},
            {"PhonePayLater", "Pay later, at a till"},
            {"PhonePayWithoutMoney", "Pay with an empty card"},
            {"PhoneCancel", "Cancel"}};
        const Engine::Task<std::string> showing = ShowSheet(std::move(sheet));
        while (!showing.IsComplete())
        {
            store->TellUnasked();
            co_await Engine::NextFrame();
        }
        const std::string pressed = showing.Result();

        if (pressed == "PhonePayWithoutMoney")
            co_return store->Refuse(BillingResponse::Error, "The card was declined");
        if (pressed != "PhoneBuy" && pressed != "PhonePayLater")
            co_return store->Refuse(BillingResponse::Cancelled, "Cancelled");
        store->TakeOrder(id, price, pressed == "PhoneBuy" ? OrderState::Paid : OrderState::Pending);
    }

    // The shop may speak of any order at any moment: it was made on another phone, or paid at a till.
    void TellUnasked()
    {
        constexpr int FramesBetween = 20;
        if (m_phone.m_chance.Range(0, FramesBetween) > 0)
            return;
        std::vector<Order> orders = m_phone.m_purchases.Orders();
        std::erase_if(orders, [](const Order& order) { return !order.IsHeld() || order.m_isAcknowledged; });
        if (!orders.empty())
            TellOf(orders[std::size_t(m_phone.m_chance.Range(0, int(orders.size())))]);
    }

    void TakeOrder(const std::string& product, const std::string& price, OrderState state)
    {
        const std::optional<Order> order = m_phone.m_purchases.Place(product, price, state);
        if (!order)
            return Refuse(BillingResponse::AlreadyOwned, "This was bought already");
        Give(
            Question::ShopPayment,
            [order = *order](AndroidStore& store, bool works)
            {
                if (works)
                    store.TellOf(order);
                else
                    store.Refuse(BillingResponse::Error, NoAnswer);
            });
    }

    void TellOf(const Order& order)
    {
        if (order.m_state == OrderState::Paid)
            Send("RequestPurchaseSuccess", "GetSinglePurchaseData", MakePurchase(order));
        else
            Send("RequestPurchasePending", "GetPendingPurchaseData", MakePurchase(order));
    }

    void Refuse(BillingResponse response, const std::string& message)
    {
        Send(
            "RequestPurchaseFailed", "GetPurchaseFailedData",
            Engine::JSON::Serialise(JsonDictionary{{"billingResponse", int(response)}, {"message", message}}));
    }

    Texts Describe(const Texts& ids, bool areSubscriptions)
    {
        Texts described;
        for (const std::string& id : ids)
            if (const auto product = m_phone.m_prices.Find(id);
                product && product->m_isSubscription == areSubscriptions)
                described.push_back(WriteProduct(*product));
        return described;
    }

    // ---- Answering -------------------------------------------------------------------------------------------------

    template<class F>
    void Give(Question question, F answer)
    {
        m_phone.m_answers.Give(
            question, [store = shared_from_this(), answer = std::move(answer)](bool works) { answer(*store, works); });
    }

    // Right before the message that follows arrives, since others may be on their way.
    void Tell(std::string getter, PluginValue value)
    {
        Engine::FrameLoop::Current().Post(
            [interface = m_interface, getter = std::move(getter), value = std::move(value)]
            { interface->Method(getter, [value] { return value; }); });
    }
    void Send(std::string message) { Plugins::Current().SendMessage(m_receiver, std::move(message)); }
    void Send(std::string message, std::string getter, PluginValue value)
    {
        Tell(std::move(getter), std::move(value));
        Send(std::move(message));
    }

    static constexpr const char* NoAnswer = "The shop can't be reached";

    Phone& m_phone = Phone::Current();
    PluginPointer m_interface = std::make_shared<PluginObject>();
    std::string m_receiver;
};

const Engine::RegisteredPlugin s_store(
    "com.tavelu.AndroidStore",
    [](PluginObject& store) { store.Method("new", [] { return PluginPointer(std::make_shared<AndroidStore>()); }); });

} // namespace

} // namespace Phones
