/*
 * Declares small views that each turn a cosmetic item into one change on the screen. The item
 * reaches them through ACustomizationElement, which calls DisplayContent whether it came from a
 * button, a composite or a prize. Views that only show or hide one object derive from
 * ACustomizationMark and answer IsTrueFor; the others override DisplayContent themselves. None of
 * the classes here has a field for the item, so a view has to be shown it again before a change,
 * such as an unlock, can appear.
 */
#pragma once

#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/Graphic.h"
#include "game/interface/customization/ACustomizationElement.h"
#include "packages/ui/text/LocaliseText.h"

// One thing each about a cosmetic item. Parts that a scene doesn't set are passed over.
namespace Game
{

// ---- What it is to the player --------------------------------------------------------------------------------------

// An object that is there for items of which something is true.
class ACustomizationMark : public ACustomizationElement
{
protected:
    // Final, so that marks differ only in the question they answer and in the name they register
    // m_object under.
    void DisplayContent(Customization item) final;
    // Asked each time an item is shown; the answer isn't kept.
    virtual bool IsTrueFor(Customization item) const = 0;

    Engine::Ref<Engine::GameObject> m_object;
};

// That the player hasn't looked at yet.
class CustomizationBadgedElement : public ACustomizationMark
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationBadgedElement>& type);

protected:
    bool IsTrueFor(Customization item) const override;
};

// The opposite of unlocked: the object is there until the player has the item.
class CustomizationLockedElement : public ACustomizationMark
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationLockedElement>& type);

protected:
    bool IsTrueFor(Customization item) const override;
};

// That the player wears.
class CustomizationSelectedElement : public ACustomizationMark
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationSelectedElement>& type);

protected:
    bool IsTrueFor(Customization item) const override;
};

// How many parts of a locked item the player has, and needs.
class CustomizationDuplicatesCounterElement : public ACustomizationElement
{
public:
    // Static, so that other code can ask whether an item has a counter without having a view.
    // DisplayContent goes by the same answer.
    static bool IsVisible(Customization item);
    static void Describe(Engine::TypeBuilder<CustomizationDuplicatesCounterElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    // Switched off as a whole for items without a counter.
    Engine::Ref<Engine::GameObject> m_container;
    // Gets the share of the parts that are there, from 0 to 1.
    Engine::Ref<Engine::Slider> m_slider;
    Engine::Ref<UI::SmartText> m_currentText;
    Engine::Ref<UI::SmartText> m_requiredText;
};

// Tells how an item is to be had, by one of two texts chosen by its rarity.
class CustomizationUnlockConditionTextElement : public ACustomizationElement
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationUnlockConditionTextElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    Engine::Ref<UI::LocaliseSmartText> m_text;
};

// ---- What kind of item it is ---------------------------------------------------------------------------------------

class CustomizationRarityColorElement : public ACustomizationElement
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationRarityColorElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    // Takes one of the colours below, which are listed in the order of the rarities.
    Engine::Ref<Engine::Graphic> m_graphic;
    Engine::Colour m_commonColor;
    Engine::Colour m_uncommonColor;
    Engine::Colour m_rareColor;
    Engine::Colour m_epicColor;
    Engine::Colour m_legendaryColor;
    Engine::Colour m_bundleColor;
    Engine::Colour m_battlePassColor;
    Engine::Colour m_exclusiveColor;
};

// Keeps the text it has when the item has no definition.
class CustomizationNameElement : public ACustomizationElement
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationNameElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    Engine::Ref<UI::LocaliseSmartText> m_nameText;
};

class CustomizationRarityLabelElement : public ACustomizationElement
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationRarityLabelElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    // Its key is made from the rarity's number, so each rarity needs a text of its own.
    Engine::Ref<UI::LocaliseSmartText> m_rarityText;
};

// Has an object for each type.
class CustomizationTypeElement : public ACustomizationElement
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationTypeElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    // At most one of the four is active after an item is shown, as long as the scene sets a
    // different object for each.
    Engine::Ref<Engine::GameObject> m_ballObject;
    Engine::Ref<Engine::GameObject> m_trailObject;
    Engine::Ref<Engine::GameObject> m_flagObject;
    Engine::Ref<Engine::GameObject> m_goalObject;
};

} // namespace Game
