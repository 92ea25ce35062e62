#pragma once

#include "engine/text/EnumNames.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Engine
{

// A platform's own window for typing, with a text of its own that the field follows.
class ScreenKeyboard
{
public:
    enum class Layout
    {
        Default,
        ASCIICapable,
        NumbersAndPunctuation,
        URL,
        NumberPad,
        PhonePad,
        NamePhonePad,
        EmailAddress
    };
    enum class Status
    {
        Visible,
        Done,
        Canceled,
        LostFocus
    };
    struct Settings
    {
        std::string m_text;
        Layout m_layout = Layout::Default;
        bool m_corrects = false;
        bool m_isMultiLine = false;
        bool m_isSecret = false;
        int m_characterLimit = 0; // 0 for none.
        bool m_hidesText = false; // Without a text line of its own.
    };
    struct Selection // In 16-bit units.
    {
        std::size_t m_start;
        std::size_t m_end;
        bool operator==(const Selection&) const = default;
    };

    // Closes it.
    virtual ~ScreenKeyboard() = default;

    virtual Status GetStatus() const = 0;
    virtual std::string GetText() const = 0;
    virtual void SetText(const std::string& text) = 0;
    virtual void SetCharacterLimit(int limit) = 0;
    // None from a keyboard that doesn't tell.
    virtual std::optional<Selection> GetSelection() const { return std::nullopt; }
    virtual void SetSelection(Selection /*selection*/) {}
};
constexpr auto EnumNames(ScreenKeyboard::Layout)
{
    return NamesBetween<ScreenKeyboard::Layout::Default, ScreenKeyboard::Layout::EmailAddress>();
}

// What the platform has. Where fields get their characters as key events, it has none, whatever it shows.
struct ScreenKeyboards
{
    static ScreenKeyboards& Current();

    std::function<std::unique_ptr<ScreenKeyboard>(ScreenKeyboard::Settings settings)> m_open;
    bool m_allowsInPlaceEditing = false; // Key events come all the same.
};

} // namespace Engine
