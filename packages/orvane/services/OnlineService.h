#pragma once

#include "packages/orvane/requests/OrvaneRequestManager.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

class OnlineService;

// Where services and the game find the services that run.
class IOnlineServiceManager
{
public:
    using Services = std::vector<std::shared_ptr<OnlineService>>;

    virtual ~IOnlineServiceManager() = default;

    // The first of that class, or null: which services run is a setting.
    template<class T>
    T* GetService() const
    {
        for (const auto& service : GetServices())
            if (T* match = dynamic_cast<T*>(service.get()))
                return match;
        return nullptr;
    }

protected:
    virtual const Services& GetServices() const = 0;
};

// The client of one of the back-end's services. A service turns its operations into requests and keeps what it read:
//
//     Engine::Task<std::string> GetAlias(int id)
//     {
//         const Response response = co_await Post("alias", Request::RequireAuth, {{"id", id}});
//         const auto* alias = response.Find<std::string>("alias");
//         co_return alias ? *alias : "";
//     }
class OnlineService
{
public:
    virtual ~OnlineService() = default;

    // Called once all services are there, so that each may look up others.
    virtual void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager&)
    {
        m_requestManager = &requestManager;
    }
    // A stopped service stays in memory for the calls that still run, but hears of nothing any more.
    virtual void Stop() {}

protected:
    // Paths are "/{name}/{version}/{sub-path}"; without a name, services give whole paths.
    explicit OnlineService(std::string_view urlName = {}, std::string_view version = {});

    Engine::Task<Response>
    Post(std::string_view subPath, std::uint32_t options, Engine::JsonDictionary arguments = {}) const
    {
        return m_requestManager->PostAsync({m_urlPrefix + std::string(subPath), options, std::move(arguments)});
    }

    // For calls that give nothing to read. Ends with whether the back-end took it.
    Engine::Task<bool>
    PostForSuccess(std::string_view subPath, std::uint32_t options, Engine::JsonDictionary arguments = {}) const;

private:
    std::string m_urlPrefix;
    OrvaneRequestManager* m_requestManager = nullptr;
};

} // namespace Orvane
