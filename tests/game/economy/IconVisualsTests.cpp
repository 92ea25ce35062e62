#include "game/economy/IconVisualsData.h"
#include "tests/game/economy/EconomyFixture.h"

using namespace Game;

using IconVisualsTest = EconomyFixture;

TEST_F(IconVisualsTest, FindsTheFirstIconOfANumber)
{
    Engine::Texture& texture = Engine::Texture::Create(Engine::Image(1, 1));
    Engine::Sprite& coin = Engine::Sprite::Create(texture);
    Engine::Sprite& wings = Engine::Sprite::Create(texture);
    Engine::Sprite& shadow = Engine::Sprite::Create(texture);
    auto& icons = Engine::Asset::Create<IconVisualsData>();
    icons.m_currencyTextures = {{0, &coin}, {0, &wings}};
    icons.m_boostTextures = {{2, &wings}};
    icons.m_shieldFlourishTextures = {{1, &coin, &shadow}};
    EXPECT_EQ(icons.GetSpriteFromPrizeType(PrizeType::SoftCurrency, 5, 5), &coin);
    EXPECT_EQ(icons.GetSpriteFromPrizeType(PrizeType::Boost, 2, -1), &wings);
    EXPECT_EQ(icons.GetSpriteFromPrizeType(PrizeType::Boost, 1, -1), nullptr);
    EXPECT_EQ(icons.GetSpriteFromPrizeType(PrizeType::Customisation, 2, -1), nullptr);
    EXPECT_EQ(icons.GetShieldFlourish(1).m_shadow, &shadow);
    EXPECT_EQ(icons.GetShieldFlourish(2).m_flourish, nullptr);
}
