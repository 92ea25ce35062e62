#include "packages/ui/layout/ImageContentFitter.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ImageContentFitter> s_type;
} // namespace

void ImageContentFitter::Describe(Engine::TypeBuilder<ImageContentFitter>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<&ImageContentFitter::m_fitMode, &ImageContentFitter::m_contentRect>();
}

void ImageContentFitter::SetContentFitMode(FitMode mode)
{
    if (std::exchange(m_fitMode, mode) != mode)
        Fit();
}

void ImageContentFitter::SetContentRect(const Engine::Rect& content)
{
    if (std::exchange(m_contentRect, content) != content)
        Fit();
}

void ImageContentFitter::OnLateUpdate()
{
    if (ParentSize() != m_fittedParentSize)
        Fit();
}

Engine::Vector2 ImageContentFitter::ParentSize() const
{
    const Engine::RectTransform* parent = GetRectTransform().ParentRect();
    return parent ? parent->Size() : Engine::Vector2();
}

void ImageContentFitter::Fit()
{
    if (!IsActiveAndEnabled())
        return;
    const Engine::Vector2 parent = m_fittedParentSize = ParentSize();
    Engine::Rect content = m_contentRect;
    if (content.width == 0)
        content.width = parent.x;
    if (content.height == 0)
        content.height = parent.y;
    if (m_fitMode == FitMode::None || content.width == 0 || content.height == 0)
        return;

    const float across = parent.x / content.width;
    const float up = parent.y / content.height;
    const float scales[] = {1, up, across, std::max(across, up), std::min(across, up)};
    const float scale = scales[int(m_fitMode)];
    GetRectTransform().SetAnchoredPosition(-(content.Min() + content.Size() / 2) * scale);
    GetRectTransform().SetLocalScale({scale, scale, 1});
}

} // namespace UI
