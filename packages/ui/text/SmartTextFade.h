#pragma once

#include "engine/ui/graphics/Shadow.h"
#include "packages/ui/text/SmartText.h"

namespace UI
{

// Lets the SmartText on its object appear letter by letter, with a soft edge, and go the same way. Where the fade is
// costs one number for the shader each frame; the text isn't made anew.
class SmartTextFadeFX : public Engine::BaseMeshEffect, public Engine::IMaterialModifier
{
public:
    // From 0, where nothing shows yet, over FullyVisibleOffset to 1, where all has gone.
    float FadeOffset() const { return m_fadeOffset; }
    void SetFadeOffset(float offset);
    float FullyVisibleOffset() const;
    std::size_t CharacterCount() const;

    // Letters that are on their way at the same time. FullyVisibleOffset depends on them.
    float m_fadeInLength = 4;
    float m_fadeOutLength = 4;
    // Shows changes of these, and of what a variant has besides.
    void Refresh();

    void ModifyMesh(Engine::Mesh& mesh) override;
    Engine::Material* GetModifiedMaterial(Engine::Material* baseMaterial) override;
    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<SmartTextFadeFX>& type);

protected:
    virtual void SetProperties(Engine::Material& /*material*/) const {}

private:
    void RecalculateRange();

    Engine::ShaderReference m_shaderFX; // "UI/Text Fade"; without one the text stays as it is.
    float m_fadeOffset = 0;
    Engine::Ref<Engine::Material> m_material;
};

// Letters grow while they appear and while they go.
class SmartTextScaleFadeFX : public SmartTextFadeFX
{
public:
    float m_fadeInScale = 0;
    float m_fadeOutScale = 2;

    void ModifyMesh(Engine::Mesh& mesh) override;
    static void Describe(Engine::TypeBuilder<SmartTextScaleFadeFX>& type);

protected:
    void SetProperties(Engine::Material& material) const override;
};

// Letters rise while they appear and while they go.
class SmartTextSlideFadeFX : public SmartTextFadeFX
{
public:
    float m_slideGap = 20;

    static void Describe(Engine::TypeBuilder<SmartTextSlideFadeFX>& type);

protected:
    void SetProperties(Engine::Material& material) const override;
};

// Runs an effect over time.
class SmartTextFadeController : public Engine::Component
{
public:
    enum class TimingMode
    {
        CharactersPerSecond,
        CompleteInSeconds
    };

    // Each ends the one before.
    void ShowFade();
    void HideFade();
    void StopFade(bool showAllText);

    static void Describe(Engine::TypeBuilder<SmartTextFadeController>& type);

private:
    Engine::Routine FadeRoutine(bool shows);

    Engine::Ref<SmartTextFadeFX> m_fadeFX;
    TimingMode m_showTimingMode = TimingMode::CharactersPerSecond;
    TimingMode m_hideTimingMode = TimingMode::CharactersPerSecond;
    float m_showTiming = 5;
    float m_hideTiming = 5;
    bool m_useTimeScale = true;
    Engine::RoutineHandle m_runningRoutine;
};
constexpr auto EnumNames(SmartTextFadeController::TimingMode)
{
    using enum SmartTextFadeController::TimingMode;
    return Engine::NamesBetween<CharactersPerSecond, CompleteInSeconds>();
}

} // namespace UI
