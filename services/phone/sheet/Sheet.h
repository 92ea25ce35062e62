#pragma once

#include "engine/async/Task.h"
#include "engine/graphics/Image.h"

#include <optional>
#include <string>
#include <vector>

namespace Phones
{

// What the phone itself asks the person who holds it, over everything that the application shows:
//
//     Sheet sheet{.m_from = "Shop", .m_title = "A bag of coins", .m_aside = "$4.99"};
//     sheet.m_buttons = {{"PhoneBuy", "Buy"}, {"PhoneCancel", "Cancel"}};
//     const std::string pressed = co_await ShowSheet(std::move(sheet));
struct Sheet
{
    struct Button
    {
        std::string m_name; // For scripts, which press it by this.
        std::string m_label;
    };

    std::string m_from; // The service that asks.
    std::string m_title;
    std::string m_aside = {}; // Beside the title: a price.
    std::string m_text = {};
    std::optional<Engine::Image> m_picture = {};
    std::vector<Button> m_buttons = {}; // From above; the first one stands out.
};

// Shows a sheet until somebody presses a button, and tells its name; an empty one for the key to go back, or a press
// beside the sheet. The application gets no input meanwhile. One sheet shows at a time.
Engine::Task<std::string> ShowSheet(Sheet sheet);

} // namespace Phones
