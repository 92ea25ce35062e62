#include "packages/script/Script.h"

#include <charconv>
#include <optional>
#include <sstream>

namespace Script
{

namespace
{

constexpr auto KeyNames = EnumNames(Engine::Key());

std::optional<float> ReadNumber(std::string_view text)
{
    float value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

std::optional<Engine::Vector2> ReadPoint(std::string_view text)
{
    const std::size_t comma = std::min(text.find(','), text.size());
    const auto x = ReadNumber(text.substr(0, comma));
    const auto y = ReadNumber(text.substr(std::min(comma + 1, text.size())));
    return x && y ? std::optional(Engine::Vector2{*x, *y}) : std::nullopt;
}

// The words of a line, one after the other.
class Words
{
public:
    Words(int line, std::string_view text) : m_line(line), m_text(text) { Skip(); }

    int LineNumber() const { return m_line; }
    bool IsAtEnd() const { return m_text.empty(); }

    std::string Next(const char* wanted)
    {
        if (IsAtEnd())
            Fail(std::string("there should be ") + wanted);
        const bool isQuoted = m_text.front() == '"';
        if (isQuoted)
            m_text.remove_prefix(1);
        const std::size_t end = m_text.find_first_of(isQuoted ? "\"" : " \t\r");
        if (isQuoted && end == m_text.npos)
            Fail("a quote doesn't end");
        const std::string word(m_text.substr(0, end));
        m_text.remove_prefix(std::min(m_text.size(), word.size() + isQuoted));
        Skip();
        return word;
    }

    // Goes past the word if it comes next.
    bool Take(std::string_view word)
    {
        Words ahead = *this;
        if (IsAtEnd() || m_text.front() == '"' || ahead.Next("") != word)
            return false;
        *this = ahead;
        return true;
    }

    Place NextPlace()
    {
        const std::string word = Next("an object or a point");
        const auto point = ReadPoint(word);
        return point ? Place{{}, *point} : Place{word, {}};
    }

    float NextSeconds()
    {
        const std::string word = Next("a number of seconds");
        const auto seconds = ReadNumber(word);
        if (!seconds || *seconds < 0)
            Fail("'" + word + "' is no number of seconds");
        return *seconds;
    }

    [[noreturn]] void Fail(const std::string& reason) const { throw ScriptError(m_line, reason); }

private:
    void Skip()
    {
        m_text.remove_prefix(std::min(m_text.find_first_not_of(" \t\r"), m_text.size()));
        if (m_text.starts_with('#'))
            m_text = {};
    }

    int m_line;
    std::string_view m_text;
};

Drag ReadDrag(Words& words, bool letsGo)
{
    Drag drag;
    drag.m_letsGo = letsGo;
    drag.m_from = words.NextPlace();
    drag.m_isRelative = words.Take("by");
    if (!drag.m_isRelative && !words.Take("to"))
        words.Fail("a drag leads 'to' a place or 'by' a distance");
    drag.m_to = words.NextPlace();
    if (drag.m_isRelative && !drag.m_to.m_object.empty())
        words.Fail("'" + drag.m_to.m_object + "' is no distance");
    if (words.Take("in"))
        drag.m_seconds = words.NextSeconds();
    return drag;
}

PressKey ReadKey(Words& words)
{
    const std::string name = words.Next("a key");
    const auto key = std::ranges::find(KeyNames, name, [](const auto& entry) { return entry.first; });
    if (key == KeyNames.end())
        words.Fail("there is no key '" + name + "'");
    return {key->second};
}

PlayAround ReadPlayAround(Words& words)
{
    PlayAround play{{}, Patience, {}};
    if (!words.Take("around"))
        words.Fail("one can only play 'around'");
    if (words.Take("to"))
        play.m_state = words.Next("a state");
    if (words.Take(play.m_state.empty() ? "for" : "in"))
        play.m_seconds = words.NextSeconds();
    if (words.Take("without"))
        do
            play.m_without.push_back(words.Next("an object"));
        while (!words.IsAtEnd());
    return play;
}

template<class T>
T ReadWaitFor(Words& words, const char* wanted)
{
    std::string name = words.Next(wanted);
    return {std::move(name), words.Take("in") ? words.NextSeconds() : Patience};
}

void ReadLine(Words words, std::vector<Line>& script)
{
    const auto add = [&](auto action) { script.push_back({words.LineNumber(), std::move(action)}); };
    const std::string verb = words.Next("something to do");
    if (verb == "press")
        add(Press{words.NextPlace()});
    else if (verb == "drag" || verb == "pull")
        add(ReadDrag(words, verb == "drag"));
    else if (verb == "release")
        add(Release());
    else if (verb == "type")
    {
        Type type{words.Next("a text")};
        if (words.Take("into"))
            add(Press{words.NextPlace()});
        add(std::move(type));
    }
    else if (verb == "key")
        add(ReadKey(words));
    else if (verb == "play")
        add(ReadPlayAround(words));
    else if (verb == "leave")
    {
        if (!words.Take("for"))
            words.Fail("one can only leave 'for' a while");
        add(Leave{words.NextSeconds()});
    }
    else if (verb == "show")
        add(ShowScene{words.Next("a scene")});
    else if (verb == "picture")
        add(TakePicture{words.Next("a file")});
    else if (verb != "wait")
        words.Fail("nobody can '" + verb + "'");
    else if (!words.Take("for"))
        add(Wait{words.NextSeconds()});
    else if (words.Take("state"))
        add(ReadWaitFor<WaitForState>(words, "a state"));
    else if (words.Take("file"))
        add(ReadWaitFor<WaitForFile>(words, "a file"));
    else
        add(ReadWaitFor<WaitForObject>(words, "an object"));
    if (!words.IsAtEnd())
        words.Fail("there is too much at the end");
}

} // namespace

ScriptError::ScriptError(int line, const std::string& reason)
    : std::runtime_error("Line " + std::to_string(line) + ": " + reason)
{
}

std::vector<Line> Read(std::string_view text)
{
    std::vector<Line> script;
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number)
        if (const Words words(number, line); !words.IsAtEnd())
            ReadLine(words, script);
    return script;
}

} // namespace Script
