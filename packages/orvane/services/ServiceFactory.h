#pragma once

#include "engine/objects/Asset.h"
#include "packages/orvane/services/OnlineService.h"

#include <compare>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Orvane
{

// A service by its name and the version of its protocol, "1.0". Versions are different services: they may run side by
// side.
struct ServiceVersion
{
    std::string m_service;
    std::string m_version;

    auto operator<=>(const ServiceVersion&) const = default;
    void Visit(Engine::Archive& archive);
};

// Which services a game wants, in the order in which they start.
class ServiceVersionConfig : public Engine::Asset
{
public:
    static std::vector<ServiceVersion> DefaultServices();

    std::vector<ServiceVersion> m_selectedServices;

    static void Describe(Engine::TypeBuilder<ServiceVersionConfig>& type);
};

class ServiceFactory
{
public:
    using Constructor = std::function<std::shared_ptr<OnlineService>()>;

    ServiceFactory();
    static ServiceFactory& Current(); // The application's own.

    // Null for a service that nobody registered.
    std::shared_ptr<OnlineService> ConstructService(const ServiceVersion& key) const;

    // In place of the one that is there.
    void RegisterServiceConstructor(ServiceVersion key, Constructor constructor);

private:
    std::map<ServiceVersion, Constructor> m_constructors;
};

} // namespace Orvane
