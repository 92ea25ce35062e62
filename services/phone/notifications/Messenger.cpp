/*
 * Plays the messaging service for an application, with a token and topics that are kept in a file.
 * The calls return a task at once and complete it from the callback given to m_answers, which
 * holds a copy of the same completion.
 */
#include "services/phone/notifications/Messenger.h"

#include "engine/text/Format.h"

#include <random>

namespace Phones
{

using Engine::Completion;
using Engine::Task;

namespace
{

std::string MakeToken()
{
    // Four random numbers of eight hexadecimal digits each, so 32 digits follow the prefix.
    std::random_device random;
    return Engine::Format("push:{0:x8}{1:x8}{2:x8}{3:x8}", random(), random(), random(), random());
}

std::exception_ptr Unreachable()
{
    // Made rather than thrown, so that the error reaches whoever awaits the task and not the code
    // that runs the callback.
    return std::make_exception_ptr(std::runtime_error("The service for messages can't be reached"));
}

} // namespace

void Messenger::Registration::Visit(Engine::Archive& archive)
{
    archive.Field("token", m_token);
    archive.Field("topics", m_topics);
}

Task<bool> Messenger::CheckAndFixDependencies()
{
    const Completion<bool> check;
    m_answers.Give(Question::MessagesSupport, [check](bool works) { check.SetResult(works); });
    return check.GetTask();
}

Task<std::string> Messenger::GetToken()
{
    const Completion<std::string> fetch;
    m_answers.Give(
        Question::MessagesToken,
        [this, fetch](bool works)
        {
            if (!works)
            {
                fetch.SetError(Unreachable());
                return;
            }
            // The token is made when first asked for and stays the same until RenewToken replaces
            // it.
            fetch.SetResult(m_registration.Change(
                [](Registration& registration)
                {
                    if (registration.m_token.empty())
                        registration.m_token = MakeToken();
                    return registration.m_token;
                }));
        });
    return fetch.GetTask();
}

void Messenger::RenewToken()
{
    // The whole registration is replaced, which empties the topics too. The event is raised after
    // the change is done, and without asking m_answers.
    TokenReceived.Raise(m_registration.Change(
        [](Registration& registration)
        {
            registration = {MakeToken(), {}};
            return registration.m_token;
        }));
}

Task<> Messenger::Change(std::string topic, bool subscribes)
{
    const Completion<> change;
    m_answers.Give(
        Question::MessagesTopics,
        [this, change, topic = std::move(topic), subscribes](bool works)
        {
            if (!works)
            {
                change.SetError(Unreachable());
                return;
            }
            m_registration.Change(
                [&](Registration& registration)
                {
                    // Erasing first keeps a topic from being listed twice when it is subscribed to
                    // again; for an unknown topic it does nothing.
                    std::erase(registration.m_topics, topic);
                    if (subscribes)
                        registration.m_topics.push_back(topic);
                });
            change.SetResult();
        });
    return change.GetTask();
}

} // namespace Phones
