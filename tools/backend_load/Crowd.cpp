#include "tools/backend_load/Crowd.h"

#include "engine/json/JSON.h"
#include "tools/backend_load/Line.h"
#include "tools/backend_load/Login.h"
#include "tools/servers/SignedRequest.h"

#include <future>

#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>

using boost::system::error_code;
using Engine::JsonDictionary;

class Crowd::User
{
public:
    User(Crowd& crowd, int turn) : m_crowd(crowd), m_turn(turn) {}

    void SignIn(const std::function<void()>& then)
    {
        Post(
            "/user/login/create", R"({"login":{"type":"guid"}})",
            [this, then](const JsonDictionary& reply)
            {
                Post(
                    "/user/login/login", LoginOf(reply),
                    [this, then](const JsonDictionary& login)
                    {
                        m_session = login.Find<JsonDictionary>("login")->Get<std::string>("session_id");
                        SubmitScore([then](const JsonDictionary&) { then(); });
                    });
            });
    }

    // Many come by the one address of their mobile operator.
    void LeaveHome()
    {
        if (m_turn % 8 == 0)
            m_address = "100.64.0.1";
    }

    void PlayFrom(Clock::time_point start)
    {
        WaitUntil(start, [this] { SendNext(); });
    }

    void ArriveFrom(Clock::time_point start)
    {
        WaitUntil(
            start,
            [this, start]
            {
                Disconnect();
                m_session.clear();
                m_address = DrawAddress();
                SignIn([this, start] { ArriveFrom(start + ArrivalInterval); });
            });
    }

    void Disconnect() { m_line.Close(); }

    void Leave()
    {
        if (const auto delay = Clock::now() - std::exchange(m_due, Clock::time_point::max()); delay > LongestDelay)
            m_crowd.m_delays.push_back(delay);
        Disconnect();
    }

    void Mark() { m_marked = m_acknowledged; }

    void CheckState(bool sinceMark)
    {
        m_isKept = false;
        Post(
            "/user/state/load", R"({"state":""})",
            [this, sinceMark](const JsonDictionary& reply)
            {
                const auto* state = reply.Find<JsonDictionary>("state");
                const auto* data = state ? state->Find<JsonDictionary>("data") : nullptr;
                const int writes = data ? data->Get<int>("writes") : 0;
                m_isKept = writes >= (sinceMark ? m_marked : m_acknowledged) && writes <= m_sent;
            });
    }
    bool IsKept() const { return m_isKept; }

private:
    using Handler = std::function<void(const JsonDictionary& reply)>;

    std::string DrawAddress() { return Engine::Format("10.{0}.{1}.{2}", Draw(256), Draw(256), Draw(256)); }
    unsigned Draw(unsigned count) { return unsigned(m_crowd.m_random() / 256 % count); }

    void WaitUntil(Clock::time_point time, std::function<void()> act)
    {
        m_due = time;
        m_timer.expires_at(time);
        m_timer.async_wait([act = std::move(act)](error_code) { act(); });
    }

    void SendNext()
    {
        const Handler next = [this, due = m_due](const JsonDictionary&) { PlayFrom(due + RequestInterval); };
        switch (m_turn++ % 20)
        {
        case 0:
        case 8:
        case 16:
            return Post("/inbox/v1.2/get", R"({"platform":"android"})", next);
        case 2:
        case 6:
        case 10:
        case 18:
            return SubmitScore(next);
        case 4:
            return Post("/leaderboard/v2/score/get", R"({"lb_name":"weekly_points","lb_type":"all"})", next);
        case 12:
            return Post(
                "/receipt/v2/product/close",
                Engine::Format(R"({{"receipt":{{"purchaseToken":"{0}"}}}})", Tools::SignedRequest::MakeNonce()), next);
        case 14:
            return Post("/match_making/v1/find_matches", R"({"lb_name":"weekly_points"})", next);
        default:
            return Post(
                "/user/state/update",
                Engine::Format(R"({{"state":{{"version":"{0}","data":{{"writes":{1}}}}}}})", m_version, ++m_sent),
                [this, next](const JsonDictionary& reply)
                {
                    m_version = reply.Find<JsonDictionary>("state")->Get<std::string>("version");
                    m_acknowledged = m_sent;
                    next(reply);
                });
        }
    }

    // Comes by all places of the board within a minute.
    void SubmitScore(const Handler& next)
    {
        m_score += std::int64_t(m_crowd.m_random() % (HighestScore / 15));
        Post(
            "/leaderboard/v2/score/submit", Engine::Format(R"({{"lb_name":"weekly_points","score":{0}}})", m_score),
            next);
    }

    void Post(std::string path, std::string arguments, Handler handler)
    {
        m_question = {std::move(path), std::move(arguments), m_session, m_address};
        m_handler = std::move(handler);
        Ask();
    }

    // Again when the server had no place for the connection.
    void Ask()
    {
        if (m_crowd.m_isOver)
            return;
        m_line.Ask(
            m_question,
            [this](Line::Ending ending, const std::string& reply)
            {
                if (ending == Line::Ending::NoServer)
                    return Leave();
                if (ending == Line::Ending::BrokenOff)
                    return Ask();
                const Clock::time_point now = Clock::now();
                m_crowd.m_delays.push_back(now - std::exchange(m_due, now));
                const Engine::JsonValue read = Engine::JSON::Deserialise(reply);
                const auto* object = read.As<JsonDictionary>();
                if (!object || object->ContainsKey("error"))
                    throw std::runtime_error("The server refuses: " + reply);
                std::exchange(m_handler, {})(*object);
            });
    }

    Crowd& m_crowd;
    Line m_line{m_crowd.m_context, m_crowd.m_deployment};
    boost::asio::steady_timer m_timer{m_crowd.m_context};
    Line::Question m_question;
    Handler m_handler;

    std::string m_address = DrawAddress();
    std::string m_session;
    Clock::time_point m_due;
    int m_turn; // Begins differently for each, so that requests of all kinds come evenly.
    std::int64_t m_score = 0;
    std::string m_version;
    int m_sent = 0;
    int m_acknowledged = 0;
    int m_marked = 0;
    bool m_isKept = false;
};

Crowd::Crowd(const Orvane::Deployment& deployment, int users) : m_deployment(deployment)
{
    for (int i = 0; i < users; ++i)
        m_users.push_back(std::make_unique<User>(*this, i));
}
Crowd::~Crowd() = default;

void Crowd::RunAll(const std::function<void(User& user)>& begin)
{
    m_context.restart();
    m_context.poll(); // An end that came after all users had left by themselves.
    m_isOver = false;
    for (const auto& user : m_users)
        begin(*user);
    m_context.restart();
    m_context.run();
}

// Each has a moment of its own, so that the server's work comes evenly.
void Crowd::RunEvenly(std::chrono::nanoseconds interval, void (User::*begin)(Clock::time_point start))
{
    m_delays.clear();
    Clock::time_point start = Clock::now();
    RunAll([&](User& user) { (user.*begin)(start += interval / std::ssize(m_users)); });
}

void Crowd::SignIn()
{
    RunAll([](User& user) { user.SignIn([&user] { user.LeaveHome(); }); });
}

void Crowd::Play()
{
    RunEvenly(RequestInterval, &User::PlayFrom);
}

void Crowd::Arrive()
{
    RunEvenly(ArrivalInterval, &User::ArriveFrom);
}

void Crowd::End()
{
    boost::asio::post(
        m_context,
        [this]
        {
            m_isOver = true;
            for (const auto& user : m_users)
                user->Leave();
        });
}

void Crowd::Mark()
{
    std::promise<void> isDone;
    boost::asio::post(
        m_context,
        [&]
        {
            for (const auto& user : m_users)
                user->Mark();
            isDone.set_value();
        });
    isDone.get_future().wait();
}

int Crowd::CountLosses(const Orvane::Deployment& deployment, bool sinceMark)
{
    m_deployment = deployment;
    RunAll(
        [sinceMark](User& user)
        {
            user.Disconnect();
            user.CheckState(sinceMark);
        });
    return int(std::ranges::count_if(m_users, [](const auto& user) { return !user->IsKept(); }));
}
