#include "engine/diagnostics/Console.h"

#include "engine/context/Context.h"

#include <atomic>
#include <cstdio>
#include <thread>

namespace Engine
{

namespace
{
const ApplicationState<Console> s_console;

const ApplicationState<std::atomic<std::thread::id>> s_threadInSink;

class InSink
{
public:
    InSink() { m_thread = std::this_thread::get_id(); }
    ~InSink() { m_thread = std::thread::id(); }
    InSink(const InSink&) = delete;
    InSink& operator=(const InSink&) = delete;

private:
    std::atomic<std::thread::id>& m_thread = *s_threadInSink;
};

void Print(MessageType type, std::string_view text, const Object*)
{
    std::FILE* stream = type == MessageType::Log ? stdout : stderr;
    std::fwrite(text.data(), 1, text.size(), stream);
    std::fputc('\n', stream);
    std::fflush(stream);
}
} // namespace

Console::Console() : m_sink(Print) {}

Console& Console::Current()
{
    return *s_console;
}

void Console::Write(MessageType type, std::string_view text, const Object* context)
{
    // What a sink writes can't go through the sink again.
    if (*s_threadInSink == std::this_thread::get_id())
        return Print(type, text, context);
    std::scoped_lock lock(m_mutex);
    {
        const InSink inSink;
        m_sink(type, text, context);
    }
    if (!m_listeners.Empty())
        m_untold.push_back({type, std::string(text)});
}

HandlerId Console::AddListener(Listener listener)
{
    std::scoped_lock lock(m_mutex);
    return m_listeners.Add(std::move(listener));
}

void Console::RemoveListener(HandlerId id)
{
    std::scoped_lock lock(m_mutex);
    m_listeners.Remove(id);
}

void Console::TellListeners()
{
    std::vector<Line> lines;
    {
        std::scoped_lock lock(m_mutex);
        lines.swap(m_untold);
    }
    // Without the lock: a listener may write, too. They come and go on this thread only.
    for (const Line& line : lines)
        m_listeners.Raise(line.m_type, line.m_text);
}

void Console::Exception(const std::exception_ptr& error, const Object* context)
{
    Write(MessageType::Exception, Describe(error), context);
}

void Console::SetSink(Sink sink)
{
    std::scoped_lock lock(m_mutex);
    m_sink = sink ? std::move(sink) : Print;
}

ConsoleCapture::ConsoleCapture() : m_console(Console::Current())
{
    m_console.SetSink(
        [this](MessageType type, std::string_view text, const Object*) {
            m_lines.push_back({type, std::string(text)});
        });
}

ConsoleCapture::~ConsoleCapture()
{
    m_console.SetSink(nullptr);
}

bool ConsoleCapture::Contains(std::string_view text) const
{
    return std::ranges::any_of(m_lines, [&](const Line& line) { return line.m_text.find(text) != std::string::npos; });
}

std::size_t ConsoleCapture::Count(MessageType type) const
{
    return std::size_t(std::ranges::count(m_lines, type, &Line::m_type));
}

std::string Describe(const std::exception_ptr& error)
{
    try
    {
        std::rethrow_exception(error);
    }
    catch (const std::exception& exception)
    {
        return exception.what();
    }
    catch (...)
    {
        return "Unknown error";
    }
}

} // namespace Engine
