#pragma once

#include "engine/json/JSON.h"

namespace Engine
{

// Reads one text in one pass; see JSON::Deserialise. Malformed parts read as null, and reading goes on behind them.
class JsonReader
{
public:
    explicit JsonReader(std::string_view utf8) : m_next(utf8.data()), m_end(utf8.data() + utf8.size()) {}

    JsonValue Read() { return ReadValue(NextToken()); }

private:
    enum class Token
    {
        None, // The end of the text, or a word without meaning.
        CurlyOpen,
        CurlyClose,
        SquaredOpen,
        SquaredClose,
        Colon,
        Comma,
        String,
        Number,
        True,
        False,
        Null
    };

    // What reading gives at the end. Valid UTF-8 never holds it.
    static constexpr unsigned char End = 0xFF;

    unsigned char ReadByte() { return m_next == m_end ? End : static_cast<unsigned char>(*m_next++); }
    Token NextToken();
    Token ReadWord();

    JsonValue ReadValue(Token token);
    JsonValue ReadContainer(Token opening);
    JsonValue ReadObject();
    JsonValue ReadArray();

    std::string ReadString();
    char16_t ReadHexadecimal();
    bool AppendEscape(std::string& text);
    bool AppendCharacter(std::string& text, unsigned char lead);

    JsonValue ReadNumber();
    std::uint64_t ReadDigits(std::uint64_t number);
    bool IsAtWordEnd() const;
    JsonValue ReadFloat();
    bool IsExponent() const;
    bool HasPointAhead();

    // Ends the whole text here, which makes everything around malformed.
    JsonValue GiveUp();

    const char* m_next;
    const char* m_end;
    int m_depth = 0;

    // The word that was last searched for a point, and its last point.
    const char* m_wordEnd = nullptr;
    const char* m_lastPoint = nullptr;
};

} // namespace Engine
