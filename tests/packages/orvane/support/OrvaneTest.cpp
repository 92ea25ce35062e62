/*
 * Holds the ground the service tests stand on: a transport that answers from memory and a game
 * whose frames and clock move when a test says so. A request is recorded as soon as it is sent,
 * waits a few frames, then takes the next answer queued for its path. The fixture sets connection
 * and build version before Start initialises the manager, and Await or Step must run frames for an
 * answer to arrive.
 */
#include "tests/packages/orvane/support/OrvaneTest.h"

#include "engine/async/FrameLoop.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/projectsetup/ProjectConfig.h"

#include <fstream>

namespace OrvaneTesting
{

using namespace Orvane;

// ---- The transport -------------------------------------------------------------------------------------------------

Engine::Task<Engine::HttpReply> CannedTransport::Send(Engine::HttpRequest request)
{
    const std::string path = request.m_url.substr(std::min(request.m_url.size(), request.m_url.find('/', 8)));
    const Engine::JsonValue body = Engine::JSON::Deserialise(request.m_body);
    Engine::JsonDictionary message;
    // The arguments are under "msg" if there is an envelope, otherwise the body itself is the
    // message.
    if (const auto* envelope = body.As<Engine::JsonDictionary>())
        message = envelope->Get<Engine::JsonDictionary>("msg", *envelope);
    // These would clutter the text of each call, and tests compare that text exactly.
    for (const char* added : {"session_id", "app_version", "nonce"})
        message.Remove(added);
    m_calls.push_back(path + " " + Engine::JSON::Serialise(message));
    // Copied first, because the request is moved away on the next line.
    const std::filesystem::path target = request.m_target;
    m_requests.push_back(std::move(request));

    for (int frames = m_delay; frames > 0; --frames)
        co_await Engine::NextFrame();
    // Looked up after the delay, so an answer set while the request was waiting can still be used.
    Answers& answers = m_answers[path];
    if (!answers.m_waiting.empty())
    {
        answers.m_last = answers.m_waiting.front();
        answers.m_waiting.pop_front();
    }
    Engine::HttpReply reply = answers.m_last;
    // A download gets its body in the target file and an empty one in the reply. The reply is a
    // copy, so the stored answer can serve again.
    if (!target.empty())
        std::ofstream(target, std::ios::binary) << std::exchange(reply.m_body, {});
    co_return reply;
}

void CannedTransport::Answer(const std::string& path, Engine::HttpReply reply)
{
    m_answers[path].m_waiting.push_back(std::move(reply));
}

// ---- The game ------------------------------------------------------------------------------------------------------

OrvaneTest::OrvaneTest()
    : m_config(Engine::Asset::Create<ConnectionConfig>()),
      m_manager(Engine::GameObject::Create("Orvane").AddComponent<OrvaneManager>())
{
    m_config.m_deployment = Deployment::Create(SERVER);
    Core::ConfigManager::Instance().SetConfig(m_config);
    Core::ProjectConfig::Instance().m_buildVersion = "1.2";
}

CannedTransport& OrvaneTest::SetTransport()
{
    const auto transport = std::make_shared<CannedTransport>();
    Engine::IHttpTransport::SetCurrent(transport);
    // The local pointer ends here, so the reference relies on the transport staying the current
    // one.
    return *transport;
}

void OrvaneTest::Start(std::vector<ServiceVersion> services)
{
    // Each start gets a new version list, so a test can start again with other services.
    auto& config = Engine::Asset::Create<ServiceVersionConfig>();
    config.m_selectedServices = std::move(services);
    config.m_selectedServices.insert(config.m_selectedServices.begin(), {"User", "1.0"});
    m_manager.m_servicesUsed = &config;
    EXPECT_TRUE(Await(m_manager.Initialise()));
    Step(); // Past the handshake.
}

void OrvaneTest::SignIn(std::int64_t id)
{
    User user;
    user.m_orvaneId = id;
    user.m_alias = "Ana";
    user.m_sessionId = "s1";
    Service<UserService>().ReplaceCurrentUser(std::make_shared<User>(std::move(user)));
}

void OrvaneTest::Step(int frames)
{
    for (int i = 0; i < frames; ++i)
        m_application.Step();
}

void OrvaneTest::Wait(std::chrono::milliseconds time)
{
    m_time->Advance(time);
    Step();
}

} // namespace OrvaneTesting
