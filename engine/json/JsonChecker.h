#pragma once

#include <string>
#include <string_view>

namespace Engine
{

// Holds a text against JSON's grammar; see JSON::Parse. Comments become blanks, so that a JsonReader takes the text.
class JsonChecker
{
public:
    explicit JsonChecker(std::string& text) : m_text(text) {}

    void Check();

private:
    void CheckValue();
    void CheckMembers(std::string_view end);
    void CheckKey();
    void CheckString();
    void CheckCharacter();
    void CheckEscape();
    void CheckNumber();
    void CheckDigits();

    void SkipBlanks();
    bool IsNext(std::string_view characters) const;
    // Goes behind the text if it stands next.
    bool Take(std::string_view text);
    void Expect(std::string_view text);
    void ExpectOneOf(std::string_view characters, std::string_view name);
    [[noreturn]] void Fail(std::string_view reason) const;

    std::string& m_text;
    std::size_t m_next = 0;
    int m_depth = 0;
};

} // namespace Engine
