#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "game/economy/ChestInfo.h"
#include "packages/ui/composites/AInformationComposite.h"
#include "packages/ui/text/LocaliseText.h"

// What several screens show of a chest.
namespace Game
{

class ChestInformationComposite : public UI::AInformationComposite<ChestInformationComposite, ChestInfo>
{
public:
    static void Describe(Engine::TypeBuilder<ChestInformationComposite>& type) { type.Base<Engine::Component>(); }
};

// The next two leave the scene's own icon and name when it isn't known which chest it is.
class ChestIconComponent : public Engine::Component, public UI::IInformationView<ChestInfo>
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestIconComponent>& type);

private:
    Engine::Ref<Engine::UIImage> m_chestImage;
};

class ChestNameComponent : public Engine::Component, public UI::IInformationView<ChestInfo>
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestNameComponent>& type);

private:
    const std::string& KeyOf(const ChestInfo& chest) const;

    Engine::Ref<UI::LocaliseSmartText> m_text;
    // By ChestType.
    std::vector<std::string> m_earnableChestStrings{
        "store.chest_basic_name", "store.chest_big_name", "store.chest_huge_name"};
    std::vector<std::string> m_storeChestStrings{
        "store.coin_chest_1_name", "store.coin_chest_2_name", "store.coin_chest_3_name"};
    std::string m_freeChestString = "store.free_chest";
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
