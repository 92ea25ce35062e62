#include "packages/ui/masks/SoftMask.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectMask2D.h"
#include "engine/ui/graphics/Graphic.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

using Engine::Vector2;
using Engine::Vector4;

namespace
{

const Engine::RegisteredType<SoftMask> s_type;

Vector4 Corners(const Engine::Rect& rect)
{
    return {rect.x, rect.y, rect.XMax(), rect.YMax()};
}

Vector4 Inset(const Vector4& rect, const Vector4& sides)
{
    return {rect.x + sides.x, rect.y + sides.y, rect.z - sides.z, rect.w - sides.w};
}

std::string_view TagOf(const Engine::Material& material)
{
    return material.GetShader() ? material.GetShader()->Tag("SoftMaskMaterial") : "";
}

// Down to what fits into a length.
void Fit(float& first, float& last, float length)
{
    const float sum = first + last;
    if (sum <= length || sum == 0)
        return;
    first *= length / sum;
    last *= length / sum;
}

} // namespace

void SoftMask::Describe(Engine::TypeBuilder<SoftMask>& type)
{
    type.Base<Engine::UIBehaviour>();
    type.Fields<
        &SoftMask::m_source, &SoftMask::m_separateMask, &SoftMask::m_sprite, &SoftMask::m_spriteBorderMode,
        &SoftMask::m_texture, &SoftMask::m_textureUVRect, &SoftMask::m_invertOutsides, &SoftMask::m_preserveAspect>();
}

void SoftMask::SetSprite(Engine::Sprite* sprite)
{
    m_source = MaskSource::Sprite;
    m_sprite = sprite;
    m_texture = nullptr;
}

void SoftMask::SetTexture(Engine::Texture* texture)
{
    m_source = MaskSource::Texture;
    m_texture = texture;
    m_sprite = nullptr;
}

// ---- Who is masked -------------------------------------------------------------------------------------------------

void SoftMask::OnEnable()
{
    m_willRender = {Engine::Canvas::WillRenderCanvases(), [this] { UpdateMaterials(); }};
    SetRectMaskEnabled(true);
    InvalidateSoftMaskables();
}

void SoftMask::OnDisable()
{
    m_willRender.Reset();
    for (const Replacement& replacement : m_replacements)
        if (replacement.m_material != replacement.m_baseMaterial)
            Engine::DestroyImmediate(replacement.m_material.Get());
    m_replacements.clear();
    SetRectMaskEnabled(false);
    InvalidateSoftMaskables();
}

void SoftMask::InvalidateSoftMaskables() const
{
    for (SoftMaskable* maskable : GetGameObject().GetComponentsInChildren<SoftMaskable>())
        maskable->Invalidate();
}

// What is cut on the same object needs no drawing outside. An inverted mask shows just that.
void SoftMask::SetRectMaskEnabled(bool enabled) const
{
    if (auto* clipper = GetComponent<Engine::RectMask2D>(); clipper && !m_invertOutsides)
        clipper->SetEnabled(enabled);
}

bool SoftMask::IsMaskingEnabled() const
{
    return IsActiveAndEnabled() && Engine::Canvas::Of(GetTransform());
}

SoftMask* SoftMask::Of(const Engine::GameObject& object)
{
    for (const Engine::GameObject* place = &object; place; place = place->Parent())
        if (auto* mask = place->GetComponent<SoftMask>(); mask && mask->IsMaskingEnabled())
            return mask;
    return nullptr;
}

// ---- What the shader knows -----------------------------------------------------------------------------------------

SoftMask::Parameters SoftMask::CalculateParameters() const
{
    const Engine::RectTransform& place = MaskTransform();
    const Engine::Canvas& root = Engine::Canvas::Of(GetTransform())->RootCanvas();
    Parameters parameters;
    parameters.m_invertOutsides = m_invertOutsides ? 1 : 0;
    parameters.m_fromCanvas = place.WorldToLocal() * root.GetTransform().LocalToWorld();
    parameters.m_rect = Corners(place.GetRect());
    if (m_source == MaskSource::Sprite && m_sprite)
        AddSprite(parameters, *m_sprite);
    else if (m_source == MaskSource::Texture && m_texture)
    {
        parameters.m_texture = m_texture;
        parameters.m_uvRect = Corners(m_textureUVRect);
    }
    if (!parameters.m_texture)
        parameters.m_texture = &Engine::Texture::White();
    return parameters;
}

void SoftMask::AddSprite(Parameters& parameters, const Engine::Sprite& sprite) const
{
    parameters.m_texture = sprite.m_texture;
    parameters.m_uvRect = sprite.OuterUV();
    const Vector4 whole = parameters.m_rect;
    const Vector2 size{whole.z - whole.x, whole.w - whole.y};
    if (m_spriteBorderMode == BorderMode::Simple)
    {
        Vector4 rect = whole;
        const Vector2 pixels = sprite.Size();
        if (m_preserveAspect && pixels.x > 0 && pixels.y > 0)
        {
            const float scale = std::min(size.x / pixels.x, size.y / pixels.y) / 2;
            const Vector2 middle{(whole.x + whole.z) / 2, (whole.y + whole.w) / 2};
            rect = {
                middle.x - pixels.x * scale, middle.y - pixels.y * scale, middle.x + pixels.x * scale,
                middle.y + pixels.y * scale};
        }
        const Vector2 scale{(rect.z - rect.x) / pixels.x, (rect.w - rect.y) / pixels.y};
        const Vector4& padding = sprite.m_padding;
        parameters.m_rect =
            Inset(rect, {padding.x * scale.x, padding.y * scale.y, padding.z * scale.x, padding.w * scale.y});
        return;
    }

    const float unitsPerPixel = Engine::Canvas::Of(GetTransform())->ReferencePixelsPerUnit() / sprite.m_pixelsPerUnit;
    Vector4 border = sprite.m_border * unitsPerPixel;
    Fit(border.x, border.z, size.x);
    Fit(border.y, border.w, size.y);
    parameters.m_borderMode = float(m_spriteBorderMode);
    parameters.m_rect = Inset(whole, sprite.m_padding * unitsPerPixel);
    parameters.m_borderRect = Inset(whole, border);
    parameters.m_borderUVRect = sprite.InnerUV();
    if (m_spriteBorderMode != BorderMode::Tiled)
        return;
    const Vector2 middle = (sprite.Size() - sprite.MinSize()) * unitsPerPixel;
    const Vector4& inner = parameters.m_borderRect;
    parameters.m_repeat = {(inner.z - inner.x) / middle.x, (inner.w - inner.y) / middle.y, 0, 0};
}

void SoftMask::CalculateChain()
{
    m_chain.clear();
    for (const SoftMask* mask = this; mask && m_chain.size() < MaxNestedDepth;)
    {
        m_chain.push_back(mask->CalculateParameters());
        const Engine::GameObject* above = mask->GetGameObject().Parent();
        mask = above ? Of(*above) : nullptr;
    }
}

// ---- Materials -----------------------------------------------------------------------------------------------------

Engine::Material* SoftMask::GetMaterialReplacement(Engine::Material& baseMaterial)
{
    std::erase_if(
        m_replacements,
        [](const Replacement& replacement)
        {
            if (!replacement.m_baseMaterial && replacement.m_material)
                Engine::DestroyImmediate(replacement.m_material.Get());
            return !replacement.m_baseMaterial;
        });
    const auto known = std::ranges::find(m_replacements, Engine::Ref(&baseMaterial), &Replacement::m_baseMaterial);
    if (known != m_replacements.end())
        return known->m_material.Get();

    const std::string_view tag = TagOf(baseMaterial);
    Engine::Material* material = nullptr;
    if (tag == "Auto")
        material = &Engine::Material::Create(baseMaterial);
    else if (tag == "Manual")
        material = &baseMaterial;
    else if (!tag.empty())
        throw std::invalid_argument("Unknown value for shader tag SoftMaskMaterial: " + std::string(tag));
    else if (auto* shader = SoftMaskConfig::Instance().FindReplacementShader(baseMaterial.GetShader()))
    {
        material = &Engine::Material::Create(*shader);
        material->CopyPropertiesFrom(baseMaterial);
    }
    m_replacements.push_back({&baseMaterial, material});
    if (material)
    {
        CalculateChain();
        Write(*material);
    }
    return material;
}

bool SoftMask::IsValidShader(const Engine::Material& material)
{
    return !TagOf(material).empty() || SoftMaskConfig::Instance().FindReplacementShader(material.GetShader());
}

// Whatever has moved or changed shows in the parameters.
void SoftMask::UpdateMaterials()
{
    if (m_replacements.empty() || !IsMaskingEnabled())
        return;
    std::swap(m_chain, m_lastChain);
    CalculateChain();
    if (m_chain == m_lastChain)
        return;
    for (const Replacement& replacement : m_replacements)
        if (replacement.m_material)
            Write(*replacement.m_material);
}

void SoftMask::Write(Engine::Material& material) const
{
    static constexpr Engine::PropertyName Textures[MaxNestedDepth] = {
        "_SoftMask0", "_SoftMask1", "_SoftMask2", "_SoftMask3"};
    for (std::size_t i = 0; i < m_chain.size(); ++i)
        material.Set(Textures[i], m_chain[i].m_texture.Get());
    material.Set("_SoftMask_Count", float(m_chain.size()));

    const auto set = [&]<class T>(Engine::PropertyName name, T Parameters::*member)
    {
        std::array<T, MaxNestedDepth> values{};
        std::ranges::transform(m_chain, values.begin(), member);
        material.Set(name, std::span<const T>(values));
    };
    set("_SoftMask_BorderMode", &Parameters::m_borderMode);
    set("_SoftMask_InvertOutsides", &Parameters::m_invertOutsides);
    set("_SoftMask_WorldToMask", &Parameters::m_fromCanvas);
    set("_SoftMask_Rect", &Parameters::m_rect);
    set("_SoftMask_UVRect", &Parameters::m_uvRect);
    set("_SoftMask_BorderRect", &Parameters::m_borderRect);
    set("_SoftMask_BorderUVRect", &Parameters::m_borderUVRect);
    set("_SoftMask_Repeat", &Parameters::m_repeat);
}

} // namespace UI
