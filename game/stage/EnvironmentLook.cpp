#include "game/stage/EnvironmentLook.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<EnvironmentLook> s_look;
const Engine::RegisteredType<SeasonalProps> s_seasonal;
} // namespace

void EnvironmentLook::Course::Visit(Engine::Archive& archive)
{
    archive.Require("turf", m_turf);
    archive.Require("checks", m_checks);
    archive.Require("rim", m_rim);
    archive.Require("rimSide", m_rimSide);
    archive.Require("wall", m_wall);
    archive.Require("wallTop", m_wallTop);
    archive.Require("bumper", m_bumper);
    archive.Require("bumperTop", m_bumperTop);
    archive.Require("water", m_water);
    archive.Require("deepWater", m_deepWater);
    archive.Require("ice", m_ice);
    archive.Require("deepIce", m_deepIce);
    archive.Require("dirt", m_dirt);
    archive.Require("deepDirt", m_deepDirt);
}

void EnvironmentLook::Land::Visit(Engine::Archive& archive)
{
    archive.Require("heights", m_heights);
    archive.Field("unevenness", m_unevenness);
    archive.Require("low", m_low);
    archive.Require("high", m_high);
    archive.Field("colouredHeights", m_colouredHeights);
    archive.Field("patches", m_patches);
    archive.Field("seaLevel", m_seaLevel);
    archive.Field("sea", m_sea);
    archive.Field("deepSea", m_deepSea);
    archive.Require("sky", m_sky);
    if (m_heights.empty())
        archive.Fail("heights: there are none");
}

void EnvironmentLook::Prop::Visit(Engine::Archive& archive)
{
    archive.Require("model", m_model);
    archive.Require("count", m_count);
    archive.Require("distance", m_distance);
    archive.Field("size", m_size);
    archive.Field("room", m_room);
    archive.Field("floats", m_floats);
    archive.Field("looksBack", m_looksBack);
}

void EnvironmentLook::Describe(Engine::TypeBuilder<EnvironmentLook>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&EnvironmentLook::m_course, &EnvironmentLook::m_land, &EnvironmentLook::m_props>();
}

std::span<const EnvironmentLook::Prop> SeasonalProps::Of(Season season) const
{
    const auto found = std::ranges::find(m_seasons, season, &Decoration::m_season);
    return found == m_seasons.end() ? std::span<const EnvironmentLook::Prop>() : found->m_props;
}

void SeasonalProps::Decoration::Visit(Engine::Archive& archive)
{
    archive.Require("Season", m_season);
    archive.Require("props", m_props);
}

void SeasonalProps::Describe(Engine::TypeBuilder<SeasonalProps>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&SeasonalProps::m_seasons>();
}

} // namespace Game
