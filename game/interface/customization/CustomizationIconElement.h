#pragma once

#include "engine/async/Task.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/interface/customization/ACustomizationElement.h"
#include "packages/assetbundles/BundleResourceField.h"

namespace Game
{

// Shows the item's icon as soon as it is loaded. Whichever item it was told last wins, however long the others' take.
class CustomizationIconElement : public ACustomizationElement
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationIconElement>& type);

protected:
    void DisplayContent(Customization item) override;

private:
    static constexpr std::int32_t NONE = -1;

    Engine::Task<> LoadIconFromAssetBundle(AssetBundles::SpriteResourceField icon);
    void ShowIcon(Engine::Sprite* icon) const;

    std::vector<Engine::Ref<Engine::UIImage>> m_images;
    Engine::Ref<Engine::GameObject> m_loadingIcon;
    Engine::Ref<Engine::GameObject> m_plainStripes; // Stay white on the plain ball, whatever its colour.

    std::int32_t m_iconHash = NONE; // Of the icon that shows, or is to come.
};

} // namespace Game
