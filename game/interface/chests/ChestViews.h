#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "game/economy/ChestInfo.h"
#include "packages/ui/composites/AInformationComposite.h"

// What several screens show of a chest.
namespace Game
{

class ChestInformationComposite : public UI::AInformationComposite<ChestInformationComposite, ChestInfo>
{
public:
    static void Describe(Engine::TypeBuilder<ChestInformationComposite>& type) { type.Base<Engine::Component>(); }
};

// Gives an image the look of the chest's kind. The player's own chests and free ones look alike.
class ChestTypeIconSwapComponent : public Engine::Component, public UI::IInformationView<ChestInfo>
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestTypeIconSwapComponent>& type);

private:
    Engine::Sprite* SpriteOf(const ChestInfo& chest) const;

    // One that is missing leaves the image as it is.
    Engine::Ref<Engine::Sprite> m_bronzeChestSprite;
    Engine::Ref<Engine::Sprite> m_silverChestSprite;
    Engine::Ref<Engine::Sprite> m_goldChestSprite;
    Engine::Ref<Engine::Sprite> m_freeChestSprite;
    Engine::Ref<Engine::UIImage> m_image;
};

} // namespace Game
