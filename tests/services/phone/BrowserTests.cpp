#include "engine/device/OutboundLinks.h"
#include "tests/services/phone/PhoneTest.h"

#include <fstream>

namespace Phones
{

TEST_F(PhoneTest, TheBrowserShowsPagesAndNothingElse)
{
    Phone phone({.m_folder = m_folder});
    Running application(phone);
    const Engine::Event<const std::string&>& opened = Engine::OutboundLinks::Current().Opened;
    opened.Raise("https://riro.example/a");
    application.Do("press PhoneLeaveBrowser");

    std::string shown;
    phone.m_browser.m_show = [&shown](const std::string& address) { shown += address + ' '; };
    for (const char* address : {"https://riro.example/b", "file:///etc/hosts", "--help", "http://riro.example"})
        opened.Raise(address);
    EXPECT_EQ(shown, "https://riro.example/b http://riro.example ");

    std::ifstream history(m_folder / "browser.txt");
    EXPECT_EQ(
        std::string(std::istreambuf_iterator<char>(history), {}),
        "https://riro.example/a\nhttps://riro.example/b\nhttp://riro.example\n");
}

} // namespace Phones
