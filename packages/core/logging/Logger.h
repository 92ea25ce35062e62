#pragma once

#include "engine/text/Format.h"
#include "packages/core/logging/LogLevel.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>

namespace Engine
{
class Object;
} // namespace Engine

namespace Core
{

class ILogConfig
{
public:
    virtual ~ILogConfig() = default;

    virtual const std::string& CategoryName() const = 0;
    virtual LogLevel EnabledLogLevels() const = 0;

    // A default that the code declared: it never replaces settings that a category already has.
    virtual bool PlaceHolder() const = 0;
    virtual std::unique_ptr<ILogConfig> Clone() const = 0;
};

class ILogger
{
public:
    virtual ~ILogger() = default;

    // May be called again later, with a new configuration.
    virtual void Initialize(const ILogConfig& properties) = 0;
    virtual bool CanLog(LogLevel level) const = 0;

    // The message is written as it stands.
    virtual void Log(LogLevel level, const Engine::Object* context, std::string_view message) = 0;
    virtual void
    Log(LogLevel level, const Engine::Object* context, std::string_view format,
        std::span<const Engine::FormatArgument> arguments) = 0;
};

// A logger with configurations of one type only; another type is a std::bad_cast.
template<class T>
class TLogger : public ILogger
{
public:
    void Initialize(const ILogConfig& properties) override { m_config = dynamic_cast<const T&>(properties); }
    bool CanLog(LogLevel level) const override { return SharesBit(level, m_config.EnabledLogLevels()); }

    const T& Config() const { return m_config; }

private:
    T m_config;
};

} // namespace Core
