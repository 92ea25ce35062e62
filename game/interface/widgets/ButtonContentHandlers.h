/*
 * Declares the components that show a button's contents, one class for each way of showing them.
 * Each derives from SuperButtonContentHandler for the content type it takes and overrides Apply,
 * which does the showing. Those with a localised text share the template LocalisedButtonHandler,
 * which owns the label. The references to labels, images and containers are private and are made
 * known through Describe.
 */
#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIText.h"
#include "game/interface/widgets/ButtonContents.h"
#include "packages/ui/button/SuperButtonVisual.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Each shows one type of ButtonContents.h, with the parts that it is given; any of them may be missing.

template<std::derived_from<LocalisedButtonContent> T>
class LocalisedButtonHandler : public UI::SuperButtonContentHandler<T>
{
public:
    // Also serves the derived handlers that have no fields of their own, and so declare no
    // Describe.
    static void Describe(Engine::TypeBuilder<LocalisedButtonHandler>& type)
    {
        // The word "template" is needed since the builder's type depends on T.
        type.template Base<Engine::Component>();
        type.template Field<&LocalisedButtonHandler::m_localiseText>("m_localiseText");
    }

protected:
    // Derived handlers that override this call it first and then add their own part.
    void Apply(const T& content) override
    {
        // The parameters are copied into a new list by their range, in the order in which the
        // content holds them.
        if (m_localiseText)
            m_localiseText->SetText(content.m_key, {content.m_parameters.begin(), content.m_parameters.end()});
    }

private:
    // Private, so derived classes reach the label only through Apply.
    Engine::Ref<UI::LocaliseTextBase> m_localiseText;
};

// The base does all the work; the class exists to be registered as a component for this one
// content type.
class SuperButtonLocalisedTextHandler : public LocalisedButtonHandler<SuperButtonLocalisedTextContent>
{
};

// Differs from the handler above only in its content type, which keeps the second line apart from
// the first.
class SuperButtonLocalisedSubtextHandler : public LocalisedButtonHandler<SuperButtonLocalisedSubtextContent>
{
};

// Its object is there only while there is a text.
class SuperButtonFreeChestBacking : public LocalisedButtonHandler<SuperButtonLocalisedSubtextContent>
{
protected:
    void Apply(const SuperButtonLocalisedSubtextContent& content) override;
};

// Adds an image to the localised text. The content has to derive from LocalisedButtonContent, as
// the template demands.
class SuperButtonLocalisedTextAndImageHandler : public LocalisedButtonHandler<SuperButtonLocalisedTextAndImageContent>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonLocalisedTextAndImageHandler>& type);

protected:
    void Apply(const SuperButtonLocalisedTextAndImageContent& content) override;

private:
    Engine::Ref<Engine::UIImage> m_image;
};

// Shows a text as it stands, with no translation, beside an image.
class SuperButtonTextAndImageHandler : public UI::SuperButtonContentHandler<SuperButtonTextAndImage>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonTextAndImageHandler>& type);

protected:
    void Apply(const SuperButtonTextAndImage& content) override;

private:
    // The same text goes to this label and to the one below, so a button may use either kind.
    Engine::Ref<Engine::UIText> m_text;
    Engine::Ref<UI::SmartText> m_smartText;
    Engine::Ref<Engine::UIImage> m_image;
};

// Like the handler above, but for a second line and without an image.
class SuperButtonSubtextHandler : public UI::SuperButtonContentHandler<SuperButtonSubtextContent>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonSubtextHandler>& type);

protected:
    void Apply(const SuperButtonSubtextContent& content) override;

private:
    Engine::Ref<Engine::UIText> m_text;
    Engine::Ref<UI::SmartText> m_smartText;
};

// Changes only the font of a label; its text comes from another handler.
class SuperButtonLocalisedFontOverrideHandler
    : public UI::SuperButtonContentHandler<SuperButtonLocalisedFontOverrideContent>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonLocalisedFontOverrideHandler>& type);

protected:
    void Apply(const SuperButtonLocalisedFontOverrideContent& content) override;

private:
    Engine::Ref<UI::SmartText> m_smartText;
};

// Shows the cost as a bare number.
class SuperButtonTextCoinHandler : public UI::SuperButtonContentHandler<SuperButtonTextCoinContent>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonTextCoinHandler>& type);

protected:
    void Apply(const SuperButtonTextCoinContent& content) override;

private:
    Engine::Ref<UI::SmartText> m_text;
};

class SuperButtonBadgeHandler : public UI::SuperButtonContentHandler<SuperButtonBadgeContent>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonBadgeHandler>& type);

protected:
    void Apply(const SuperButtonBadgeContent& content) override;

private:
    Engine::Ref<UI::SmartText> m_text;
    // Switched off for a badge of the type Off, and on for the others.
    Engine::Ref<Engine::GameObject> m_container;
};

// Shows a remaining time, which is formatted for the current language.
class SuperButtonTimeBadgeHandler : public UI::SuperButtonContentHandler<SuperButtonTimeBadgeContent>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonTimeBadgeHandler>& type);

protected:
    void Apply(const SuperButtonTimeBadgeContent& content) override;

private:
    Engine::Ref<UI::SmartText> m_text;
    // Hidden while the time is negative; the label then keeps its old text.
    Engine::Ref<Engine::GameObject> m_container;
};

class SuperButtonImageToggleHandler : public UI::SuperButtonContentHandler<SuperButtonImageToggle>
{
public:
    static void Describe(Engine::TypeBuilder<SuperButtonImageToggleHandler>& type);

protected:
    void Apply(const SuperButtonImageToggle& content) override;

private:
    // Apply does nothing without this one, while the image for off may be left out.
    Engine::Ref<Engine::UIImage> m_onImage;
    Engine::Ref<Engine::UIImage> m_offImage;
};

} // namespace Game
