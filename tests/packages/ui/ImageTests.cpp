#include "engine/graphics/Drawn.h"
#include "packages/ui/images/ImageSlicedExtended.h"
#include "packages/ui/images/ImageSlicedFilled.h"
#include "tests/engine/ui/UITest.h"

using namespace UI;
using Engine::Rect;

namespace
{

class ImageTest : public Engine::UITest
{
protected:
    template<class T>
    T& Add(const Rect& place, const Engine::Vector4& border)
    {
        auto& image = AddRect("image", place).GetGameObject().template AddComponent<T>();
        Engine::Sprite& sprite = Engine::Sprite::Create(Engine::Texture::Create(Engine::Image(100, 100)));
        sprite.m_border = border;
        image.SetSprite(&sprite);
        return image;
    }

    // Where its parts lie across, and what they show of the sprite.
    struct Part
    {
        float m_from, m_to, m_spriteFrom, m_spriteTo;
        bool operator==(const Part&) const = default;
    };
    std::vector<Part> PartsAcross()
    {
        m_application.Step();
        const auto& draws = Engine::Drawn::Current().m_canvases.at(0)->Draws();
        std::vector<Part> parts;
        for (std::size_t i = 0; !draws.empty() && i < draws[0].m_mesh->m_vertices.size(); i += 4)
        {
            const Engine::Vertex& min = draws[0].m_mesh->m_vertices[i];
            const Engine::Vertex& max = draws[0].m_mesh->m_vertices[i + 2];
            const Part part{
                std::round(min.m_position.x), std::round(max.m_position.x), std::round(min.m_uv.x * 100),
                std::round(max.m_uv.x * 100)};
            if (parts.empty() || parts.back() != part)
                parts.push_back(part);
        }
        return parts;
    }
};

} // namespace

TEST_F(ImageTest, TheMiddleOfAFrameMayKeepItsSize)
{
    auto& image = Add<ImageSlicedExtended>({0, 0, 200, 100}, {20, 20, 20, 20});
    image.SetType(Engine::UIImage::Type::Sliced);
    image.SetKeepCenterSize(ImageSlicedExtended::SlicedKeepCenterSize::KeepHorizontal);
    image.SetKeepCenterPositionX(0.25F);
    EXPECT_EQ(PartsAcross(), (std::vector<Part>{{0, 35, 0, 20}, {35, 95, 20, 80}, {95, 200, 80, 100}}));
    image.SetKeepCenterSize(ImageSlicedExtended::SlicedKeepCenterSize::KeepVertical);
    EXPECT_EQ(PartsAcross(), (std::vector<Part>{{0, 20, 0, 20}, {20, 180, 20, 80}, {180, 200, 80, 100}}));
}

TEST_F(ImageTest, BarsFillFromOneEdgeWithoutSqueezingTheirEnds)
{
    auto& image = Add<ImageSlicedFilled>({0, 0, 100, 100}, {10, 10, 10, 10});
    using Direction = ImageSlicedFilled::FillDirection;
    image.SetFillAmount(0.5F);
    EXPECT_EQ(PartsAcross(), (std::vector<Part>{{0, 10, 0, 10}, {10, 50, 10, 50}}));
    image.SetFillDirection(Direction::Left);
    EXPECT_EQ(PartsAcross(), (std::vector<Part>{{50, 90, 50, 90}, {90, 100, 90, 100}}));
    image.SetFillAmount(0.95F);
    EXPECT_EQ(PartsAcross(), (std::vector<Part>{{5, 10, 5, 10}, {10, 90, 10, 90}, {90, 100, 90, 100}}));
    image.SetFillAmount(0);
    EXPECT_EQ(PartsAcross(), std::vector<Part>());

    image.SetFillAmount(1.5F);
    EXPECT_EQ(image.FillAmount(), 1);
    image.SetPixelsPerUnitMultiplier(0);
    EXPECT_NEAR(image.PixelsPerUnit(), 0.01F, 1e-6F);
}

TEST_F(ImageTest, OnlyTheFilledPartTakesPointers)
{
    auto& image = Add<ImageSlicedFilled>({0, 0, 400, 200}, {10, 10, 10, 10});
    image.m_alphaHitTestMinimumThreshold = 0.5F;
    image.SetFillAmount(0.3F);
    m_application.Step();
    const std::vector<std::pair<ImageSlicedFilled::FillDirection, Engine::Vector2>> hits{
        {ImageSlicedFilled::FillDirection::Right, {110, 100}},
        {ImageSlicedFilled::FillDirection::Left, {290, 100}},
        {ImageSlicedFilled::FillDirection::Up, {200, 50}},
        {ImageSlicedFilled::FillDirection::Down, {200, 150}}};
    for (const auto& [direction, place] : hits)
    {
        image.SetFillDirection(direction);
        for (const auto& [other, otherPlace] : hits)
            EXPECT_EQ(Engine::EventSystem::Raycast(otherPlace).m_object != nullptr, direction == other)
                << int(direction) << int(other);
    }
}
