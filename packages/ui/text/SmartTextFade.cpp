#include "packages/ui/text/SmartTextFade.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/core/gameobjectpool/MaterialPool.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<SmartTextFadeFX> s_fade;
const Engine::RegisteredType<SmartTextScaleFadeFX> s_scaleFade;
const Engine::RegisteredType<SmartTextSlideFadeFX> s_slideFade;
const Engine::RegisteredType<SmartTextFadeController> s_controller;
const Engine::RegisteredShader s_shader{
    "UI/Text Fade",
#include "packages/ui/text/TextFade.glsl"
};

} // namespace

// ---- The effect ----------------------------------------------------------------------------------------------------

void SmartTextFadeFX::Describe(Engine::TypeBuilder<SmartTextFadeFX>& type)
{
    type.Base<Engine::BaseMeshEffect>();
    type.Fields<
        &SmartTextFadeFX::m_shaderFX, &SmartTextFadeFX::m_fadeInLength, &SmartTextFadeFX::m_fadeOutLength,
        &SmartTextFadeFX::m_fadeOffset>();
}

void SmartTextFadeFX::OnEnable()
{
    BaseMeshEffect::OnEnable();
    if (Engine::Graphic* graphic = GetGraphic())
        graphic->SetMaterialDirty();
}

void SmartTextFadeFX::OnDisable()
{
    BaseMeshEffect::OnDisable();
    if (Engine::Graphic* graphic = GetGraphic())
        graphic->SetMaterialDirty();
    if (m_material)
        Core::MaterialPool::Release(*m_material);
    m_material = nullptr;
}

void SmartTextFadeFX::SetFadeOffset(float offset)
{
    m_fadeOffset = std::clamp(offset, 0.0F, 1.0F);
    RecalculateRange();
}

std::size_t SmartTextFadeFX::CharacterCount() const
{
    auto* text = GetComponent<SmartText>();
    return text ? text->CachedSmartTextGenerator().CharacterCount() : 0;
}

float SmartTextFadeFX::FullyVisibleOffset() const
{
    const auto count = float(CharacterCount());
    return (m_fadeInLength + count) / std::max(m_fadeInLength + m_fadeOutLength + 2 * count, 1.0F);
}

// The shader counts the text's letters from 0 to 1.
void SmartTextFadeFX::ModifyMesh(Engine::Mesh& mesh)
{
    const float count = std::max(float(CharacterCount()), 1.0F);
    for (Engine::Vertex& vertex : mesh.m_vertices)
        vertex.m_uv1.x /= count;
    RecalculateRange();
}

void SmartTextFadeFX::RecalculateRange()
{
    if (!m_material)
        return;
    constexpr float SharpEdge = 0.001F;
    const float count = std::max(float(CharacterCount()), 1.0F);
    const float in = std::max(m_fadeInLength, SharpEdge);
    const float out = std::max(m_fadeOutLength, SharpEdge);
    const float distance = (in + out) / count + 1;
    const float end = m_fadeOffset * (distance + 1);
    m_material->Set("_fadeRange", Engine::Vector4{end - distance, count / out, end - in / count, count / in});
}

Engine::Material* SmartTextFadeFX::GetModifiedMaterial(Engine::Material* baseMaterial)
{
    if (!m_shaderFX || !baseMaterial)
        return baseMaterial;
    if (!m_material)
        m_material = &Core::MaterialPool::Get(*m_shaderFX);
    m_material->CopyPropertiesFrom(*baseMaterial);
    Refresh();
    return m_material.Get();
}

void SmartTextFadeFX::Refresh()
{
    if (!m_material)
        return;
    SetProperties(*m_material);
    RecalculateRange();
}

// ---- Variants ------------------------------------------------------------------------------------------------------

void SmartTextScaleFadeFX::Describe(Engine::TypeBuilder<SmartTextScaleFadeFX>& type)
{
    type.Base<SmartTextFadeFX>();
    type.Fields<&SmartTextScaleFadeFX::m_fadeInScale, &SmartTextScaleFadeFX::m_fadeOutScale>();
}

// Each letter grows from its middle.
void SmartTextScaleFadeFX::ModifyMesh(Engine::Mesh& mesh)
{
    std::vector<Engine::Vertex>& vertices = mesh.m_vertices;
    for (std::size_t quad = 0; quad + 4 <= vertices.size(); quad += 4)
    {
        Engine::Vector3 centre;
        for (std::size_t i = quad; i < quad + 4; ++i)
            centre += vertices[i].m_position / 4;
        for (std::size_t i = quad; i < quad + 4; ++i)
            vertices[i].m_normal = vertices[i].m_position - centre;
    }
    SmartTextFadeFX::ModifyMesh(mesh);
}

void SmartTextScaleFadeFX::SetProperties(Engine::Material& material) const
{
    material.Set("_fadeInScale", m_fadeInScale - 1);
    material.Set("_fadeOutScale", m_fadeOutScale - 1);
}

void SmartTextSlideFadeFX::Describe(Engine::TypeBuilder<SmartTextSlideFadeFX>& type)
{
    type.Base<SmartTextFadeFX>();
    type.Fields<&SmartTextSlideFadeFX::m_slideGap>();
}

void SmartTextSlideFadeFX::SetProperties(Engine::Material& material) const
{
    material.Set("_slideGap", m_slideGap);
}

// ---- Over time -----------------------------------------------------------------------------------------------------

void SmartTextFadeController::Describe(Engine::TypeBuilder<SmartTextFadeController>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &SmartTextFadeController::m_fadeFX, &SmartTextFadeController::m_showTimingMode,
        &SmartTextFadeController::m_hideTimingMode, &SmartTextFadeController::m_showTiming,
        &SmartTextFadeController::m_hideTiming, &SmartTextFadeController::m_useTimeScale>();
    type.Method<&SmartTextFadeController::ShowFade>("ShowFade");
    type.Method<&SmartTextFadeController::HideFade>("HideFade");
    type.Method<&SmartTextFadeController::StopFade>("StopFade");
}

void SmartTextFadeController::ShowFade()
{
    StopFade(false);
    m_runningRoutine = StartRoutine(FadeRoutine(true));
}

void SmartTextFadeController::HideFade()
{
    StopFade(true);
    m_runningRoutine = StartRoutine(FadeRoutine(false));
}

void SmartTextFadeController::StopFade(bool showAllText)
{
    m_runningRoutine.Stop();
    m_fadeFX->SetFadeOffset(showAllText ? m_fadeFX->FullyVisibleOffset() : 0);
}

Engine::Routine SmartTextFadeController::FadeRoutine(bool shows)
{
    co_yield Engine::FramePhase::EndOfFrame; // A new text's letters are known then.
    const auto now = [this]
    {
        const Engine::Clock& clock = Engine::Clock::Current();
        return m_useTimeScale ? clock.Time() : clock.UnscaledTime();
    };
    const float timing = shows ? m_showTiming : m_hideTiming;
    const bool isForEachLetter = (shows ? m_showTimingMode : m_hideTimingMode) == TimingMode::CharactersPerSecond;
    const double duration = isForEachLetter ? float(m_fadeFX->CharacterCount()) / timing : timing;
    const float from = shows ? 0 : m_fadeFX->FullyVisibleOffset();
    const float to = shows ? m_fadeFX->FullyVisibleOffset() : 1;
    const double start = now();
    for (double passed = 0; passed < duration; passed = now() - start)
    {
        m_fadeFX->SetFadeOffset(from + (to - from) * float(passed / duration));
        co_yield nullptr;
    }
    // The text or the lengths may have changed meanwhile. Hidden is hidden, before or after.
    m_fadeFX->SetFadeOffset(shows ? m_fadeFX->FullyVisibleOffset() : 0);
}

} // namespace UI
