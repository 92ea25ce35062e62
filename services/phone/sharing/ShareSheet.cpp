#include "services/phone/sharing/ShareSheet.h"

#include "engine/files/SafeFile.h"
#include "engine/graphics/Jpeg.h"
#include "services/phone/Phone.h"
#include "services/phone/sheet/Sheet.h"

namespace Phones
{

namespace
{

std::optional<Engine::Image> ReadPicture(const std::string& file)
{
    std::optional<Engine::Image> png = Engine::ReadPng(file);
    return png ? std::move(png) : Engine::ReadJpeg(file);
}

void Keep(const std::filesystem::path& folder, const std::string& text, const std::string& picture)
{
    if (folder.empty())
        return;
    std::filesystem::remove_all(folder);
    Engine::WriteFileSafely(folder / "message.txt", std::as_bytes(std::span(text)));
    if (!picture.empty())
        Engine::WriteFileSafely(
            folder / (Engine::ReadPng(picture) ? "picture.png" : "picture.jpg"), std::as_bytes(std::span(picture)));
}

Engine::Task<> Offer(Phone& phone, std::string text, std::string picture)
{
    Sheet sheet{.m_from = "Share", .m_title = "Send this to a friend?", .m_text = text};
    sheet.m_picture = ReadPicture(picture);
    sheet.m_buttons = {{"PhoneShare", "Send"}, {"PhoneCancel", "Cancel"}};
    if (co_await ShowSheet(std::move(sheet)) == "PhoneShare")
        Keep(phone.m_sharedFolder, text, picture);
}

} // namespace

void Share(std::string text, std::string picture)
{
    if (!picture.empty() && !ReadPicture(picture))
        throw std::invalid_argument("What is shared is no picture");
    Phone& phone = Phone::Current();
    phone.m_answers.Give(
        Question::Sharing,
        [&phone, text = std::move(text), picture = std::move(picture)](bool works)
        {
            if (works)
                Offer(phone, text, picture).Forget();
        });
}

} // namespace Phones
