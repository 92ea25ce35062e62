#pragma once

#include "packages/core/logging/Logger.h"

#include <concepts>

namespace Core
{

// Where every library writes its diagnostics, by a category's id. A category belongs to all applications under one
// id; its loggers and their settings belong to each application alone. Unknown ids write nothing.
class Log
{
public:
    Log() = delete;

    template<class... Arguments>
    static void Verbose(int category, std::string_view message, const Arguments&... arguments)
    {
        Write(LogLevel::Verbose, category, message, arguments...);
    }
    template<class... Arguments>
    static void Info(int category, std::string_view message, const Arguments&... arguments)
    {
        Write(LogLevel::Info, category, message, arguments...);
    }
    template<class... Arguments>
    static void Warning(int category, std::string_view message, const Arguments&... arguments)
    {
        Write(LogLevel::Warning, category, message, arguments...);
    }
    template<class... Arguments>
    static void Error(int category, std::string_view message, const Arguments&... arguments)
    {
        Write(LogLevel::Error, category, message, arguments...);
    }
    static void Exception(int category, std::string_view message) { Write(LogLevel::Exception, category, message); }

    // Asked before a costly message is put together.
    static bool CanLog(LogLevel level, int category);

    // A new id, or -1 when the name is taken.
    static int CreateCategoryId(std::string_view categoryName);
    // -1 for an unknown name.
    static int GetCategoryId(std::string_view categoryName);

    static bool LoggerOfTypeExistsAtCategory(int category, const std::type_info& loggerType);
    static void AddLogger(std::unique_ptr<ILogger> logger, const ILogConfig& config, int category);

    // Finds or creates the category that the configuration names and gives it a T. A T that is there already takes the
    // configuration, unless that is a place holder.
    template<std::derived_from<ILogger> T>
    static int CreateOrGetCategoryWithLogger(const ILogConfig& config)
    {
        const int created = CreateCategoryId(config.CategoryName());
        const int category = created >= 0 ? created : GetCategoryId(config.CategoryName());
        if (ILogger* logger = FindLogger(category, typeid(T)))
        {
            if (!config.PlaceHolder())
                logger->Initialize(config);
        }
        else
            AddLogger(std::make_unique<T>(), config, category);
        return category;
    }

private:
    template<class... Arguments>
    static void Write(LogLevel level, int category, std::string_view message, const Arguments&... arguments)
    {
        if (!CanLog(level, category))
            return;
        if constexpr (sizeof...(arguments) == 0)
            WriteMessage(level, category, message);
        else
        {
            const Engine::FormatArgument list[] = {Engine::FormatArgument(arguments)...};
            WriteFormat(level, category, message, list);
        }
    }

    static void WriteMessage(LogLevel level, int category, std::string_view message);
    static void WriteFormat(
        LogLevel level, int category, std::string_view format, std::span<const Engine::FormatArgument> arguments);
    static ILogger* FindLogger(int category, const std::type_info& type);
};

} // namespace Core
