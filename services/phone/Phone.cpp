#include "services/phone/Phone.h"

#include "engine/application/Application.h"
#include "engine/context/Context.h"

#include <optional>

namespace Phones
{

namespace
{

struct Installed
{
    Phone* m_phone = nullptr;
    std::optional<Phone> m_own;
};
const Engine::ApplicationState<Installed> s_installed;

std::filesystem::path In(const std::filesystem::path& folder, const char* file)
{
    return folder.empty() ? folder : folder / file;
}

} // namespace

Phone::Phone(const PhoneSettings& settings)
    : m_prices(settings.m_priceList),
      m_purchases(
          In(settings.m_accountFolder.empty() ? In(settings.m_folder, "account") : settings.m_accountFolder,
             "purchases.json")),
      m_preferences(In(settings.m_folder, "preferences.json")),
      m_sharedFolder(In(settings.m_folder, "shared"))
{
}

void Phone::Install(Engine::Application& application)
{
    application.Do([this] { s_installed->m_phone = this; });
}

Phone& Phone::Current()
{
    Installed& installed = *s_installed;
    if (!installed.m_phone)
        installed.m_phone = &installed.m_own.emplace();
    return *installed.m_phone;
}

} // namespace Phones
