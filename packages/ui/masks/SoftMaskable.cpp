#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/ui/graphics/Graphic.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"
#include "packages/ui/masks/SoftMask.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<SoftMaskable> s_maskable;
const Engine::RegisteredType<SoftMaskConfig> s_config;
const Engine::ApplicationState<Engine::Ref<SoftMaskConfig>> s_instance;

// The interface's own shader, with what it shows between the masks.
constexpr std::string_view MaskedDefault = "Hidden/UI Default (Soft Masked)";
const Engine::RegisteredShader s_shader{
    MaskedDefault,
#include "packages/ui/masks/SoftMask.glsl"
};

} // namespace

void SoftMaskable::Invalidate()
{
    if (auto* graphic = GetComponent<Engine::Graphic>())
        graphic->SetMaterialDirty();
}

Engine::Material* SoftMaskable::GetModifiedMaterial(Engine::Material* baseMaterial)
{
    SoftMask* mask = SoftMask::Of(GetGameObject());
    if (!mask || !baseMaterial)
        return baseMaterial;
    if (Engine::Material* replacement = mask->GetMaterialReplacement(*baseMaterial))
        return replacement;
    if (!std::exchange(m_shaderNotSupported, true))
        Core::Log::Warning(LogID::UI, "{0} does not support Soft Masking", Name());
    return baseMaterial;
}

void SoftMaskConfig::Describe(Engine::TypeBuilder<SoftMaskConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&SoftMaskConfig::m_shaderReplacements>();
}

void SoftMaskConfig::ShaderReplacement::Visit(Engine::Archive& archive)
{
    archive.Field("Original", m_original);
    archive.Field("Replacement", m_replacement);
}

SoftMaskConfig& SoftMaskConfig::Instance()
{
    if (!*s_instance)
        *s_instance = Engine::LoadResource<SoftMaskConfig>("SoftMaskConfig");
    if (!*s_instance)
    {
        auto& config = Engine::Asset::Create<SoftMaskConfig>();
        config.AddReplacementPair(Engine::Graphic::DefaultMaterial().GetShader(), Engine::Shader::Find(MaskedDefault));
        *s_instance = &config;
    }
    return **s_instance;
}

void SoftMaskConfig::AddReplacementPair(Engine::Shader* shader, Engine::Shader* replacement)
{
    if (!shader || !replacement)
        return;
    std::erase_if(m_shaderReplacements, [shader](const auto& pair) { return pair.m_original.Get() == shader; });
    m_shaderReplacements.push_back({Engine::ShaderReference(shader), Engine::ShaderReference(replacement)});
}

Engine::Shader* SoftMaskConfig::FindReplacementShader(const Engine::Shader* shader) const
{
    for (const ShaderReplacement& pair : m_shaderReplacements)
        if (shader && pair.m_original.Get() == shader) // A pair may outlive its own.
            return pair.m_replacement.Get();
    return nullptr;
}

} // namespace UI
