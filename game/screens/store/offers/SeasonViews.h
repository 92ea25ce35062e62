#pragma once

#include "engine/maths/Vector.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "packages/ui/composites/AInformationComposite.h"

// How offers look in their season. The first-time offer has none, and the look that the scene gives it.
namespace Game
{

class OfferInstance;

class SeasonalOfferComposite : public UI::AInformationComposite<SeasonalOfferComposite, SeasonConfig::Season>
{
public:
    using AInformationComposite::Show;
    void Show(const OfferInstance& offer);

    static void Describe(Engine::TypeBuilder<SeasonalOfferComposite>& type) { type.Base<Engine::Component>(); }
};

using ISeasonView = UI::IInformationView<SeasonConfig::Season>;

// The offer's picture.
class SeasonalImageComponent : public Engine::Component, public ISeasonView
{
public:
    void Show(const SeasonConfig::Season& season) override;
    static void Describe(Engine::TypeBuilder<SeasonalImageComponent>& type) { type.Base<Engine::Component>(); }
};

class SeasonalColorComponent : public Engine::Component, public ISeasonView
{
public:
    void Show(const SeasonConfig::Season& season) override;
    static void Describe(Engine::TypeBuilder<SeasonalColorComponent>& type);

private:
    struct SeasonalColor
    {
        SeasonConfig::Season m_season = SeasonConfig::Season::None;
        Engine::Colour m_color;

        void Visit(Engine::Archive& archive);
    };
    std::vector<SeasonalColor> m_images;
};

class SeasonalStringComponent : public Engine::Component, public ISeasonView
{
public:
    void Show(const SeasonConfig::Season& season) override;
    static void Describe(Engine::TypeBuilder<SeasonalStringComponent>& type);

private:
    std::string m_key; // With the season's name in the place of {0}.
};

} // namespace Game
