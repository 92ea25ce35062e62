#include "packages/store/AndroidStoreInterface.h"

#include "engine/json/JSON.h"
#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "engine/text/ParseInteger.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/store/LogID.h"

namespace Store
{

using Engine::JsonDictionary;
using Engine::PluginObject;
using Engine::PluginPointer;

namespace
{

std::vector<std::string> GetStrings(const PluginObject& owner, std::string_view getter)
{
    return owner.Call<PluginPointer>(getter)->Call<std::vector<std::string>>("GetStrings");
}

// What is no object counts as an empty one.
JsonDictionary ParseObject(const std::string& text)
{
    Engine::JsonValue value = Core::ReadForeignJson(text);
    auto* object = value.As<JsonDictionary>();
    return object ? std::move(*object) : JsonDictionary();
}

// The shop writes some values as texts, or not, as it likes.
std::string TextOf(const JsonDictionary& data, std::string_view key)
{
    const Engine::JsonValue* value = data.Find(key);
    if (!value || value->IsNull())
        return {};
    const auto* text = value->As<std::string>();
    return text ? *text : Engine::JSON::Serialise(*value);
}

bool IsTrue(std::string_view text)
{
    constexpr char LowerCase = 0x20;
    return std::ranges::equal(text, std::string_view("true"), {}, [](char letter) { return char(letter | LowerCase); });
}

} // namespace

AndroidPurchase::AndroidPurchase(std::string json, std::string signature) : m_json(std::move(json))
{
    const JsonDictionary data = ParseObject(m_json);
    m_signature = data.ContainsKey("signature") ? TextOf(data, "signature") : std::move(signature);
    m_orderId = TextOf(data, "orderId");
    m_productId = TextOf(data, "productId");
    m_purchaseToken = TextOf(data, "purchaseToken");
    m_purchaseState = AndroidPurchaseState(Engine::ParseInteger<int>(TextOf(data, "purchaseState")).value_or(0));
    m_isAcknowledged = IsTrue(TextOf(data, "acknowledged"));
}

void AndroidStoreInterface::SetStoreObject(const PluginObject& store, IAndroidStoreListener& listener)
{
    m_interface = store.Call<PluginPointer>("GetInterface");
    m_listener = &listener;
}

// ---- Products -------------------------------------------------------------------------------------------------------

void AndroidStoreInterface::RequestProductInfoReceived()
{
    const auto info = m_interface->Call<PluginPointer>("GetProductInfo");
    std::vector<AndroidSkuInfo> products;
    for (const char* getter : {"GetIap", "GetSubs"})
        for (const std::string& text : GetStrings(*info, getter))
        {
            const JsonDictionary data = ParseObject(text);
            products.push_back({data.Get<std::string>("productId"), Engine::FromJson<PurchaseInformation>(data)});
        }
    m_listener->OnProductInfoReceived(products);
}

void AndroidStoreInterface::RequestProductInfoFailed()
{
    m_listener->OnProductInfoRequestFailed(m_interface->Call<std::string>("GetProductInfoFailedMessage"));
}

// ---- Purchases ------------------------------------------------------------------------------------------------------

AndroidPurchase AndroidStoreInterface::ReadPurchase(std::string_view getter) const
{
    const auto purchase = m_interface->Call<PluginPointer>(getter);
    return {purchase->Call<std::string>("GetPurchaseData"), purchase->Call<std::string>("GetDataSignature")};
}

void AndroidStoreInterface::RequestPurchaseSuccess()
{
    m_listener->OnPurchaseSucceeded(ReadPurchase("GetSinglePurchaseData"));
}

void AndroidStoreInterface::RequestPurchasePending()
{
    m_listener->OnPaymentPending(ReadPurchase("GetPendingPurchaseData"));
}

void AndroidStoreInterface::RequestPurchaseFailed()
{
    const auto text = m_interface->Call<std::string>("GetPurchaseFailedData");
    const JsonDictionary data = ParseObject(text);
    const int response = Engine::ParseInteger<int>(TextOf(data, "billingResponse")).value_or(0);
    const bool isCancelled = response == m_interface->Call<int>("GetUserCancelledCode");
    if (!isCancelled)
        Core::Log::Error(LogID::IAP_MANAGER, "purchase fail data is \n\n {0}", text);
    m_listener->OnPurchaseFailed(
        data.ContainsKey("message") ? TextOf(data, "message") : "Unknown error",
        isCancelled ? PurchaseFailReason::Cancelled : PurchaseFailReason::Other);
}

std::vector<AndroidPurchase> AndroidStoreInterface::ReadPurchases(std::string_view getter) const
{
    const auto list = m_interface->Call<PluginPointer>(getter);
    const std::vector<std::string> data = GetStrings(*list, "GetPurchaseDataList");
    const std::vector<std::string> signatures = GetStrings(*list, "GetPurchaseSignatureList");
    std::vector<AndroidPurchase> purchases;
    for (std::size_t i = 0; i < data.size(); ++i)
        purchases.emplace_back(data[i], signatures.at(i));
    return purchases;
}

void AndroidStoreInterface::RequestPurchaseInfoReceived()
{
    m_listener->OnIapPurchaseInfoReceived(ReadPurchases("GetPurchasesInfo"), ReadPurchases("GetPendingInfo"));
}

void AndroidStoreInterface::RequestPurchaseInfoFailed()
{
    m_listener->OnIapPurchaseInfoFailed(m_interface->Call<std::string>("GetPurchaseInfoFailedMessage"));
}

void AndroidStoreInterface::Finish(std::string_view getter, bool isDone)
{
    m_listener->OnFinished(m_interface->Call<PluginPointer>(getter)->Call<std::string>("GetPurchaseToken"), isDone);
}

void AndroidStoreInterface::Describe(Engine::TypeBuilder<AndroidStoreInterface>& type)
{
    type.Base<Engine::Component>();
    type.Method<&AndroidStoreInterface::RequestOnIAPSupported>("RequestOnIAPSupported");
    type.Method<&AndroidStoreInterface::RequestOnIAPNotSupported>("RequestOnIAPNotSupported");
    type.Method<&AndroidStoreInterface::RequestOnSubsSupported>("RequestOnSubsSupported");
    type.Method<&AndroidStoreInterface::RequestOnSubsNotSupported>("RequestOnSubsNotSupported");
    type.Method<&AndroidStoreInterface::RequestProductInfoReceived>("RequestProductInfoReceived");
    type.Method<&AndroidStoreInterface::RequestProductInfoFailed>("RequestProductInfoFailed");
    type.Method<&AndroidStoreInterface::RequestPurchaseSuccess>("RequestPurchaseSuccess");
    type.Method<&AndroidStoreInterface::RequestPurchasePending>("RequestPurchasePending");
    type.Method<&AndroidStoreInterface::RequestPurchaseFailed>("RequestPurchaseFailed");
    type.Method<&AndroidStoreInterface::RequestPurchaseInfoReceived>("RequestPurchaseInfoReceived");
    type.Method<&AndroidStoreInterface::RequestPurchaseInfoFailed>("RequestPurchaseInfoFailed");
    type.Method<&AndroidStoreInterface::RequestConsumeSuccess>("RequestConsumeSuccess");
    type.Method<&AndroidStoreInterface::RequestConsumeFailed>("RequestConsumeFailed");
    type.Method<&AndroidStoreInterface::RequestAcknowledgeSuccess>("RequestAcknowledgeSuccess");
    type.Method<&AndroidStoreInterface::RequestAcknowledgeFailed>("RequestAcknowledgeFailed");
}

} // namespace Store
