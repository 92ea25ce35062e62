#pragma once

#include <string>
#include <thread>
#include <vector>

#include <boost/asio.hpp>

namespace Tests
{

// A server on this machine that takes a connection for each answer, one after the other: it reads a request up to the
// end that is expected, says the answer and hangs up. Where there is nothing to say, it waits until the client gives
// up.
class AnswerServer
{
public:
    explicit AnswerServer(std::vector<std::string> answers, std::string requestEnd = "\r\n\r\n")
        : m_requests(answers.size()),
          m_thread(
              [this, answers = std::move(answers), requestEnd = std::move(requestEnd)]
              {
                  for (std::size_t i = 0; i < answers.size(); ++i)
                      Answer(answers[i], requestEnd, m_requests[i]);
              })
    {
    }
    ~AnswerServer() { Requests(); }

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(m_acceptor.local_endpoint().port()); }

    // Once all is answered.
    const std::vector<std::string>& Requests()
    {
        if (m_thread.joinable())
            m_thread.join();
        return m_requests;
    }

private:
    using Tcp = boost::asio::ip::tcp;

    void Answer(const std::string& answer, const std::string& requestEnd, std::string& request)
    {
        boost::system::error_code error;
        Tcp::socket socket(m_context);
        m_acceptor.accept(socket, error);
        boost::asio::read_until(socket, boost::asio::dynamic_buffer(request), requestEnd, error);
        boost::asio::write(socket, boost::asio::buffer(answer), error);
        if (answer.empty())
            socket.read_some(boost::asio::buffer(request), error);
    }

    boost::asio::io_context m_context;
    Tcp::acceptor m_acceptor{m_context, {boost::asio::ip::make_address("127.0.0.1"), 0}};
    std::vector<std::string> m_requests;
    std::thread m_thread;
};

} // namespace Tests
