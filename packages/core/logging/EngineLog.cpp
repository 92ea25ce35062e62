/*
 * Turns log calls into console lines and declares categories with their settings. The
 * CreateCategory overloads all end in Declare, which hands a configuration to the shared
 * CategoryTable and returns the id. An EngineLogger is initialized with such a configuration, then
 * builds each line in m_line: BeginLine writes the prefix, Log the message, and EndLine closes the
 * line and sends it to the console.
 */
#include "packages/core/logging/EngineLog.h"

#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"
#include "engine/text/Trim.h"
#include "engine/time/Clock.h"
#include "packages/core/logging/CategoryTable.h"

#include <optional>
#include <ranges>

namespace Core
{

namespace
{

// Indexed by the number of a ColourEnum value, so the order must follow that enum.
constexpr Engine::Colour ColourTable[] = {{0, 0, 0, 1}, {0, 0, 1, 1},          {0, 1, 1, 1},
                                          {0, 1, 0, 1}, {0.5F, 0.5F, 0.5F, 1}, {1, 0, 1, 1},
                                          {1, 0, 0, 1}, {1, 1, 1, 1},          {1, 235 / 255.0F, 4 / 255.0F, 1}};

// For channels from 0 to 1. The fraction is cut off, not rounded: 0.5 * 255 = 127.5 gives 127, or
// 7F in the tag.
unsigned char ToByte(float channel)
{
    return static_cast<unsigned char>(int(channel * 255));
}

// Knows single levels only. None or a combination of levels gives nothing, and EndLine then writes
// no line.
std::optional<Engine::MessageType> ToMessageType(LogLevel level)
{
    switch (level)
    {
    case LogLevel::Verbose:
    case LogLevel::Info:
        return Engine::MessageType::Log;
    case LogLevel::Warning:
        return Engine::MessageType::Warning;
    case LogLevel::Error:
        return Engine::MessageType::Error;
    case LogLevel::Exception:
        return Engine::MessageType::Exception;
    default:
        return std::nullopt;
    }
}

// Declared categories have timestamps on. The last argument records whether the caller chose the
// levels or got NoVerbose by default.
int Declare(std::string name, Engine::Colour colour, LogLevel levels, bool userSpecifiedLogLevel)
{
    return CategoryTable::Shared().Declare(
        EngineLogConfig(std::move(name), true, levels, true, userSpecifiedLogLevel, colour));
}

// By their names, with commas between them: "Warning, Error, Exception".
void LevelsField(Engine::Archive& archive, std::string_view name, LogLevel& levels)
{
    if (!archive.BeginField(name))
        return;
    // One path serves both directions: when writing, the text comes from the levels and is parsed
    // back to the same; when reading, the archive replaces it first.
    std::string text = Engine::EnumToText(levels);
    archive.Value(text);
    LogLevel read = LogLevel::None;
    // "Warning, Error" splits into "Warning" and " Error", hence the trimming. An empty text has
    // no parts and gives None.
    for (const auto part : std::views::split(text, ','))
    {
        const auto level = Engine::EnumFromText<LogLevel>(Engine::Trim({part.begin(), part.end()}));
        if (!level)
            archive.Fail("unknown name '" + text + "'");
        read = read | *level;
    }
    levels = read;
    archive.EndField();
}

} // namespace

EngineLogConfig::EngineLogConfig(
    std::string categoryName, bool includeTimestamp, LogLevel enabledLogLevels, bool placeHolder,
    bool userSpecifiedLogLevel, Engine::Colour colour)
    : m_categoryName(std::move(categoryName)),
      m_includeTimestamp(includeTimestamp),
      m_enabledLogLevels(enabledLogLevels),
      m_colour(colour),
      m_placeHolder(placeHolder),
      m_userSpecifiedLogLevel(userSpecifiedLogLevel)
{
}

EngineLogConfig::EngineLogConfig(
    std::string categoryName, bool includeTimestamp, LogLevel enabledLogLevels, bool placeHolder,
    bool userSpecifiedLogLevel, ColourEnum colour)
    : EngineLogConfig(
          std::move(categoryName), includeTimestamp, enabledLogLevels, placeHolder, userSpecifiedLogLevel,
          ColourTable[int(colour)])
{
}

// The same names serve for reading and writing, so changing one cuts the link to existing data.
void EngineLogConfig::Visit(Engine::Archive& archive)
{
    archive.Field("CategoryName", m_categoryName);
    archive.Field("IncludeTimestamp", m_includeTimestamp);
    LevelsField(archive, "EnabledLogLevels", m_enabledLogLevels);
    archive.Field("RenderColor", m_colour);
    archive.Field("PlaceHolder", m_placeHolder);
    archive.Field("UserSpecifiedLogLevel", m_userSpecifiedLogLevel);
}

void EngineLogger::Initialize(const ILogConfig& properties)
{
    // First, because Config() is read right after it.
    TLogger::Initialize(properties);
    const Engine::Colour colour = Config().RenderColor();
    // Built once here instead of for each line: opaque red gives "<color=#FF0000FF>".
    m_colourTag = Engine::Format(
        "<color=#{0:X2}{1:X2}{2:X2}{3:X2}>", ToByte(colour.r), ToByte(colour.g), ToByte(colour.b), ToByte(colour.a));
    // The colour tags are added only in the editor; elsewhere lines stay plain.
    m_colourise = Engine::Device::Current().m_isEditor;
}

void EngineLogger::Log(LogLevel level, const Engine::Object* context, std::string_view message)
{
    BeginLine();
    // Appended as it is, so braces in a message aren't taken for placeholders.
    m_line += message;
    EndLine(level, context);
}

void EngineLogger::Log(
    LogLevel level, const Engine::Object* context, std::string_view format,
    std::span<const Engine::FormatArgument> arguments)
{
    BeginLine();
    Engine::AppendFormat(m_line, format, arguments);
    EndLine(level, context);
}

// Starts a line such as "[Ads]<14:05:09.123> ". Clearing m_line drops the previous line, so each
// BeginLine needs its EndLine before the next one.
void EngineLogger::BeginLine()
{
    m_line.clear();
    if (m_colourise)
        m_line += m_colourTag;
    Engine::AppendFormat(m_line, "[{0}]", Config().CategoryName());
    if (Config().IncludeTimestamp())
        Engine::AppendFormat(m_line, "<{0:HH:mm:ss.fff}>", Engine::Clock::Current().LocalNow());
    m_line += ' ';
}

void EngineLogger::EndLine(LogLevel level, const Engine::Object* context)
{
    // Closes the tag that BeginLine opened under the same condition.
    if (m_colourise)
        m_line += "</color>";
    if (const auto type = ToMessageType(level))
        Engine::Console::Current().Write(*type, m_line, context);
}

int EngineLog::CreateCategory(std::string name)
{
    return Declare(std::move(name), {}, LogLevel::NoVerbose, false);
}

int EngineLog::CreateCategory(std::string name, LogLevel levels)
{
    return Declare(std::move(name), {}, levels, true);
}

int EngineLog::CreateCategory(std::string name, ColourEnum colour, LogLevel levels)
{
    return Declare(std::move(name), ColourTable[int(colour)], levels, true);
}

int EngineLog::CreateCategory(std::string name, Engine::Colour colour)
{
    return Declare(std::move(name), colour, LogLevel::NoVerbose, false);
}

int EngineLog::CreateCategory(std::string name, Engine::Colour colour, LogLevel levels)
{
    return Declare(std::move(name), colour, levels, true);
}

} // namespace Core
