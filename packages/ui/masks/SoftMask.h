#pragma once

#include "engine/events/Event.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/graphics/Modifiers.h"

namespace UI
{

// Makes the graphics below it as clear as its picture is, so that they fade out instead of being cut. They have a
// SoftMaskable each. Masks lie within each other; the four innermost ones count.
class SoftMask : public Engine::UIBehaviour
{
public:
    static constexpr std::size_t MaxNestedDepth = 4;

    enum class MaskSource
    {
        Sprite, // Without a picture the whole rectangle shows.
        Texture
    };
    enum class BorderMode
    {
        Simple,
        Sliced,
        Tiled // As sliced, but the middle is repeated.
    };

    // Another picture takes the place of the last one, of whatever kind.
    void SetSprite(Engine::Sprite* sprite);
    void SetTexture(Engine::Texture* texture);
    BorderMode m_spriteBorderMode = BorderMode::Simple;
    Engine::Rect m_textureUVRect{0, 0, 1, 1}; // The part of the texture that shows.
    bool m_preserveAspect = false;            // Keeps a simple sprite's shape.
    // The rectangle that the picture covers; none for the mask's own.
    Engine::Ref<Engine::RectTransform> m_separateMask;
    // Hides what it would show, and shows what it would hide.
    bool m_invertOutsides = false;

    // Whether it counts: enabled, on a canvas that is.
    bool IsMaskingEnabled() const;
    // The innermost one that counts, on an object or above it.
    static SoftMask* Of(const Engine::GameObject& object);

    // The look of a material under this mask and those above; none for a shader that can't be masked. All graphics of
    // one material share it. It goes when the mask is disabled.
    Engine::Material* GetMaterialReplacement(Engine::Material& baseMaterial);
    // Whether a material can be masked.
    static bool IsValidShader(const Engine::Material& material);

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<SoftMask>& type);

private:
    // What the shader knows of one mask. Rectangles run from their lower left corner to the upper right one.
    struct Parameters
    {
        Engine::Ref<Engine::Texture> m_texture;
        float m_borderMode = 0;
        float m_invertOutsides = 0;
        Engine::Matrix m_fromCanvas;
        Engine::Vector4 m_rect;
        Engine::Vector4 m_uvRect{0, 0, 1, 1};
        Engine::Vector4 m_borderRect;
        Engine::Vector4 m_borderUVRect;
        Engine::Vector4 m_repeat{1, 1, 0, 0};

        bool operator==(const Parameters&) const = default;
    };
    struct Replacement
    {
        Engine::Ref<Engine::Material> m_baseMaterial;
        Engine::Ref<Engine::Material> m_material;
    };

    Engine::RectTransform& MaskTransform() const { return m_separateMask ? *m_separateMask : GetRectTransform(); }
    Parameters CalculateParameters() const;
    void AddSprite(Parameters& parameters, const Engine::Sprite& sprite) const;
    void CalculateChain();
    void UpdateMaterials();
    void Write(Engine::Material& material) const;
    void InvalidateSoftMaskables() const;
    void SetRectMaskEnabled(bool enabled) const;

    MaskSource m_source = MaskSource::Sprite;
    Engine::Ref<Engine::Sprite> m_sprite;
    Engine::Ref<Engine::Texture> m_texture;

    std::vector<Replacement> m_replacements;
    std::vector<Parameters> m_chain; // Its own, then those of the masks above; as the materials have them.
    std::vector<Parameters> m_lastChain;
    Engine::Subscription<> m_willRender;
};
constexpr auto EnumNames(SoftMask::MaskSource)
{
    return Engine::NamesBetween<SoftMask::MaskSource::Sprite, SoftMask::MaskSource::Texture>();
}
constexpr auto EnumNames(SoftMask::BorderMode)
{
    return Engine::NamesBetween<SoftMask::BorderMode::Simple, SoftMask::BorderMode::Tiled>();
}

// Lets soft masks above it fade the graphic on its object. Stands behind the graphic.
class SoftMaskable : public Engine::UIBehaviour, public Engine::IMaterialModifier
{
public:
    void Invalidate();

    Engine::Material* GetModifiedMaterial(Engine::Material* baseMaterial) override;
    void OnEnable() override { Invalidate(); }
    void OnDisable() override { Invalidate(); }
    void OnParentChanged() override { Invalidate(); }
    static void Describe(Engine::TypeBuilder<SoftMaskable>& type) { type.Base<UIBehaviour>(); }

private:
    bool m_shaderNotSupported = false; // The log says it once.
};

// Which shader draws in place of one that can't be masked.
class SoftMaskConfig : public Engine::Asset
{
public:
    // The one among the built-in resources; without it one for the interface's own shader.
    static SoftMaskConfig& Instance();

    struct ShaderReplacement
    {
        Engine::ShaderReference m_original;
        Engine::ShaderReference m_replacement;

        void Visit(Engine::Archive& archive);
    };
    std::vector<ShaderReplacement> m_shaderReplacements;
    // In place of the shader's last one. Nothing happens when one of them is missing.
    void AddReplacementPair(Engine::Shader* shader, Engine::Shader* replacement);

    Engine::Shader* FindReplacementShader(const Engine::Shader* shader) const;
    static void Describe(Engine::TypeBuilder<SoftMaskConfig>& type);
};

} // namespace UI
