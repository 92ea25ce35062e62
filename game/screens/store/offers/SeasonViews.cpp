#include "game/screens/store/offers/SeasonViews.h"

#include "engine/objects/Values.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"
#include "game/offers/OfferInstance.h"
#include "packages/core/text/StringUtils.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

using Season = SeasonConfig::Season;

namespace
{
const Engine::RegisteredType<SeasonalOfferComposite> s_composite;
const Engine::RegisteredType<SeasonalImageComponent> s_image;
const Engine::RegisteredType<SeasonalColorComponent> s_colour;
const Engine::RegisteredType<SeasonalStringComponent> s_string;
} // namespace

void SeasonalOfferComposite::Show(const OfferInstance& offer)
{
    Show(Engine::EnumFromText<Season>(offer.StoreProductID()).value_or(Season::None));
}

void SeasonalImageComponent::Show(const Season& season)
{
    GetComponent<Engine::UIImage>()->SetSprite(RIROPopup::Of(*this).Game().m_icons.GetSpriteFromOfferID(int(season)));
}

void SeasonalColorComponent::Show(const Season& season)
{
    const auto found = std::ranges::find(m_images, season, &SeasonalColor::m_season);
    if (found != m_images.end())
        GetComponent<Engine::UIImage>()->SetColour(found->m_color);
}

void SeasonalStringComponent::Show(const Season& season)
{
    if (season != Season::None)
        GetComponent<UI::LocaliseTextBase>()->SetKey(
            Engine::Format(m_key, Core::StringUtils::ToLower(Engine::EnumToText(season))));
}

void SeasonalColorComponent::SeasonalColor::Visit(Engine::Archive& archive)
{
    archive.Field("Season", m_season);
    archive.Field("Color", m_color);
}

void SeasonalColorComponent::Describe(Engine::TypeBuilder<SeasonalColorComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SeasonalColorComponent::m_images>();
}

void SeasonalStringComponent::Describe(Engine::TypeBuilder<SeasonalStringComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SeasonalStringComponent::m_key>();
}

} // namespace Game
