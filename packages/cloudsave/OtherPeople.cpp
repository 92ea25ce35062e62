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

std::string NameOrders(const std::string& user, int number)
{
    return Engine::Format("{0}/Orders{1}", user, number);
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
    const std::string bytes = Core::FromBase64(people->GetString(user, ""));
    people->RemoveKey(user);
    return {bytes.begin(), bytes.end()};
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
