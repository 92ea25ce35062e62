#pragma once

#include "engine/graphics/effects/ParticleSystem.h"
#include "engine/objects/Values.h"
#include "engine/ui/graphics/Shadow.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIText.h"
#include "packages/ui/colours/MasterColourList.h"

namespace UI
{

// The base of components that keep something in a colour of the palette.
class MasterColourItemBase : public Engine::Component
{
public:
    const std::string& MasterColourKey() const { return m_masterColour; }
    float DefaultAlpha() const { return m_defaultAlpha; }
    // The target takes it with the next UpdateColour.
    void SetColour(std::string masterColourKey, float defaultAlpha);
    void UpdateColour();

    void OnEnable() override;
    void OnDisable() override { m_overrideSetChanged.Reset(); }
    static void Describe(Engine::TypeBuilder<MasterColourItemBase>& type);

protected:
    virtual void Apply(const Engine::Colour& colour) = 0;

private:
    std::string m_masterColour;
    float m_defaultAlpha = 1; // For colours that leave it open.
    Engine::Subscription<> m_overrideSetChanged;
};

template<class T>
class AMasterColourItem : public MasterColourItemBase
{
public:
    Engine::Ref<T> m_target;

    static void Describe(Engine::TypeBuilder<AMasterColourItem>& type)
    {
        type.template Base<MasterColourItemBase>();
        type.template Field<&AMasterColourItem::m_target>("m_target");
    }

protected:
    void Apply(const Engine::Colour& colour) final
    {
        if (m_target)
            ApplyTo(*m_target, colour);
    }
    virtual void ApplyTo(T& target, const Engine::Colour& colour) = 0;
};

template<std::derived_from<Engine::Graphic> T>
class MasterColourGraphic : public AMasterColourItem<T>
{
protected:
    void ApplyTo(T& target, const Engine::Colour& colour) override { target.SetColour(colour); }
};

class MasterColourImage : public MasterColourGraphic<Engine::UIImage>
{
};

class MasterColourText : public MasterColourGraphic<Engine::UIText>
{
};

class MasterColourUIGraphic : public MasterColourGraphic<Engine::Graphic>
{
};

class MasterColourShadowOrOutline : public AMasterColourItem<Engine::Shadow>
{
protected:
    void ApplyTo(Engine::Shadow& target, const Engine::Colour& colour) override { target.SetEffectColour(colour); }
};

// For particles that come from then on.
class MasterColourParticleSystem : public AMasterColourItem<Engine::ParticleSystem>
{
protected:
    void ApplyTo(Engine::ParticleSystem& target, const Engine::Colour& colour) override { target.m_colours = {colour}; }
};

// Sets a colour of one of the renderer's materials, for this renderer alone.
class MasterColourRenderer : public AMasterColourItem<Engine::Renderer>
{
public:
    std::string m_propertyName;
    int m_materialIndex = 0;

    static void Describe(Engine::TypeBuilder<MasterColourRenderer>& type);

protected:
    void ApplyTo(Engine::Renderer& target, const Engine::Colour& colour) override;
};

} // namespace UI
