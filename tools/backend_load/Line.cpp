#include "tools/backend_load/Line.h"

#include "tools/servers/SignedRequest.h"

namespace http = boost::beast::http;
using boost::asio::ip::address_v4;
using boost::asio::ip::tcp;
using boost::system::error_code;

Line::Line(boost::asio::io_context& context, const Orvane::Deployment& deployment, const address_v4& source)
    : m_deployment(deployment),
      m_source(source),
      m_socket(context)
{
}

void Line::Ask(const Question& question, Handler handler)
{
    Tools::SignedRequest request(m_deployment, question.m_arguments, question.m_session);
    m_request = {http::verb::post, question.m_path, 11};
    if (!question.m_forwardedFor.empty())
        m_request.set("X-Forwarded-For", question.m_forwardedFor);
    m_request.set("nonce", request.m_nonce);
    m_request.set("rhash", request.m_hash);
    m_request.body() = std::move(request.m_body);
    m_request.prepare_payload();
    m_handler = std::move(handler);
    IsOpen() ? Send() : Connect();
}

void Line::Connect()
{
    const std::string& url = m_deployment.m_serverURL;
    const auto port = std::uint16_t(std::stoi(url.substr(url.rfind(':') + 1)));
    m_buffer.clear();
    m_socket = tcp::socket(m_socket.get_executor(), tcp::v4());
    if (!m_source.is_unspecified())
        m_socket.bind({m_source, 0});
    m_socket.async_connect(
        {address_v4::loopback(), port},
        [this](error_code error)
        {
            if (error)
                return End(Ending::NoServer);
            m_socket.set_option(tcp::no_delay(true), error);
            Send();
        });
}

void Line::Send()
{
    http::async_write(
        m_socket, m_request, [this](error_code error, std::size_t) { error ? End(Ending::BrokenOff) : Read(); });
}

void Line::Read()
{
    m_response = {};
    http::async_read(
        m_socket, m_buffer, m_response,
        [this](error_code error, std::size_t) { End(error ? Ending::BrokenOff : Ending::Answered); });
}

void Line::End(Ending ending)
{
    if (ending != Ending::Answered)
        Close();
    std::exchange(m_handler, {})(ending, m_response.body());
}

void Line::CloseWithServer()
{
    m_socket.async_wait(tcp::socket::wait_read, [this](error_code) { Close(); });
}
