/*
 * Fills in the views of a cosmetic item. Each DisplayContent works out its answer afresh from the
 * item it is given: the marks, the counter and the unlock text ask CustomizationUtils or the
 * rarity, and the rest go by the item's definition or type. Rarity comes from RarityOf throughout,
 * and its order matters, since Legendary is the border between items collected in parts and those
 * that come whole. The Describe methods at the end name the fields that scenes set.
 */
#include "game/interface/customization/CustomizationElements.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/customization/VisualDataManager.h"

namespace Game
{

namespace
{

// One for each class that a scene can hold. ACustomizationMark is abstract and has none.
const Engine::RegisteredType<CustomizationBadgedElement> s_badge;
const Engine::RegisteredType<CustomizationLockedElement> s_lock;
const Engine::RegisteredType<CustomizationSelectedElement> s_selection;
const Engine::RegisteredType<CustomizationDuplicatesCounterElement> s_duplicates;
const Engine::RegisteredType<CustomizationUnlockConditionTextElement> s_condition;
const Engine::RegisteredType<CustomizationRarityColorElement> s_colour;
const Engine::RegisteredType<CustomizationNameElement> s_name;
const Engine::RegisteredType<CustomizationRarityLabelElement> s_label;
const Engine::RegisteredType<CustomizationTypeElement> s_kind;

void SetActive(const Engine::Ref<Engine::GameObject>& object, bool isActive)
{
    // Lets callers pass on objects that a scene left unset.
    if (object)
        object->SetActive(isActive);
}

CustomizationRarity RarityOf(Customization item)
{
    const AVisualDefinition* definition = GetDefinition(item);
    // An item without a definition counts as Common. It gets the common colour and label, and
    // while it is locked also the parts counter.
    return definition ? definition->m_rarity : CustomizationRarity::Common;
}

} // namespace

// ---- What it is to the player --------------------------------------------------------------------------------------

void ACustomizationMark::DisplayContent(Customization item)
{
    // Sets the object either way, so a view that is given another item also loses the mark of the
    // last one.
    SetActive(m_object, IsTrueFor(item));
}

bool CustomizationBadgedElement::IsTrueFor(Customization item) const
{
    return CustomizationUtils::IsCustomizationUnseen(item);
}

bool CustomizationLockedElement::IsTrueFor(Customization item) const
{
    return !CustomizationUtils::IsCustomizationUnlocked(item);
}

bool CustomizationSelectedElement::IsTrueFor(Customization item) const
{
    return CustomizationUtils::IsCustomizationEquipped(item);
}

bool CustomizationDuplicatesCounterElement::IsVisible(Customization item)
{
    // Relies on the order of the enum: a new rarity has to be placed before or after Legendary
    // according to how its items are obtained.
    const bool hasParts = RarityOf(item) <= CustomizationRarity::Legendary; // Others come whole, with an offer.
    // A locked Legendary item has a counter. Once it is unlocked, or if its rarity lies beyond
    // Legendary, it has none.
    return hasParts && !CustomizationUtils::IsCustomizationUnlocked(item);
}

void CustomizationDuplicatesCounterElement::DisplayContent(Customization item)
{
    const bool isVisible = IsVisible(item);
    SetActive(m_container, isVisible);
    // The texts and the slider keep their old values here, out of sight if they lie in the
    // container.
    if (!isVisible)
        return;
    const std::int32_t current = CustomizationUtils::GetCurrentDuplicatesForCustomization(item);
    const std::int32_t required = CustomizationUtils::GetRequiredDuplicatesForCustomization(item);
    // With 3 parts of 10 the slider stands at 0.3, and with 12 of 10 it stops at 1. A requirement
    // of 0 is divided by as 1, so 0 of 0 gives 0. The texts below show the numbers without these
    // limits.
    if (m_slider)
        m_slider->SetNormalisedValue(std::clamp(float(current) / float(std::max(required, 1)), 0.0F, 1.0F));
    if (m_currentText)
        m_currentText->SetText(std::to_string(current));
    if (m_requiredText)
        m_requiredText->SetText(std::to_string(required));
}

void CustomizationUnlockConditionTextElement::DisplayContent(Customization item)
{
    // The same border as in IsVisible, so the text about presents goes with the rarities that can
    // have a parts counter. Unlike the counter it doesn't ask whether the item is unlocked.
    if (m_text)
        m_text->SetKey(
            RarityOf(item) > CustomizationRarity::Legendary ? "custom.unlock_iap" : "custom.unlock_presents");
}

// ---- What kind of item it is ---------------------------------------------------------------------------------------

void CustomizationRarityColorElement::DisplayContent(Customization item)
{
    // The rarity's number is the index, so the order here has to match the enum's. A ninth rarity
    // without a colour would make at() throw std::out_of_range.
    const std::array colours = {m_commonColor,    m_uncommonColor, m_rareColor,       m_epicColor,
                                m_legendaryColor, m_bundleColor,   m_battlePassColor, m_exclusiveColor};
    if (m_graphic)
        m_graphic->SetColour(colours.at(std::size_t(RarityOf(item))));
}

void CustomizationNameElement::DisplayContent(Customization item)
{
    // Without a definition there is no key, and the text stays as it was.
    if (const AVisualDefinition* definition = GetDefinition(item))
        m_nameText->SetKey(GetNameKey(*definition));
}

void CustomizationRarityLabelElement::DisplayContent(Customization item)
{
    // The key ends in the rarity's number, such as custom.tier_2 for the value 2. Reordering the
    // enum would therefore change which text an item gets.
    if (m_rarityText)
        m_rarityText->SetKey("custom.tier_" + std::to_string(int(RarityOf(item))));
}

void CustomizationTypeElement::DisplayContent(Customization item)
{
    // All four are set each time, so the object of the previous item's type goes away. An item of
    // some other type hides them all.
    SetActive(m_ballObject, item.m_type == CustomizationType::Balls);
    SetActive(m_trailObject, item.m_type == CustomizationType::Trails);
    SetActive(m_flagObject, item.m_type == CustomizationType::Flags);
    SetActive(m_goalObject, item.m_type == CustomizationType::GoalVFX);
}

// ---- Settings ------------------------------------------------------------------------------------------------------

void CustomizationBadgedElement::Describe(Engine::TypeBuilder<CustomizationBadgedElement>& type)
{
    type.Base<Engine::Component>();
    // The object is a field of the base, and each mark registers it under a name of its own.
    // Scenes refer to that name, so it can't be changed here alone.
    type.Field<&CustomizationBadgedElement::m_object>("m_badge");
}

void CustomizationLockedElement::Describe(Engine::TypeBuilder<CustomizationLockedElement>& type)
{
    type.Base<Engine::Component>();
    type.Field<&CustomizationLockedElement::m_object>("m_lockedObject");
}

void CustomizationSelectedElement::Describe(Engine::TypeBuilder<CustomizationSelectedElement>& type)
{
    type.Base<Engine::Component>();
    type.Field<&CustomizationSelectedElement::m_object>("m_selectedObject");
}

void CustomizationDuplicatesCounterElement::Describe(Engine::TypeBuilder<CustomizationDuplicatesCounterElement>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CustomizationDuplicatesCounterElement::m_container, &CustomizationDuplicatesCounterElement::m_slider,
        &CustomizationDuplicatesCounterElement::m_currentText,
        &CustomizationDuplicatesCounterElement::m_requiredText>();
}

void CustomizationUnlockConditionTextElement::Describe(
    Engine::TypeBuilder<CustomizationUnlockConditionTextElement>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&CustomizationUnlockConditionTextElement::m_text>();
}

void CustomizationRarityColorElement::Describe(Engine::TypeBuilder<CustomizationRarityColorElement>& type)
{
    type.Base<Engine::Component>();
    // A colour for a new rarity has to be added here as well as to the array in DisplayContent.
    type.Fields<
        &CustomizationRarityColorElement::m_graphic, &CustomizationRarityColorElement::m_commonColor,
        &CustomizationRarityColorElement::m_uncommonColor, &CustomizationRarityColorElement::m_rareColor,
        &CustomizationRarityColorElement::m_epicColor, &CustomizationRarityColorElement::m_legendaryColor,
        &CustomizationRarityColorElement::m_bundleColor, &CustomizationRarityColorElement::m_battlePassColor,
        &CustomizationRarityColorElement::m_exclusiveColor>();
}

void CustomizationNameElement::Describe(Engine::TypeBuilder<CustomizationNameElement>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&CustomizationNameElement::m_nameText>();
}

void CustomizationRarityLabelElement::Describe(Engine::TypeBuilder<CustomizationRarityLabelElement>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&CustomizationRarityLabelElement::m_rarityText>();
}

void CustomizationTypeElement::Describe(Engine::TypeBuilder<CustomizationTypeElement>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CustomizationTypeElement::m_ballObject, &CustomizationTypeElement::m_trailObject,
        &CustomizationTypeElement::m_flagObject, &CustomizationTypeElement::m_goalObject>();
}

} // namespace Game
