#include "packages/store/ProductCatalogueConfig.h"

#include "engine/async/FrameLoop.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/services/RemoteConfigService.h"
#include "packages/store/ProductCatalogue.h"

namespace Store
{

using Engine::Task;

Task<> ProductCatalogueConfig::Download()
{
    constexpr float SecondsBetweenRequests = 60;
    if (std::exchange(m_isUnderWay, true))
        co_return;
    while (true)
    {
        if (co_await HasAnswered())
            break;
        co_await Engine::Delay(SecondsBetweenRequests);
    }
    m_isUnderWay = false;
    LoadCatalogueFromResource();
}

// The game asks for all settings when it starts.
Task<bool> ProductCatalogueConfig::HasAnswered() const
{
    auto* service = m_online.GetService<Orvane::RemoteConfigService>();
    if (!service || service->ConfigLoadedFromServer())
        co_return service != nullptr;
    co_return co_await service->RequestLatestConfig(false);
}

void ProductCatalogueConfig::LoadCatalogueFromResource()
{
    const auto* service = m_online.GetService<Orvane::RemoteConfigService>();
    const auto* resource = service ? service->GetResource(ProductCatalogueResourceName) : nullptr;
    const Engine::JsonValue catalogue = Core::ReadForeignJson(resource ? resource->GetResourceValue("catalogue") : "");
    m_catalogue.Load(catalogue.As<Engine::JsonDictionary>());
}

} // namespace Store
