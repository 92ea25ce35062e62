#pragma once

#include "engine/json/JsonValue.h"

#include <span>
#include <stdexcept>

namespace Engine
{

// A text that JSON::Parse refuses, with its line.
class JsonError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

struct JsonStyle
{
    // One member a line, with tabs.
    bool m_applyFormatting = false;

    // Leaves characters outside printable ASCII as they are, instead of writing them as \u escapes.
    bool m_disableCharacterReEncoding = false;
};

// Reads and writes JSON. Both work from any thread.
class JSON
{
public:
    JSON() = delete;

    // Lists and objects within others go no deeper, when read.
    static constexpr int DeepestNesting = 512;

    // The first value in a text. Numbers with a point or an exponent become doubles, all others 64-bit integers.
    //
    // The reader is lenient: it needs no commas, forgives a missing last quote, and never looks behind the value. What
    // makes no sense nevertheless reads as null, also a broken list or object within a sound one. Only a \u escape
    // without its four digits is an FormatError.
    static JsonValue Deserialise(std::string_view utf8);
    static JsonValue Deserialise(std::span<const std::uint8_t> utf8);

    // The same for the files of people and tools: the text has to be sound to its end, and may have comments that begin
    // with // and end with the line. Anything else is a JsonError.
    static JsonValue Parse(std::string_view utf8);

    // NaN and infinity have no form in JSON and become null. Half of a surrogate pair is dropped at the end of a text,
    // and a std::invalid_argument elsewhere.
    static std::string Serialise(const JsonValue& value, const JsonStyle& style = {});

    // Writes to the front of the caller's buffer and gives the length. Without room for the whole text the buffer is
    // left alone, and the call ends with a std::out_of_range.
    static std::size_t Serialise(const JsonValue& value, std::span<std::uint8_t> buffer, const JsonStyle& style = {});
};

} // namespace Engine
