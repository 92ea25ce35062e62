#pragma once

#include "game/stage/EnvironmentLook.h"
#include "game/stage/StageView.h"
#include "game/world/Level.h"

namespace Engine
{
class Random;
} // namespace Engine

namespace Game
{

// The land around a course, what stands there, the sea and the sky.
class SceneryView : public StageView
{
public:
    // Once. The same level always gets the same.
    void Build(const Level& level, const EnvironmentLook& look, const Engine::Colour& haze);

private:
    void AddLand();
    void AddShade();
    void AddSea();
    void AddSky(const Engine::Colour& haze);
    void AddProps();
    struct TakenPlace
    {
        Engine::Vector3 m_place;
        float m_room;
    };
    std::optional<Engine::Vector3> TakePlace(
        const EnvironmentLook::Prop& prop, float room, Engine::Random& random, std::vector<TakenPlace>& taken) const;
    float HeightAt(const Engine::Vector3& place) const;
    template<class Function>
    void ForEachSquare(float size, Function function) const;

    const Level* m_level = nullptr; // While it is built.
    const EnvironmentLook* m_look = nullptr;
};

} // namespace Game
