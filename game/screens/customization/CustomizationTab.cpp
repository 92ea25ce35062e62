#include "game/screens/customization/CustomizationTab.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/customization/VisualDataManager.h"
#include "game/interface/customization/ACustomizationElement.h"
#include "game/interface/widgets/RIROSuperButton.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<CustomizationTab> s_tab;

// Items with a lower one come first: the player's own from Exclusive down to Common, then those of which the player has
// parts, then the others from Common up.
std::pair<bool, int> PlaceOf(const AVisualDefinition& definition)
{
    constexpr int PerRarity = 10;
    constexpr int FirstWithParts = -100;

    const Customization item = GetCustomization(definition);
    const int rarity = int(definition.m_rarity);
    if (CustomizationUtils::IsCustomizationUnlocked(item))
        return {false, -rarity};
    const int parts = CustomizationUtils::GetCurrentDuplicatesForCustomization(item);
    return {true, parts > 0 ? PerRarity * rarity + parts + FirstWithParts : rarity};
}

} // namespace

void CustomizationScrollGridProvider::SetupAnimation(float animationTime, float animationDelay)
{
    m_animationTime = animationTime;
    m_animationDelay = animationDelay;
}

// What can't be had any more is only shown to those who have it.
void CustomizationScrollGridProvider::SetCustomizations(const CustomizationTab& tab)
{
    const AVisualDatabase& database = VisualDataManager::Instance()->GetCustomisationDatabase(tab.m_type);
    std::vector<Item> definitions = database.GetDefinitions(false);
    if (std::ranges::find(definitions, &database.Default()) == definitions.end())
        definitions.push_back(&database.Default());

    std::vector<std::pair<std::pair<bool, int>, Item>> places;
    for (const Item item : definitions)
    {
        const std::pair<bool, int> place = PlaceOf(*item);
        if (const bool isLocked = place.first; !isLocked || item->m_rarity != CustomizationRarity::Exclusive)
            places.emplace_back(place, item);
    }
    std::ranges::stable_sort(places, {}, [](const auto& entry) { return entry.first; });

    m_customizations.clear();
    for (const auto& [place, item] : places)
        m_customizations.push_back(item);
    m_unlockedCount = int(std::ranges::count_if(places, [](const auto& entry) { return !entry.first.first; }));
    m_toggleGroup = tab.m_toggleGroup;
    m_hasLoaded = false;
}

void CustomizationScrollGridProvider::UpdateScrollGridObject(UI::ScrollGridObject& object, int itemIndex)
{
    PopUp(object, itemIndex);
    const Item item = m_customizations[std::size_t(itemIndex)];
    const Customization customization = GetCustomization(*item);
    auto& toggle = *object.GetComponent<RIROSuperToggle>();
    const bool isLocked = itemIndex >= m_unlockedCount;
    toggle.m_onValueChanged.Clear();
    toggle.SetGroup(isLocked ? nullptr : m_toggleGroup.Get());
    toggle.SetIsOnWithoutNotify(CustomizationUtils::IsCustomizationEquipped(customization));
    toggle.SetContent(CustomizationContent(customization));
    toggle.m_onValueChanged.Add(
        [this, item, isLocked, &toggle](bool isOn)
        {
            if (isLocked)
                toggle.SetIsOnWithoutNotify(false);
            if (isOn)
                (isLocked ? m_onLockedPress : m_onButtonPress).Raise(item);
        });
}

void CustomizationScrollGridProvider::PopUp(UI::ScrollGridObject& object, int itemIndex) const
{
    Engine::Transform& transform = object.GetTransform();
    Engine::Tween::KillAll(transform);
    transform.SetLocalScale(m_hasLoaded ? Engine::Vector3::One : Engine::Vector3());
    if (!m_hasLoaded)
        Engine::ScaleTo(transform, Engine::Vector3::One, m_animationTime)
            .SetDelay(m_animationDelay * float(itemIndex))
            .SetEase(Engine::Ease::OutBack);
}

void CustomizationTab::Describe(Engine::TypeBuilder<CustomizationTab>& type)
{
    type.Base<Engine::Component>();
    type.Field<&CustomizationTab::m_type>("Type");
    type.Field<&CustomizationTab::m_toggleGroup>("ToggleGroup");
    type.Field<&CustomizationTab::m_grid>("Grid");
    type.Field<&CustomizationTab::m_container>("Container");
    type.Field<&CustomizationTab::m_buttonContainer>("ButtonContainer");
}

} // namespace Game
