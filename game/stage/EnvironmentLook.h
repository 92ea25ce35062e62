#pragma once

#include "game/remoteconfig/SeasonConfig.h"
#include "packages/models/Model.h"

namespace Game
{

// How courses and the land around them look in an environment. Its light stands in the environment's scene.
class EnvironmentLook : public Engine::Asset
{
public:
    using Colour = Models::NamedColour;

    struct Course
    {
        void Visit(Engine::Archive& archive);

        Colour m_turf;
        Colour m_checks;
        Colour m_rim;     // Its inner side and top,
        Colour m_rimSide; // and what the land around sees.
        Colour m_wall;
        Colour m_wallTop;
        Colour m_bumper;
        Colour m_bumperTop;
        Colour m_water;
        Colour m_deepWater;
        Colour m_ice;
        Colour m_deepIce;
        Colour m_dirt;
        Colour m_deepDirt;
    };

    struct Land
    {
        void Visit(Engine::Archive& archive);

        std::vector<Engine::Vector2> m_heights; // By the distance from the course.
        float m_unevenness = 0;
        Colour m_low;
        Colour m_high;
        Engine::Vector2 m_colouredHeights{0, 1}; // Where it is low and high,
        float m_patches = 0;                     // but for patches, which differ by so much.
        float m_seaLevel = -1e3F;
        Colour m_sea;
        Colour m_deepSea;
        Colour m_sky; // Overhead.
    };

    // A thing that stands around here and there.
    struct Prop
    {
        void Visit(Engine::Archive& archive);

        Engine::Ref<Models::Model> m_model;
        int m_count = 1;
        Engine::Vector2 m_distance; // From the course: least and most.
        Engine::Vector2 m_size{1, 1};
        float m_room = 1;         // Around it, that others leave free.
        bool m_floats = false;    // On the sea, and not on land.
        bool m_looksBack = false; // More or less to who looks from the start.
    };

    Course m_course;
    Land m_land;
    std::vector<Prop> m_props;

    static void Describe(Engine::TypeBuilder<EnvironmentLook>& type);
};

// What stands around courses for a season besides, in all environments.
class SeasonalProps : public Engine::Asset
{
public:
    using Season = SeasonConfig::Season;
    std::span<const EnvironmentLook::Prop> Of(Season season) const;

    static void Describe(Engine::TypeBuilder<SeasonalProps>& type);

private:
    struct Decoration
    {
        void Visit(Engine::Archive& archive);

        Season m_season = Season::None;
        std::vector<EnvironmentLook::Prop> m_props;
    };
    std::vector<Decoration> m_seasons;
};

} // namespace Game
