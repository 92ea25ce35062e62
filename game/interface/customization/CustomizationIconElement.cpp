/*
 * Shows the icon of a customization item, whose sprite is loaded asynchronously from an asset
 * bundle. DisplayContent notes the hash of the wanted icon in m_iconHash, empties the images and
 * starts the load. When the load is done, the coroutine compares its own hash with m_iconHash and
 * drops a sprite that is no longer wanted.
 */
#include "game/interface/customization/CustomizationIconElement.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/VisualDataManager.h"
#include "game/utils/BallHelpers.h"
#include "packages/assetbundles/BundleResourceFieldScope.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<CustomizationIconElement> s_type;
} // namespace

void CustomizationIconElement::DisplayContent(Customization item)
{
    const AVisualDefinition* definition = GetDefinition(item);
    const std::int32_t hash = definition ? definition->m_iconResource.GetHashCode() : NONE;
    // The same icon already shows or is on its way, so nothing is loaded twice. NONE doesn't count
    // as the same: an item without a definition, or one after a failed load, goes through
    // everything again.
    if (hash == m_iconHash && hash != NONE)
        return;
    // Has to be set before the load starts, because the coroutine compares with it once it
    // resumes.
    m_iconHash = hash;
    ShowIcon(nullptr);
    // The plain ball's picture is white, for any player's colour. Here it is the first one's, as in the menu.
    const bool isPlainBall = item.m_type == CustomizationType::Balls && item.m_id == Customization::DEFAULT_ID;
    for (const auto& image : m_images)
        image->SetColour(isPlainBall ? BallHelpers::GetColorForPlayer(1) : Engine::Colour());
    if (m_plainStripes)
        m_plainStripes->SetActive(isPlainBall);
    if (definition)
        LoadIconFromAssetBundle(definition->m_iconResource).Forget();
}

// Takes the field by value, so that the coroutine has its own copy after the caller has returned.
Engine::Task<> CustomizationIconElement::LoadIconFromAssetBundle(AssetBundles::SpriteResourceField icon)
{
    Engine::Sprite* sprite = nullptr;
    AssetBundles::BundleResourceFieldScope scope;
    scope.AddBundleResourceField(icon, [&sprite](Engine::Sprite* loaded) { sprite = loaded; });
    co_await scope.LoadPendingBundleResourceFields();
    if (icon.GetHashCode() != m_iconHash)
        co_return;
    if (sprite)
        ShowIcon(sprite);
    else
        m_iconHash = NONE; // The next time tries again.
}

// None while it loads.
void CustomizationIconElement::ShowIcon(Engine::Sprite* icon) const
{
    for (const Engine::Ref<Engine::UIImage>& image : m_images)
    {
        image->SetSprite(icon);
        image->GetGameObject().SetActive(icon != nullptr);
    }
    if (m_loadingIcon)
        m_loadingIcon->SetActive(icon == nullptr);
}

void CustomizationIconElement::Describe(Engine::TypeBuilder<CustomizationIconElement>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CustomizationIconElement::m_images, &CustomizationIconElement::m_loadingIcon,
        &CustomizationIconElement::m_plainStripes>();
}

} // namespace Game
