#pragma once

#include "engine/maths/Vector.h"
#include "engine/objects/Type.h"
#include "packages/core/logging/Logger.h"

namespace Core
{

enum class ColourEnum : int
{
    Black,
    Blue,
    Cyan,
    Green,
    Grey,
    Magenta,
    Red,
    White,
    Yellow
};

class EngineLogConfig : public ILogConfig
{
public:
    EngineLogConfig() = default;
    EngineLogConfig(
        std::string categoryName, bool includeTimestamp, LogLevel enabledLogLevels, bool placeHolder,
        bool userSpecifiedLogLevel, Engine::Colour colour = {});
    EngineLogConfig(
        std::string categoryName, bool includeTimestamp, LogLevel enabledLogLevels, bool placeHolder,
        bool userSpecifiedLogLevel, ColourEnum colour);

    const std::string& CategoryName() const override { return m_categoryName; }
    LogLevel EnabledLogLevels() const override { return m_enabledLogLevels; }
    bool PlaceHolder() const override { return m_placeHolder; }
    std::unique_ptr<ILogConfig> Clone() const override { return std::make_unique<EngineLogConfig>(*this); }

    bool IncludeTimestamp() const { return m_includeTimestamp; }
    Engine::Colour RenderColor() const { return m_colour; }
    bool UserSpecifiedLogLevel() const { return m_userSpecifiedLogLevel; }

    void Visit(Engine::Archive& archive);

private:
    std::string m_categoryName;
    bool m_includeTimestamp = true;
    LogLevel m_enabledLogLevels = LogLevel::NoVerbose;
    Engine::Colour m_colour;
    bool m_placeHolder = false;
    bool m_userSpecifiedLogLevel = false;
};

// Writes one line a message to the engine's console: [Category]<12:34:56.789> message.
class EngineLogger : public TLogger<EngineLogConfig>
{
public:
    void Initialize(const ILogConfig& properties) override;
    void Log(LogLevel level, const Engine::Object* context, std::string_view message) override;
    void
    Log(LogLevel level, const Engine::Object* context, std::string_view format,
        std::span<const Engine::FormatArgument> arguments) override;

private:
    void BeginLine();
    void EndLine(LogLevel level, const Engine::Object* context);

    std::string m_colourTag;
    bool m_colourise = false;
    std::string m_line; // Reused for every line.
};

// Declares a category for the code that writes to it, with a console logger in every application. Each library has a
// namespace LogID that holds its ids:
//
//     inline const int CORE = EngineLog::CreateCategory("Core", Engine::Colour{0, 0.5F, 1, 1});
//
// Declaring a name twice gives the first one's id and leaves its settings.
class EngineLog
{
public:
    EngineLog() = delete;

    static int CreateCategory(std::string name);
    static int CreateCategory(std::string name, LogLevel levels);
    static int CreateCategory(std::string name, ColourEnum colour, LogLevel levels);
    static int CreateCategory(std::string name, Engine::Colour colour);
    static int CreateCategory(std::string name, Engine::Colour colour, LogLevel levels);
};

} // namespace Core
