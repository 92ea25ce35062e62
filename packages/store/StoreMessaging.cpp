#include "packages/store/StoreMessaging.h"

#include "packages/core/application/Application.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/DateTimeExtensions.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/services/MessagingService.h"
#include "packages/orvane/users/UserService.h"
#include "packages/store/LogID.h"

namespace Store
{

StoreMessaging::StoreMessaging(StoreManager& store, Orvane::OrvaneManager& online) : m_store(store), m_online(online)
{
    Core::Application::ApplicationPaused().Add(
        [this](bool paused)
        {
            if (!paused)
                RefreshSales().Forget();
        });
}

Engine::Task<> StoreMessaging::RefreshSales()
{
    const auto* users = m_online.GetService<Orvane::UserService>();
    auto* inbox = m_online.GetService<Orvane::MessagingService>();
    if (!users || !users->IsCurrentUserAuthenticated() || !inbox)
        co_return;
    if (!co_await inbox->RefreshMessages("android"))
        co_return;
    Core::Log::Info(LogID::STORE, "StoreMessaging: Messages Received");
    std::vector<SaleInformation> sales;
    for (const auto& message : inbox->AllMessages())
        if (auto sale = ProcessSaleMessage(*message))
        {
            std::erase_if(sales, [&sale](const SaleInformation& other) { return other.m_name == sale->m_name; });
            sales.push_back(*std::move(sale));
        }
    m_store.SetSales(std::move(sales));
}

std::optional<SaleInformation> StoreMessaging::ProcessSaleMessage(const Orvane::Message& message)
{
    if (message.m_type != Orvane::MessageTypes::Sale || !message.m_data)
        return std::nullopt;
    const Engine::JsonValue text = Core::ReadForeignJson(message.m_data->Get<std::string>("sale"));
    const auto* data = text.As<Engine::JsonDictionary>();
    const auto* name = data ? data->Find<std::string>("name") : nullptr;
    if (!name)
        return std::nullopt;
    SaleInformation sale{*name, data->Get<std::int64_t>("priority"), Core::ToDateTime(message.m_expiryTime)};
    for (const Engine::JsonValue& identifier : data->Get<Engine::JsonList>("productsIdentifiers"))
        if (const auto* product = identifier.As<std::string>())
            sale.m_productsIdentifiers.push_back(*product);
    return sale;
}

} // namespace Store
