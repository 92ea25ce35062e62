#include "packages/core/logging/Log.h"

#include "engine/context/Context.h"
#include "packages/core/logging/CategoryTable.h"

#include <vector>

namespace Core
{

namespace
{

// One application's loggers, by category id.
class Registry
{
public:
    using Loggers = std::vector<std::unique_ptr<ILogger>>;

    // Empty for an id that this application doesn't have.
    const Loggers& Find(int category)
    {
        static const Loggers s_none;
        ApplyDeclarations();
        return Has(category) ? m_categories[std::size_t(category)].m_loggers : s_none;
    }

    bool Has(int category)
    {
        ApplyDeclarations();
        return category > 0 && std::size_t(category) < m_categories.size() &&
               m_categories[std::size_t(category)].m_exists;
    }

    Loggers& Make(int category)
    {
        if (m_categories.size() <= std::size_t(category))
            m_categories.resize(std::size_t(category) + 1);
        m_categories[std::size_t(category)].m_exists = true;
        return m_categories[std::size_t(category)].m_loggers;
    }

private:
    struct Category
    {
        bool m_exists = false;
        Loggers m_loggers;
    };

    // The code may declare categories at any time; each application takes them up at its next use of the log.
    void ApplyDeclarations()
    {
        const CategoryTable& table = CategoryTable::Shared();
        if (m_applying || m_applied == table.DeclarationCount())
            return;
        m_applying = true; // Applying one looks categories up again.
        while (m_applied < table.DeclarationCount())
            Log::CreateOrGetCategoryWithLogger<EngineLogger>(table.Declaration(m_applied++));
        m_applying = false;
    }

    std::vector<Category> m_categories;
    std::size_t m_applied = 0;
    bool m_applying = false;
};

const Engine::ApplicationState<Registry> s_registry;

} // namespace

bool Log::CanLog(LogLevel level, int category)
{
    const Registry::Loggers& loggers = s_registry->Find(category);
    return std::ranges::any_of(loggers, [level](const auto& logger) { return logger->CanLog(level); });
}

int Log::CreateCategoryId(std::string_view categoryName)
{
    if (GetCategoryId(categoryName) >= 0)
        return -1;
    const int id = CategoryTable::Shared().Intern(categoryName);
    s_registry->Make(id);
    return id;
}

int Log::GetCategoryId(std::string_view categoryName)
{
    const int id = CategoryTable::Shared().Find(categoryName);
    return s_registry->Has(id) ? id : -1;
}

bool Log::LoggerOfTypeExistsAtCategory(int category, const std::type_info& loggerType)
{
    return FindLogger(category, loggerType) != nullptr;
}

void Log::AddLogger(std::unique_ptr<ILogger> logger, const ILogConfig& config, int category)
{
    logger->Initialize(config);
    s_registry->Make(category).push_back(std::move(logger));
}

void Log::WriteMessage(LogLevel level, int category, std::string_view message)
{
    for (const auto& logger : s_registry->Find(category))
        if (logger->CanLog(level))
            logger->Log(level, nullptr, message);
}

void Log::WriteFormat(
    LogLevel level, int category, std::string_view format, std::span<const Engine::FormatArgument> arguments)
{
    for (const auto& logger : s_registry->Find(category))
        if (logger->CanLog(level))
            logger->Log(level, nullptr, format, arguments);
}

ILogger* Log::FindLogger(int category, const std::type_info& type)
{
    for (const auto& logger : s_registry->Find(category))
    {
        const ILogger& candidate = *logger;
        if (typeid(candidate) == type)
            return logger.get();
    }
    return nullptr;
}

} // namespace Core
