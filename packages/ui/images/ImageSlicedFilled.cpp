#include "packages/ui/images/ImageSlicedFilled.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<ImageSlicedFilled> s_type;

constexpr float LeastAmount = 0.001F;

} // namespace

void ImageSlicedFilled::Describe(Engine::TypeBuilder<ImageSlicedFilled>& type)
{
    type.Base<SpriteGraphic>();
    type.Field<&ImageSlicedFilled::m_fillDirection>("m_FillDirection");
    type.Field<&ImageSlicedFilled::m_fillAmount>("m_FillAmount");
    type.Field<&ImageSlicedFilled::m_fillCenter>("m_FillCenter");
    type.Field<&ImageSlicedFilled::m_pixelsPerUnitMultiplier>("m_PixelsPerUnitMultiplier");
}

void ImageSlicedFilled::SetFillAmount(float amount)
{
    amount = std::clamp(amount, 0.0F, 1.0F);
    if (std::exchange(m_fillAmount, amount) != amount)
        SetVerticesDirty();
}

void ImageSlicedFilled::SetFillDirection(FillDirection direction)
{
    if (std::exchange(m_fillDirection, direction) != direction)
        SetVerticesDirty();
}

void ImageSlicedFilled::SetFillCenter(bool fill)
{
    if (std::exchange(m_fillCenter, fill) != fill)
        SetVerticesDirty();
}

void ImageSlicedFilled::OnPopulateMesh(Engine::Mesh& mesh)
{
    if (!ActiveSprite())
        return SpriteGraphic::OnPopulateMesh(mesh);
    if (m_fillAmount < LeastAmount)
        return;
    if (!HasBorder())
        return AddFilled(mesh, DrawingDimensions(false), ActiveSprite()->OuterUV(), m_fillAmount);

    const Engine::Rect rect = GetPixelAdjustedRect();
    const Slices slices = Slice(rect, GetAdjustedBorders(ActiveSprite()->m_border * (1 / PixelsPerUnit()), rect));
    const int axis = Axis();
    const float start = slices.m_places[0][axis];
    const float size = slices.m_places[3][axis] - start;
    const float scale = size > 0 ? 1 / size : 1;
    for (std::size_t column = 0; column < 3; ++column)
        for (std::size_t row = 0; row < 3; ++row)
        {
            if (!m_fillCenter && column == 1 && row == 1)
                continue;
            // The part of the whole way that lies in this slice.
            const std::size_t line = axis == 0 ? column : row;
            float from = scale * (slices.m_places[line][axis] - start);
            float to = scale * (slices.m_places[line + 1][axis] - start);
            if (GrowsBackwards())
            {
                std::swap(from, to);
                from = 1 - from;
                to = 1 - to;
            }
            if (from < m_fillAmount)
                AddFilled(
                    mesh, slices.PlaceOf(column, row), slices.UVOf(column, row), (m_fillAmount - from) / (to - from));
        }
}

void ImageSlicedFilled::AddFilled(Engine::Mesh& mesh, Engine::Rect place, Engine::Vector4 uv, float amount) const
{
    if (amount < 1)
        switch (m_fillDirection)
        {
        case FillDirection::Right:
            place.width *= amount;
            uv.z = Engine::Lerp(uv.x, uv.z, amount);
            break;
        case FillDirection::Left:
            place.x = place.XMax() - place.width * amount;
            place.width *= amount;
            uv.x = Engine::Lerp(uv.z, uv.x, amount);
            break;
        case FillDirection::Up:
            place.height *= amount;
            uv.w = Engine::Lerp(uv.y, uv.w, amount);
            break;
        case FillDirection::Down:
            place.y = place.YMax() - place.height * amount;
            place.height *= amount;
            uv.y = Engine::Lerp(uv.w, uv.y, amount);
            break;
        }
    AddQuad(mesh, place, uv, ToColour32(GetColour()));
}

bool ImageSlicedFilled::IsShownAt(Engine::Vector2 place) const
{
    const float way = place[Axis()];
    return (GrowsBackwards() ? 1 - way : way) <= m_fillAmount;
}

} // namespace UI
