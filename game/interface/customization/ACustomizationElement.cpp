/*
 * Leads the item of a prize to DisplayContent, and gives archives a button's item as its type and
 * ID.
 */
#include "game/interface/customization/ACustomizationElement.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationExtensions.h"

namespace Game
{

namespace
{
const UI::RegisteredContent<CustomizationContent> s_content;
const Engine::RegisteredType<CustomizationInformationComposite> s_composite;
} // namespace

void CustomizationContent::Visit(Engine::Archive& archive)
{
    archive.Field("Type", m_item.m_type);
    archive.Field("ID", m_item.m_id);
}

void ACustomizationElement::ShowPrize(const PrizeInstance& prize)
{
    // A prize without an item leaves the view showing what it did before.
    if (HasCustomization(prize))
        DisplayContent(GetCustomization(prize));
}

} // namespace Game
