/*
 * Puts the contents of a button into its labels, images and containers. Each Apply receives one
 * type of content and writes it to the parts that the handler refers to, checking for missing ones
 * first. The localised handlers leave the text to their common base and add only what is their
 * own. The Describe methods at the end list the references that can be set from outside the code.
 */
#include "game/interface/widgets/ButtonContentHandlers.h"

#include "engine/objects/Values.h"
#include "packages/localisation/TimeSpanFormatter.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<SuperButtonLocalisedTextHandler> s_localisedText;
const Engine::RegisteredType<SuperButtonLocalisedSubtextHandler> s_localisedSubtext;
// Takes the same content as the subtext handler above, but has a type of its own because it also
// switches its object on and off.
const Engine::RegisteredType<SuperButtonFreeChestBacking> s_freeChest;
const Engine::RegisteredType<SuperButtonLocalisedTextAndImageHandler> s_localisedTextAndImage;
const Engine::RegisteredType<SuperButtonTextAndImageHandler> s_textAndImage;
const Engine::RegisteredType<SuperButtonSubtextHandler> s_subtext;
const Engine::RegisteredType<SuperButtonLocalisedFontOverrideHandler> s_font;
const Engine::RegisteredType<SuperButtonTextCoinHandler> s_coins;
const Engine::RegisteredType<SuperButtonBadgeHandler> s_badge;
const Engine::RegisteredType<SuperButtonTimeBadgeHandler> s_timeBadge;
const Engine::RegisteredType<SuperButtonImageToggleHandler> s_imageToggle;

// Serves both UIText and SmartText, and passes over a label that isn't set. That lets the handlers
// with two kinds of label write to both without asking which one the button has.
template<class T>
void SetText(const Engine::Ref<T>& label, const std::string& text)
{
    if (label)
        label->SetText(text);
}

} // namespace

// ---- Texts ---------------------------------------------------------------------------------------------------------

void SuperButtonFreeChestBacking::Apply(const SuperButtonLocalisedSubtextContent& content)
{
    LocalisedButtonHandler::Apply(content);
    // The key decides, not the translated text. An empty key hides the whole object, and the next
    // content with a key brings it back.
    GetGameObject().SetActive(!content.m_key.empty());
}

void SuperButtonLocalisedTextAndImageHandler::Apply(const SuperButtonLocalisedTextAndImageContent& content)
{
    // The base fills in the text; its label is private there, so this call is the only way to it
    // from here.
    LocalisedButtonHandler::Apply(content);
    // An image without a sprite in the content is set to none, so the picture of the former
    // content doesn't stay.
    if (m_image)
        m_image->SetSprite(content.m_image.Get());
}

void SuperButtonTextAndImageHandler::Apply(const SuperButtonTextAndImage& content)
{
    SetText(m_text, content.m_text);
    SetText(m_smartText, content.m_text);
    // Sets the override sprite, whereas the localised handler above replaces the sprite itself.
    if (m_image)
        m_image->SetOverrideSprite(content.m_image.Get());
}

void SuperButtonSubtextHandler::Apply(const SuperButtonSubtextContent& content)
{
    SetText(m_text, content.m_text);
    SetText(m_smartText, content.m_text);
}

void SuperButtonLocalisedFontOverrideHandler::Apply(const SuperButtonLocalisedFontOverrideContent& content)
{
    if (!m_smartText)
        return;
    // Hands on both the key and the font, even if one is empty. Which of them counts isn't decided
    // here.
    m_smartText->SetFontData(&UI::FontData::m_globalFont, content.m_globalFontKey);
    m_smartText->SetFontData(&UI::FontData::m_font, content.m_overrideFont);
}

// ---- What a button costs, tells and is -----------------------------------------------------------------------------

void SuperButtonTextCoinHandler::Apply(const SuperButtonTextCoinContent& content)
{
    // Plain digits without separators: a cost of 1500 reads "1500".
    SetText(m_text, std::to_string(content.m_cost));
}

void SuperButtonBadgeHandler::Apply(const SuperButtonBadgeContent& content)
{
    if (!m_text)
        return;
    // The text is written for Off too, where it is empty, so no old count is left in the label.
    m_text->SetText(content.Text());
    if (m_container)
        m_container->SetActive(content.m_badgeType != SuperButtonBadgeContent::Type::Off);
}

void SuperButtonTimeBadgeHandler::Apply(const SuperButtonTimeBadgeContent& content)
{
    if (!m_text)
        return;
    // A negative time leaves the label as it was, since the container is hidden below. Fractions
    // are cut off: 59.9 seconds are formatted as 59. Zero still counts as a time and is shown.
    if (content.m_timeSeconds >= 0)
        m_text->SetText(Localisation::TimeSpanFormatter::ToString(
            std::int64_t(content.m_timeSeconds), true, false,
            Localisation::LocalisationManager::Instance()->CurrentLanguageDetails()));
    if (m_container)
        m_container->SetActive(content.m_timeSeconds >= 0);
}

void SuperButtonImageToggleHandler::Apply(const SuperButtonImageToggle& content)
{
    if (!m_onImage)
        return;
    // Only supplies the two pictures; which of them is visible isn't settled here.
    m_onImage->SetSprite(content.m_onImage.Get());
    if (m_offImage)
        m_offImage->SetSprite(content.m_offImage.Get());
}

// ---- Settings ------------------------------------------------------------------------------------------------------

void SuperButtonLocalisedTextAndImageHandler::Describe(
    Engine::TypeBuilder<SuperButtonLocalisedTextAndImageHandler>& type)
{
    // Names the handler as the base instead of the component, because m_localiseText is described
    // there.
    type.Base<LocalisedButtonHandler>();
    type.Fields<&SuperButtonLocalisedTextAndImageHandler::m_image>();
}

void SuperButtonTextAndImageHandler::Describe(Engine::TypeBuilder<SuperButtonTextAndImageHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &SuperButtonTextAndImageHandler::m_text, &SuperButtonTextAndImageHandler::m_smartText,
        &SuperButtonTextAndImageHandler::m_image>();
}

void SuperButtonSubtextHandler::Describe(Engine::TypeBuilder<SuperButtonSubtextHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonSubtextHandler::m_text, &SuperButtonSubtextHandler::m_smartText>();
}

void SuperButtonLocalisedFontOverrideHandler::Describe(
    Engine::TypeBuilder<SuperButtonLocalisedFontOverrideHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonLocalisedFontOverrideHandler::m_smartText>();
}

void SuperButtonTextCoinHandler::Describe(Engine::TypeBuilder<SuperButtonTextCoinHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonTextCoinHandler::m_text>();
}

void SuperButtonBadgeHandler::Describe(Engine::TypeBuilder<SuperButtonBadgeHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonBadgeHandler::m_text, &SuperButtonBadgeHandler::m_container>();
}

void SuperButtonTimeBadgeHandler::Describe(Engine::TypeBuilder<SuperButtonTimeBadgeHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonTimeBadgeHandler::m_text, &SuperButtonTimeBadgeHandler::m_container>();
}

void SuperButtonImageToggleHandler::Describe(Engine::TypeBuilder<SuperButtonImageToggleHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonImageToggleHandler::m_onImage, &SuperButtonImageToggleHandler::m_offImage>();
}

} // namespace Game
