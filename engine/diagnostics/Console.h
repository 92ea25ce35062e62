#pragma once

#include "engine/events/Event.h"
#include "engine/text/EnumNames.h"

#include <exception>
#include <mutex>
#include <string>
#include <string_view>

namespace Engine
{

class Object;

enum class MessageType
{
    Log,
    Warning,
    Error,
    Exception
};
constexpr auto EnumNames(MessageType)
{
    return NamesBetween<MessageType::Log, MessageType::Exception>();
}

// Where the engine and the log write their lines. Errors that nobody caught end here too. Any thread may write; the
// sink is called for one line at a time.
class Console
{
public:
    using Sink = std::function<void(MessageType, std::string_view text, const Object* context)>;

    Console();
    static Console& Current();

    void Write(MessageType type, std::string_view text, const Object* context = nullptr);
    void Log(std::string_view text) { Write(MessageType::Log, text); }
    void Warning(std::string_view text) { Write(MessageType::Warning, text); }
    void Error(std::string_view text) { Write(MessageType::Error, text); }

    // Reports an error that ends here instead of reaching a caller.
    void Exception(const std::exception_ptr& error, const Object* context = nullptr);

    // Replaces the standard output and error streams as the place where lines go.
    void SetSink(Sink sink);

    // For parts of the game that show the lines themselves. They hear of them on the main thread, at the start of the
    // next frame.
    using Listener = std::function<void(MessageType, const std::string& text)>;
    HandlerId AddListener(Listener listener);
    void RemoveListener(HandlerId id);

    // The application's own, once a frame.
    void TellListeners();

private:
    struct Line
    {
        MessageType m_type;
        std::string m_text;
    };

    std::mutex m_mutex;
    Sink m_sink;
    Event<MessageType, const std::string&> m_listeners;
    std::vector<Line> m_untold; // What the listeners are still to hear.
};

// Collects the current application's console lines while it lives, in place of printing them.
class ConsoleCapture
{
public:
    struct Line
    {
        MessageType m_type;
        std::string m_text;

        bool operator==(const Line&) const = default;
    };

    ConsoleCapture();
    ~ConsoleCapture();
    ConsoleCapture(const ConsoleCapture&) = delete;
    ConsoleCapture& operator=(const ConsoleCapture&) = delete;

    const std::vector<Line>& Lines() const { return m_lines; }
    bool Contains(std::string_view text) const;
    std::size_t Count(MessageType type) const;
    void Clear() { m_lines.clear(); }

private:
    Console& m_console;
    std::vector<Line> m_lines;
};

// What an error says, also when it is no std::exception.
std::string Describe(const std::exception_ptr& error);

} // namespace Engine
