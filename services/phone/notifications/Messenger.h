#pragma once

#include "packages/notifications/CloudMessaging.h"
#include "services/phone/Answers.h"
#include "services/phone/KeptRecord.h"

#include <vector>

namespace Phones
{

// By which servers send messages to the phone. What isn't received by a running application is lost.
class Messenger : public Notifications::CloudMessaging
{
public:
    Messenger(const Answers& answers, std::filesystem::path file) : m_answers(answers), m_registration(std::move(file))
    {
    }

    Engine::Task<bool> CheckAndFixDependencies() override;
    Engine::Task<std::string> GetToken() override;
    Engine::Task<> SubscribeToTopic(std::string topic) override { return Change(std::move(topic), true); }
    Engine::Task<> UnsubscribeFromTopic(std::string topic) override { return Change(std::move(topic), false); }

    // As a real service does now and then. The topics belonged to the old token.
    void RenewToken();
    std::vector<std::string> Topics() const { return m_registration.Read().m_topics; }

private:
    struct Registration
    {
        std::string m_token;
        std::vector<std::string> m_topics;
        void Visit(Engine::Archive& archive);
    };

    Engine::Task<> Change(std::string topic, bool subscribes);

    const Answers& m_answers;
    KeptRecord<Registration> m_registration;
};

} // namespace Phones
