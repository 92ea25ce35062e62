/*
 * Defines the pieces of data that can be given to a button, each a small struct of its own type. A
 * handler component picks up the type it is made for, so a button's text, font, cost and badge can
 * be set independently. All of them can be built without arguments and list their fields through
 * Visit.
 */
#pragma once

#include "engine/fonts/Font.h"
#include "packages/ui/button/SuperButtonContent.h"

#include <cstdint>

namespace Game
{

// ---- Texts ---------------------------------------------------------------------------------------------------------

// A text of the player's language.
struct LocalisedButtonContent : UI::ISuperButtonContent
{
    // Takes both by value and moves them in, so a caller's temporaries aren't copied. Two of the
    // derived contents inherit this constructor unchanged.
    LocalisedButtonContent(std::string key = {}, std::vector<std::string> parameters = {})
        : m_key(std::move(key)),
          m_parameters(std::move(parameters))
    {
    }
    void Visit(Engine::Archive& archive) override;

    // Empty by default; SuperButtonFreeChestBacking hides its object for an empty key.
    std::string m_key;
    std::vector<std::string> m_parameters;
};

// Adds nothing but a type, by which handlers tell the main text from the second line.
struct SuperButtonLocalisedTextContent : LocalisedButtonContent
{
    using LocalisedButtonContent::LocalisedButtonContent;
};

// The second line.
struct SuperButtonLocalisedSubtextContent : LocalisedButtonContent
{
    using LocalisedButtonContent::LocalisedButtonContent;
};

// With an icon beside it.
struct SuperButtonLocalisedTextAndImageContent : LocalisedButtonContent
{
    // The image comes first here, but last in SuperButtonTextAndImage.
    SuperButtonLocalisedTextAndImageContent(
        Engine::Sprite* image = nullptr, std::string key = {}, std::vector<std::string> parameters = {})
        : LocalisedButtonContent(std::move(key), std::move(parameters)),
          m_image(image)
    {
    }
    void Visit(Engine::Archive& archive) override;

    // May be none, which clears the picture on the button.
    Engine::Ref<Engine::Sprite> m_image;
};

// The following two are shown as they stand.
struct SuperButtonTextAndImage : UI::ISuperButtonContent
{
    SuperButtonTextAndImage(std::string text = {}, Engine::Sprite* image = nullptr)
        : m_text(std::move(text)),
          m_image(image)
    {
    }
    void Visit(Engine::Archive& archive) override;

    std::string m_text;
    Engine::Ref<Engine::Sprite> m_image;
};

// The second line for a text that is already finished, such as a number or a name, and needs no
// key.
struct SuperButtonSubtextContent : UI::ISuperButtonContent
{
    SuperButtonSubtextContent(std::string text = {}) : m_text(std::move(text)) {}
    void Visit(Engine::Archive& archive) override;

    std::string m_text;
};

// The font of the button's text.
struct SuperButtonLocalisedFontOverrideContent : UI::ISuperButtonContent
{
    // The font is the first argument although the key is the first member, so a font alone can be
    // passed.
    SuperButtonLocalisedFontOverrideContent(Engine::Font* font = nullptr, std::string globalFontKey = {})
        : m_globalFontKey(std::move(globalFontKey)),
          m_overrideFont(font)
    {
    }
    void Visit(Engine::Archive& archive) override;

    std::string m_globalFontKey; // Of the GlobalFontList. Without one the font counts.
    Engine::Ref<Engine::Font> m_overrideFont;
};

// ---- What a button costs, tells and is -----------------------------------------------------------------------------

struct SuperButtonTextCoinContent : UI::ISuperButtonContent
{
    SuperButtonTextCoinContent(std::int64_t cost = 0) : m_cost(cost) {}
    void Visit(Engine::Archive& archive) override;

    // Has 64 bits, like the amounts of currency that CurrencyDisplayUI shows.
    std::int64_t m_cost;
};

// Tells that something new waits behind the button.
struct SuperButtonBadgeContent : UI::ISuperButtonContent
{
    // Count is a type of its own, a badge with a number, and not the number of types. It also ends
    // the range in EnumNames, so a new type belongs before it.
    enum class Type
    {
        Off,
        Exclamation,
        Count
    };

    // The count matters only for the type Count.
    SuperButtonBadgeContent(Type type = Type::Off, int count = 0) : m_badgeType(type), m_count(count) {}
    void Visit(Engine::Archive& archive) override;
    // Empty for Off.
    std::string Text() const; // One character, or "9+".

    Type m_badgeType;
    int m_count;
};
// Covers the values from Off to Count, both included.
constexpr auto EnumNames(SuperButtonBadgeContent::Type)
{
    return Engine::NamesBetween<SuperButtonBadgeContent::Type::Off, SuperButtonBadgeContent::Type::Count>();
}

// The time that is left. Less than none hides it.
struct SuperButtonTimeBadgeContent : UI::ISuperButtonContent
{
    // The default is negative, so a content without a time hides the badge.
    SuperButtonTimeBadgeContent(float timeSeconds = -1) : m_timeSeconds(timeSeconds) {}
    void Visit(Engine::Archive& archive) override;

    // Handlers cut it to whole seconds, so anything from 0 up to 1 is shown as 0.
    float m_timeSeconds;
};

// Carries the pictures for both states, but not which state the button is in.
struct SuperButtonImageToggle : UI::ISuperButtonContent
{
    SuperButtonImageToggle(Engine::Sprite* onImage = nullptr, Engine::Sprite* offImage = nullptr)
        : m_onImage(onImage),
          m_offImage(offImage)
    {
    }
    void Visit(Engine::Archive& archive) override;

    Engine::Ref<Engine::Sprite> m_onImage;
    Engine::Ref<Engine::Sprite> m_offImage;
};

} // namespace Game
