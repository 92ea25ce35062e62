#pragma once

#include "packages/orvane/deployment/Deployment.h"

#include <functional>
#include <string>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>

// A connection to the back-end, which is asked one thing after another. It opens when there is something to ask.
class Line
{
public:
    enum class Ending
    {
        Answered,
        BrokenOff, // Also when the server had no place for it.
        NoServer
    };
    using Handler = std::function<void(Ending ending, const std::string& reply)>;

    struct Question
    {
        std::string m_path;
        std::string m_arguments = "{}"; // An object of JSON.
        std::string m_session = {};
        std::string m_forwardedFor = {}; // Whom the proxy names.
    };

    // The deployment may move on to another server.
    Line(
        boost::asio::io_context& context, const Orvane::Deployment& deployment,
        const boost::asio::ip::address_v4& source = {});

    void Ask(const Question& question, Handler handler);

    bool IsOpen() const { return m_socket.is_open(); }
    void Close() { m_socket.close(); }
    // Nothing more is asked. The server may need the place for others.
    void CloseWithServer();

private:
    void Connect();
    void Send();
    void Read();
    void End(Ending ending);

    const Orvane::Deployment& m_deployment;
    const boost::asio::ip::address_v4 m_source;
    boost::asio::ip::tcp::socket m_socket;
    boost::beast::http::request<boost::beast::http::string_body> m_request;
    boost::beast::http::response<boost::beast::http::string_body> m_response;
    boost::beast::flat_buffer m_buffer;
    Handler m_handler;
};
