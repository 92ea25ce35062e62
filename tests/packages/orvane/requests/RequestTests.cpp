#include "packages/orvane/requests/MessageDispatcher.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using Engine::HttpReply;
using testing::ElementsAre;
using testing::Pair;

namespace
{

class RequestTest : public OrvaneTesting::OrvaneTest
{
protected:
    Response Post(Request request) { return Await(m_requests.PostAsync(std::move(request))); }

    std::string m_sessionId;
    std::string m_language;
    std::shared_ptr<RequestErrorHandler> m_errorHandler = std::make_shared<RequestErrorHandler>();
    OrvaneRequestManager m_requests{
        m_config.m_deployment, m_errorHandler, {[this] { return m_sessionId; }, [this] { return m_language; }}};
};

} // namespace

TEST_F(RequestTest, SignsTheBytesOfTheMessage)
{
    m_sessionId = "s1";
    m_language = "fr,en;q=0.7";
    Post({"/user/alias", Request::RequireAuth, {{"alias", "Zoë"}}});

    const Engine::HttpRequest& sent = m_server.m_requests.at(0);
    EXPECT_EQ(sent.m_url, "https://orvane.example/user/alias");
    const std::string nonce = sent.m_headers.at(4).second;
    EXPECT_EQ(nonce.size(), 64U);
    const std::string message = R"({"alias":"Zoë","session_id":"s1","app_version":"1.2","nonce":")" + nonce + "\"}";
    const Deployment& deployment = m_config.m_deployment;
    const std::string hash = Sign(SigningKey(deployment.m_appSecret, deployment.m_clientConstant), message);
    EXPECT_EQ(
        sent.m_body, R"({"msg":)" + message + R"(,"key":")" + deployment.m_appKey + R"(","hash":")" + hash + "\"}");
    EXPECT_THAT(
        sent.m_headers,
        ElementsAre(
            Pair("content-type", "application/json"), Pair("game-version", "1.2"), Pair("sequence-id", "1"),
            Pair("Accept-Language", m_language), Pair("nonce", nonce), Pair("rhash", hash)));
}

TEST_F(RequestTest, SendsWhatAnybodyMayReadUnsigned)
{
    Post({"/event/v1/current", Request::NoVerification, {{"start_time", 5}}});
    EXPECT_EQ(m_server.m_requests.at(0).m_body, R"({"start_time":5})");
}

TEST_F(RequestTest, SendsNothingWithoutTheUserItNeeds)
{
    EXPECT_THROW(Post({"/user/alias", Request::RequireAuth}), AuthorisationRequired);
    EXPECT_TRUE(m_server.m_requests.empty());
}

TEST_F(RequestTest, TellsHowACallWent)
{
    struct Case
    {
        HttpReply m_reply;
        const char* m_status;
        Error m_error;
        bool m_hasData;
    };
    const std::string json = "application/json";
    const std::string start = "[RequestStatus: HttpStatusCode=";
    const std::vector<Case> cases = {
        {{"", 200, json, "{\"a\":1}"}, "200, ErrorType=NoError, ResponseErrorCode=None, Description=", {}, true},
        {{"", 200, "text/html", "{\"a\":\"\\u1\"}"},
         "200, ErrorType=NoError, ResponseErrorCode=None, Description=",
         {},
         false},
        {{"", 200, json, R"({"error":{"code":1101,"message":"x"}})"},
         "200, ErrorType=ResponseError, ResponseErrorCode=ExpiredSession, Description=x",
         Error::ExpiredSession,
         false},
        {{"", 200, json, R"({"error":{"code":77,"message":"x"}})"},
         "200, ErrorType=ResponseError, ResponseErrorCode=77, Description=x",
         Error(77),
         false},
        {{"", 200, json, R"({"error":{"code":"1101","message":"x"}})"},
         "200, ErrorType=NoError, ResponseErrorCode=None, Description=",
         {},
         true},
        {{"", 404, json, "{}"},
         "404, ErrorType=ResponseError, ResponseErrorCode=HTTPUnhandled, Description=HTTP 404",
         Error::HTTPUnhandled,
         false},
        {{"Couldn't connect to server", 0, "", ""},
         "0, ErrorType=Timeout, ResponseErrorCode=None, Description=SERVER_TIME_OUT",
         Error::OrvaneTimeOut,
         false},
        {{"Transferred a partial file", 200, json, "{"},
         "200, ErrorType=NetworkError, ResponseErrorCode=None, Description=Transferred a partial file",
         Error::Unknown,
         false}};
    for (const Case& item : cases)
    {
        const std::string path = "/" + std::to_string(&item - cases.data());
        m_server.Answer(path, item.m_reply);
        const Response response = Post({path});
        EXPECT_EQ(ToText(response.Status()), start + item.m_status);
        EXPECT_EQ(GenericResult(response).ErrorCode(), item.m_error) << item.m_status;
        EXPECT_EQ(response.Data() != nullptr, item.m_hasData) << item.m_status;
    }
    EXPECT_EQ(ToText(Response().Status()), "[RequestStatus: none");
}

TEST_F(RequestTest, RefusesASecondRequestOfItsPath)
{
    const Engine::Task<Response> plain = m_requests.PostAsync({"/handshake"});
    EXPECT_FALSE(Post({"/handshake", Request::OneAtATime}).Status());
    EXPECT_TRUE(Await(plain).IsSuccessful());
    EXPECT_TRUE(Post({"/handshake", Request::OneAtATime}).IsSuccessful());
    EXPECT_EQ(m_server.m_requests.size(), 2U);
}

TEST_F(RequestTest, LetsTheErrorHandlerDecide)
{
    int attempts = 0;
    m_errorHandler->RegisterErrorConsumer(
        Error::OldAppVersion,
        [&](Error) -> Engine::Task<ErrorResponses>
        { co_return ++attempts < 12 ? ErrorResponses::Retry : ErrorResponses::Fatal; });
    m_server.Answer("/old", R"({"error":{"code":1150,"message":"too old"}})");
    EXPECT_FALSE(Post({"/old"}).Status());

    std::vector<int> timeouts;
    std::set<std::string> bodies;
    for (const Engine::HttpRequest& request : m_server.m_requests)
    {
        timeouts.push_back(request.m_timeoutSeconds);
        bodies.insert(request.m_body);
    }
    EXPECT_THAT(timeouts, ElementsAre(15, 23, 30, 38, 45, 53, 60, 68, 75, 83, 90, 90));
    EXPECT_EQ(bodies.size(), 12U) << "each attempt has a nonce of its own";
}

TEST_F(RequestTest, PassesOnWhatComesAlong)
{
    std::string heard;
    auto& dispatcher = MessageDispatcher::Instance();
    dispatcher.AddMessageHandler("list", [&](const Engine::JsonList& list) { heard += std::to_string(list.size()); });
    dispatcher.AddMessageHandler("list", [&](const Engine::JsonDictionary&) { heard += "second"; });
    dispatcher.AddMessageHandler("object", [&](const Engine::JsonDictionary&) { heard += "object"; });
    dispatcher.AddMessageObjectHandler("any", [&](const Engine::JsonValue&) { heard += "any"; });
    m_server.Answer("/a", R"({"any":null,"list":[1,2],"object":5})");
    m_server.Answer("/b", R"({"any":1,"object":{"list":[]}})");
    Post({"/a"});
    Post({"/b"});
    EXPECT_EQ(heard, "2anyobject");
}

TEST_F(RequestTest, LogsNoCredentials)
{
    m_server.Answer("/login", R"({"login":{"Session_ID":"secret","services":[{"type":"guid","Token":"secret"}]}})");
    Post({"/login"});
    EXPECT_TRUE(m_console.Contains(R"({"login":{"Session_ID":"***","services":[{"type":"guid","Token":"***"}]}})"));
    EXPECT_FALSE(m_console.Contains("secret"));
}
