#include "services/phone/sharing/ShareSheet.h"

#include "engine/files/SafeFile.h"
#include "services/phone/Phone.h"
#include "services/phone/sheet/Sheet.h"

namespace Phones
{

namespace
{

void Keep(const std::filesystem::path& folder, const std::string& text, const std::string& picture)
{
    if (folder.empty())
        return;
    Engine::WriteFileSafely(folder / "message.txt", std::as_bytes(std::span(text)));
    if (picture.empty())
        std::filesystem::remove(folder / "picture.png");
    else
        Engine::WriteFileSafely(folder / "picture.png", std::as_bytes(std::span(picture)));
}

Engine::Task<> Offer(Phone& phone, std::string text, std::string picture)
{
    Sheet sheet{.m_from = "Share", .m_title = "Send this to a friend?", .m_text = text};
    sheet.m_picture = Engine::ReadPng(picture);
    sheet.m_buttons = {{"PhoneShare", "Send"}, {"PhoneCancel", "Cancel"}};
    const Engine::Task<std::string> showing = ShowSheet(std::move(sheet));
    if (co_await showing == "PhoneShare")
        Keep(phone.m_sharedFolder, text, picture);
}

} // namespace

void Share(std::string text, std::string picture)
{
    if (!picture.empty() && !Engine::ReadPng(picture))
        throw std::invalid_argument("What is shared is no PNG file");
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
