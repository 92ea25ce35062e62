#pragma once

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/projectsetup/ProjectConfig.h"
#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"

#include <stdexcept>
#include <thread>

// A game that plays against a back-end, with all services that there are.
class Phone
{
public:
    explicit Phone(const Orvane::Deployment& deployment);

    template<class F>
    decltype(auto) Do(F&& code)
    {
        return m_application.Do(std::forward<F>(code));
    }

    template<class T>
    T& Service()
    {
        return *m_manager->GetService<T>();
    }

    // Frames go by until the task that the call begins has ended.
    template<class Begin>
    auto Await(Begin&& begin)
    {
        const auto task = Do(std::forward<Begin>(begin));
        StepUntil([&task] { return task.IsComplete(); });
        return Do([&task] { return task.Result(); });
    }

    template<class Condition>
    void StepUntil(Condition&& condition)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition())
        {
            if (std::chrono::steady_clock::now() > end)
                throw std::runtime_error("The phone waits in vain");
            m_application.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    // A user of its own, unless there is a token already.
    void SignIn()
    {
        auto& users = Service<Orvane::UserService>();
        if (m_token.empty())
            m_token = Await([&] { return users.CreateAnonymousUser(); }).m_user->PrimaryAuthService()->m_token;
        if (!Await([&] { return users.Login("guid", m_token); }).m_success)
            throw std::runtime_error("The phone can't sign in");
    }
    const Orvane::User& User() { return *Service<Orvane::UserService>().CurrentUser(); }

    std::string m_token;

private:
    Engine::Application m_application;
    Orvane::OrvaneManager* m_manager = nullptr;
};

inline Phone::Phone(const Orvane::Deployment& deployment)
{
    Do(
        [&]
        {
            Engine::Console::Current().SetSink([](auto&&...) {});
            auto& config = Engine::Asset::Create<Orvane::ConnectionConfig>();
            config.m_deployment = deployment;
            Core::ConfigManager::Instance().SetConfig(config);
            Core::ProjectConfig::Instance().m_buildVersion = "1.0.0";

            m_manager = &Engine::GameObject::Create("Orvane").AddComponent<Orvane::OrvaneManager>();
            auto& services = Engine::Asset::Create<Orvane::ServiceVersionConfig>();
            services.m_selectedServices = Orvane::ServiceVersionConfig::DefaultServices();
            for (const char* name : {"PublicUserStorage", "LimitedTimeEvent", "Subscription", "MatchMaking"})
                services.m_selectedServices.push_back({name, "1.0"});
            services.m_selectedServices.push_back({"Achievement", "2.0"});
            services.m_selectedServices.push_back({"Messaging", "1.0"});
            m_manager->m_servicesUsed = &services;
        });
    Await([this] { return m_manager->Initialise(); });
    StepUntil([this] { return m_manager->IsReady(); });
}
