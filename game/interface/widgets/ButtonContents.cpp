/*
 * Registers the types of button content and lists their fields for an archive. Each Visit names
 * the members of its struct one after the other, and a derived content lets its base go first. The
 * text of a badge is also worked out here, so that buttons and other badges agree on it.
 */
#include "game/interface/widgets/ButtonContents.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
// Every content type that is used on its own has an entry here; LocalisedButtonContent is only a
// base and has none.
const UI::RegisteredContent<SuperButtonLocalisedTextContent> s_text;
const UI::RegisteredContent<SuperButtonLocalisedSubtextContent> s_localisedSubtext;
const UI::RegisteredContent<SuperButtonLocalisedTextAndImageContent> s_localisedTextAndImage;
const UI::RegisteredContent<SuperButtonTextAndImage> s_textAndImage;
const UI::RegisteredContent<SuperButtonSubtextContent> s_subtext;
const UI::RegisteredContent<SuperButtonLocalisedFontOverrideContent> s_font;
const UI::RegisteredContent<SuperButtonTextCoinContent> s_coins;
const UI::RegisteredContent<SuperButtonBadgeContent> s_badge;
const UI::RegisteredContent<SuperButtonTimeBadgeContent> s_timeBadge;
const UI::RegisteredContent<SuperButtonImageToggle> s_imageToggle;
} // namespace

void LocalisedButtonContent::Visit(Engine::Archive& archive)
{
    // The names in the archive are separate from those of the members, so renaming a member leaves
    // them as they are.
    archive.Field("Key", m_key);
    archive.Field("Parameters", m_parameters);
}

void SuperButtonLocalisedTextAndImageContent::Visit(Engine::Archive& archive)
{
    // Without this call the key and the parameters would be missing from the archive.
    LocalisedButtonContent::Visit(archive);
    archive.Field("Image", m_image);
}

void SuperButtonTextAndImage::Visit(Engine::Archive& archive)
{
    archive.Field("Text", m_text);
    archive.Field("Image", m_image);
}

void SuperButtonSubtextContent::Visit(Engine::Archive& archive)
{
    archive.Field("Text", m_text);
}

void SuperButtonLocalisedFontOverrideContent::Visit(Engine::Archive& archive)
{
    archive.Field("GlobalFontKey", m_globalFontKey);
    archive.Field("OverrideFont", m_overrideFont);
}

void SuperButtonTextCoinContent::Visit(Engine::Archive& archive)
{
    archive.Field("Cost", m_cost);
}

std::string SuperButtonBadgeContent::Text() const
{
    // The count is ignored unless the type is Count; Off gives an empty text.
    if (m_badgeType != Type::Count)
        return m_badgeType == Type::Exclamation ? "!" : "";
    // 9 reads "9", 10 and above read "9+", and a negative count reads "0".
    return m_count > 9 ? "9+" : std::to_string(std::max(m_count, 0));
}

void SuperButtonBadgeContent::Visit(Engine::Archive& archive)
{
    archive.Field("BadgeType", m_badgeType);
    archive.Field("Count", m_count);
}

void SuperButtonTimeBadgeContent::Visit(Engine::Archive& archive)
{
    archive.Field("TimeSeconds", m_timeSeconds);
}

void SuperButtonImageToggle::Visit(Engine::Archive& archive)
{
    archive.Field("OnImage", m_onImage);
    archive.Field("OffImage", m_offImage);
}

} // namespace Game
