/*
 * Answers what depends on the alternative that a KVSValue holds: its name for messages and whether
 * anything inside it changed. Marks live in dictionaries and lists, so both mark functions pass
 * the call on to those and treat other values as unmarked. The overload for times guards the
 * general Update.
 */
#include "packages/core/keyvaluesave/KVSValue.h"

#include "engine/diagnostics/Console.h"
#include "packages/core/keyvaluesave/KVSDictionary.h"
#include "packages/core/keyvaluesave/KVSList.h"

namespace Core
{

namespace
{
constexpr std::string_view KindNames[] = {"KVSValueBool",     "KVSValueByte",   "KVSValueShort",   "KVSValueUShort",
                                          "KVSValueInt",      "KVSValueUInt",   "KVSValueLong",    "KVSValueULong",
                                          "KVSValueFloat",    "KVSValueDouble", "KVSValueDecimal", "KVSValueString",
                                          "KVSValueDateTime", "KVSDictionary",  "KVSList",         "nothing"};
static_assert(std::size(KindNames) == std::variant_size_v<KVSValue>);
} // namespace

// Reads the index alone, so the null pointer in the default value that Expect passes does no harm.
std::string_view KindName(const KVSValue& value)
{
    return KindNames[value.index()];
}

bool IsModified(const KVSValue& value)
{
    if (const auto* dictionary = std::get_if<std::shared_ptr<KVSDictionary>>(&value))
        return (*dictionary)->IsModified();
    if (const auto* list = std::get_if<std::shared_ptr<KVSList>>(&value))
        return (*list)->IsModified();
    return false;
}

void SetIsModified(const KVSValue& value, bool modified)
{
    if (const auto* dictionary = std::get_if<std::shared_ptr<KVSDictionary>>(&value))
        (*dictionary)->SetIsModified(modified);
    else if (const auto* list = std::get_if<std::shared_ptr<KVSList>>(&value))
        (*list)->SetIsModified(modified);
}

bool Update(Engine::DateTime& stored, Engine::DateTime value)
{
    if (value.GetKind() != Engine::DateTime::Kind::Utc)
    {
        Engine::Console::Current().Error("KVS Requires you to use UTC format DateTimes!");
        return false;
    }
    // The explicit template argument matters: a plain call would prefer this overload and recurse
    // without end.
    return Update<Engine::DateTime>(stored, value);
}

} // namespace Core
