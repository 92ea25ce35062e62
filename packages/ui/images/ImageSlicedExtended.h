#pragma once

#include "engine/ui/graphics/UIImage.h"

namespace UI
{

// A sliced sprite whose middle may keep its own size, so that a pointer or a badge on a frame isn't stretched. What is
// left of the rectangle then goes to the borders.
class ImageSlicedExtended : public Engine::UIImage
{
public:
    enum class SlicedKeepCenterSize
    {
        None,
        KeepHorizontal,
        KeepVertical,
        KeepBoth
    };

    void SetKeepCenterSize(SlicedKeepCenterSize axes) { Set(m_keepCenterSize, axes); }
    // The share of what is left that lies before the middle: on its left, and below it.
    void SetKeepCenterPositionX(float share) { Set(m_keepCenterPositionX, share); }
    void SetKeepCenterPositionY(float share) { Set(m_keepCenterPositionY, share); }

    static void Describe(Engine::TypeBuilder<ImageSlicedExtended>& type);

protected:
    Engine::Vector4 BorderIn(const Engine::Rect& rect) const override;

private:
    bool Keeps(SlicedKeepCenterSize axis) const { return (int(m_keepCenterSize) & int(axis)) != 0; }

    SlicedKeepCenterSize m_keepCenterSize = SlicedKeepCenterSize::None;
    float m_keepCenterPositionX = 0.5F;
    float m_keepCenterPositionY = 0.5F;
};
constexpr auto EnumNames(ImageSlicedExtended::SlicedKeepCenterSize)
{
    using Axes = ImageSlicedExtended::SlicedKeepCenterSize;
    return Engine::NamesBetween<Axes::None, Axes::KeepBoth>();
}

} // namespace UI
