#include "services/phone/browser/Browser.h"

#include "engine/diagnostics/Console.h"
#include "services/phone/sheet/Sheet.h"

#include <fstream>

namespace Phones
{

namespace
{

Engine::Task<> Name(std::string address)
{
    Sheet page{.m_from = "Browser", .m_title = "Here the browser opens", .m_text = std::move(address)};
    page.m_buttons = {{"PhoneLeaveBrowser", "Back to the game"}};
    co_await ShowSheet(std::move(page));
}

} // namespace

void Browser::Open(const std::string& address)
{
    if (!address.starts_with("https://") && !address.starts_with("http://"))
    {
        Engine::Console::Current().Warning("The phone opens no such address: " + address);
        return;
    }
    if (!m_history.empty())
    {
        std::filesystem::create_directories(m_history.parent_path());
        std::ofstream(m_history, std::ios::app) << address << '\n';
    }
    if (m_show)
        m_show(address);
    else
        Name(address).Forget();
}

} // namespace Phones
