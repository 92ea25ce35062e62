#pragma once

#include <filesystem>
#include <functional>
#include <string>

namespace Phones
{

// Opens the pages that applications lead to, and keeps a history of them: a file with an address in each line.
class Browser
{
public:
    // Without a file it has no history.
    explicit Browser(std::filesystem::path history) : m_history(std::move(history)) {}

    // Any other than a web page is refused, with a warning: addresses may come from outside.
    void Open(const std::string& address);

    // How the machine shows a page. Without it the phone only names the address.
    std::function<void(const std::string& address)> m_show;

private:
    std::filesystem::path m_history;
};

} // namespace Phones
