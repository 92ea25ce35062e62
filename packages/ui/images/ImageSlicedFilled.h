#pragma once

#include "engine/ui/graphics/SpriteGraphic.h"

namespace UI
{

// A sliced sprite of which only a part shows, from one edge on: a bar that grows while its ends keep their shape.
class ImageSlicedFilled : public Engine::SpriteGraphic
{
public:
    enum class FillDirection
    {
        Right, // From the left edge to the right one, and so on.
        Left,
        Up,
        Down
    };

    float FillAmount() const { return m_fillAmount; }
    // From 0 to 1.
    void SetFillAmount(float amount);
    void SetFillDirection(FillDirection direction);
    // Whether there is something within the borders.
    void SetFillCenter(bool fill);
    // More makes the borders smaller. Counts from the next change on.
    void SetPixelsPerUnitMultiplier(float multiplier) { m_pixelsPerUnitMultiplier = std::max(multiplier, 0.01F); }

    float PixelsPerUnit() const override { return SpriteGraphic::PixelsPerUnit() * m_pixelsPerUnitMultiplier; }
    static void Describe(Engine::TypeBuilder<ImageSlicedFilled>& type);

protected:
    void OnPopulateMesh(Engine::Mesh& mesh) override;
    bool IsSliced() const override { return true; }
    bool IsShownAt(Engine::Vector2 place) const override;

private:
    int Axis() const { return int(m_fillDirection) / 2; }
    bool GrowsBackwards() const { return int(m_fillDirection) % 2 == 1; }
    void AddFilled(Engine::Mesh& mesh, Engine::Rect place, Engine::Vector4 uv, float amount) const;

    FillDirection m_fillDirection = FillDirection::Right;
    float m_fillAmount = 1;
    bool m_fillCenter = true;
    float m_pixelsPerUnitMultiplier = 1;
};
constexpr auto EnumNames(ImageSlicedFilled::FillDirection)
{
    return Engine::NamesBetween<ImageSlicedFilled::FillDirection::Right, ImageSlicedFilled::FillDirection::Down>();
}

} // namespace UI
