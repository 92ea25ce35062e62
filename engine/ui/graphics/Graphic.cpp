#include "engine/ui/graphics/Graphic.h"

#include "engine/context/Context.h"
#include "engine/objects/Cast.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/IRaycastFilter.h"
#include "engine/ui/canvas/ScreenPoints.h"
#include "engine/ui/graphics/Modifiers.h"
#include "engine/ui/layout/LayoutRebuilder.h"

namespace Engine
{

namespace
{

const ApplicationState<Ref<Material>> s_defaultMaterial;

// Calls for each running component of a kind on an object.
template<class T, class F>
void ForEach(const GameObject& object, F&& call)
{
    for (Component* component : object.Components())
        if (component->IsActiveAndEnabled())
            if (T* match = QuickCast<T>(*component))
                call(*match);
}

} // namespace

void Graphic::Describe(TypeBuilder<Graphic>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<&Graphic::m_material, &Graphic::m_colour, &Graphic::m_raycastTarget>();
}

void Graphic::SetColour(const Colour& colour)
{
    if (m_colour == colour)
        return;
    m_colour = colour;
    SetVerticesDirty();
}

Canvas* Graphic::GetCanvas() const
{
    return Canvas::Of(GetTransform());
}

CanvasRenderer& Graphic::GetRenderer()
{
    if (!m_renderer)
        m_renderer = GetComponent<CanvasRenderer>();
    if (!m_renderer)
        m_renderer = &GetGameObject().AddComponent<CanvasRenderer>();
    return *m_renderer;
}

// ---- What is out of date -------------------------------------------------------------------------------------------

void Graphic::SetAllDirty()
{
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}

void Graphic::SetLayoutDirty()
{
    if (!IsActiveAndEnabled())
        return;
    LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
    m_layoutDirtied.Raise();
}

void Graphic::SetVerticesDirty()
{
    if (!IsActiveAndEnabled())
        return;
    m_verticesDirty = true;
    CanvasUpdateRegistry::Current().RegisterForGraphicRebuild(*this);
    m_verticesDirtied.Raise();
}

void Graphic::SetMaterialDirty()
{
    if (!IsActiveAndEnabled())
        return;
    m_materialDirty = true;
    CanvasUpdateRegistry::Current().RegisterForGraphicRebuild(*this);
    m_materialDirtied.Raise();
}

void Graphic::OnEnable()
{
    SetAllDirty();
}

void Graphic::OnDisable()
{
    CanvasUpdateRegistry::Current().Unregister(*this);
    if (m_renderer)
        m_renderer->Clear();
    LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
}

void Graphic::OnRectTransformDimensionsChange()
{
    SetVerticesDirty();
    SetLayoutDirty();
}

void Graphic::OnCanvasHierarchyChanged()
{
    SetAllDirty();
}

void Graphic::OnAnimationApplied()
{
    SetAllDirty();
}

// ---- Making it anew ------------------------------------------------------------------------------------------------

void Graphic::Rebuild(CanvasUpdate stage)
{
    if (stage != CanvasUpdate::PreRender || !IsActiveAndEnabled())
        return;
    if (std::exchange(m_verticesDirty, false))
        UpdateGeometry();
    if (std::exchange(m_materialDirty, false))
        UpdateMaterial();
}

void Graphic::UpdateGeometry()
{
    Mesh& mesh = GetRenderer().ChangeMesh();
    const Vector2 size = GetRectTransform().Size();
    if (size.x < 0 || size.y < 0)
        return;
    OnPopulateMesh(mesh);
    ForEach<IMeshModifier>(GetGameObject(), [&](IMeshModifier& modifier) { modifier.ModifyMesh(mesh); });
}

void Graphic::OnPopulateMesh(Mesh& mesh)
{
    AddQuad(mesh, GetPixelAdjustedRect(), {0, 0, 1, 1}, ToColour32(m_colour));
}

void AddQuad(Mesh& mesh, const Rect& rect, const Vector4& uv, Colour32 colour)
{
    const auto corner = [&](float x, float y, float u, float v)
    {
        Vertex vertex;
        vertex.m_position = {x, y, 0};
        vertex.m_colour = colour;
        vertex.m_uv = {u, v};
        return vertex;
    };
    mesh.AddQuad(
        {corner(rect.x, rect.y, uv.x, uv.y), corner(rect.x, rect.YMax(), uv.x, uv.w),
         corner(rect.XMax(), rect.YMax(), uv.z, uv.w), corner(rect.XMax(), rect.y, uv.z, uv.y)});
}

Material& Graphic::DefaultMaterial()
{
    if (!*s_defaultMaterial)
        *s_defaultMaterial = &Material::Create(*Shader::Find("UI/Default"));
    return **s_defaultMaterial;
}

Material* Graphic::GetMaterial()
{
    return m_material ? m_material.Get() : &DefaultMaterial();
}

void Graphic::SetMaterial(Material* material)
{
    if (m_material.Get() == material)
        return;
    m_material = material;
    SetMaterialDirty();
}

Material* Graphic::MaterialForRendering()
{
    Material* material = GetMaterial();
    ForEach<IMaterialModifier>(
        GetGameObject(), [&](IMaterialModifier& modifier) { material = modifier.GetModifiedMaterial(material); });
    return material;
}

void Graphic::UpdateMaterial()
{
    CanvasRenderer& renderer = GetRenderer();
    renderer.SetMaterialCount(1);
    renderer.SetMaterial(MaterialForRendering());
    renderer.SetTexture(MainTexture());
}

void Graphic::CrossFadeColour(const Colour& target, float seconds, bool ignoreTimeScale)
{
    m_fade.Kill();
    CanvasRenderer& renderer = GetRenderer();
    if (seconds <= 0)
        renderer.SetColour(target);
    else if (renderer.GetColour() != target)
        m_fade = Tween::To(renderer, &CanvasRenderer::GetColour, &CanvasRenderer::SetColour, target, seconds)
                     .SetEase(Ease::Linear)
                     .IgnoreTimeScale(ignoreTimeScale);
}

// ---- Pointers ------------------------------------------------------------------------------------------------------

bool Graphic::TakesPointerAt(Vector2 screenPoint, const Camera* camera) const
{
    if (!m_raycastTarget || !IsActiveAndEnabled() || !CanvasGroup::AllowRaycasts(GetRectTransform()) ||
        !RectangleContainsScreenPoint(GetRectTransform(), screenPoint, camera))
        return false;
    bool passes = true;
    for (const GameObject* object = &GetGameObject(); object && passes; object = object->Parent())
        ForEach<IRaycastFilter>(
            *object,
            [&](IRaycastFilter& filter) { passes = passes && filter.IsRaycastLocationValid(screenPoint, camera); });
    return passes;
}

// ---- Whole pixels --------------------------------------------------------------------------------------------------

Vector2 Graphic::PixelAdjustPoint(Vector2 point) const
{
    const Canvas* canvas = GetCanvas();
    if (!canvas || !canvas->RootCanvas().m_pixelPerfect || canvas->ScaleFactor() == 0)
        return point;
    const Canvas& root = canvas->RootCanvas();
    const float scale = root.ScaleFactor();
    const Rect screen = root.GetRectTransform().GetRect();
    const Matrix toRoot = root.GetTransform().WorldToLocal() * GetTransform().LocalToWorld();

    // Pixels are counted from the canvas's corner.
    Vector3 place = Engine::TransformPoint(toRoot, {point.x, point.y, 0});
    place.x = std::round((place.x - screen.x) * scale) / scale + screen.x;
    place.y = std::round((place.y - screen.y) * scale) / scale + screen.y;
    const Vector3 adjusted = Engine::TransformPoint(Inverse(toRoot), place);
    return {adjusted.x, adjusted.y};
}

Rect Graphic::GetPixelAdjustedRect() const
{
    const Rect rect = GetRectTransform().GetRect();
    const Vector2 min = PixelAdjustPoint({rect.x, rect.y});
    const Vector2 max = PixelAdjustPoint({rect.XMax(), rect.YMax()});
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

} // namespace Engine
