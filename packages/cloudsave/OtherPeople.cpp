#include "packages/cloudsave/OtherPeople.h"

#include "engine/text/Format.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/text/Base64.h"

namespace CloudSave
{

using Core::DefaultSave;

namespace
{
constexpr std::string_view KEY = "AndroidCloudSavePlatform.OtherPeople"; // By their user IDs.
constexpr std::string_view ORDERS = "/Orders";

std::string NameOrders(const std::string& user, int number)
{
    return Engine::Format("{0}{1}{2}", user, ORDERS, number);
}

OtherPeople::Progress Read(const Core::KVSDictionary& people, const std::string& name)
{
    const std::string bytes = Core::FromBase64(people.GetString(name, ""));
    return {bytes.begin(), bytes.end()};
}

} // namespace

bool OtherPeople::Has(const std::string& user)
{
    const auto people = DefaultSave::Instance().GetDictionary(KEY, false);
    return people && people->ContainsKey(user);
}

void OtherPeople::Keep(const std::string& user, const Progress& progress)
{
    const std::string_view bytes(reinterpret_cast<const char*>(progress.data()), progress.size());
    DefaultSave::Instance().GetDictionary(KEY, true)->SetString(user, Core::ToBase64(bytes));
}

OtherPeople::Progress OtherPeople::Take(const std::string& user)
{
    if (!Has(user))
        return {};
    const auto people = DefaultSave::Instance().GetDictionary(KEY, false);
    Progress progress = Read(*people, user);
    people->RemoveKey(user);
    return progress;
}

void OtherPeople::KeepOrders(const std::string& user, const Progress& save)
{
    int number = 0;
    while (Has(NameOrders(user, number)))
        ++number;
    Keep(NameOrders(user, number), save);
}

std::vector<OtherPeople::Progress> OtherPeople::TakeOrders(const std::string& user)
{
    std::vector<Progress> saves;
    for (Progress save; !(save = Take(NameOrders(user, int(saves.size())))).empty();)
        saves.push_back(std::move(save));
    return saves;
}

std::optional<std::string> OtherPeople::Find(const std::function<bool(const Progress&)>& isIt)
{
    const auto people = DefaultSave::Instance().GetDictionary(KEY, false);
    for (const std::string& name : people ? people->Keys() : std::vector<std::string>())
        if (isIt(Read(*people, name)))
            return name.substr(0, name.rfind(ORDERS));
    return std::nullopt;
}

OtherPeople::Progress OtherPeople::Remove(Progress save)
{
    if (!DefaultSave::Instance().ContainsKey(KEY))
        return save;
    Core::KeyValueSave without(std::make_unique<Core::KeyValueSaveMemoryStream>("own progress", std::move(save)));
    without.RemoveKey(KEY);
    Core::KeyValueSaveMemoryStream stream("own progress");
    without.SaveTo(stream);
    return *stream.Data();
}

} // namespace CloudSave
