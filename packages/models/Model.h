#pragma once

#include "engine/objects/Asset.h"
#include "packages/models/Shapes.h"

namespace Models
{

// A colour that data names as web pages do: "#FF8800".
struct NamedColour : Engine::Colour
{
    void Visit(Engine::Archive& archive);
};

// A toy-like thing, told as the parts that it is put together of:
//
//     {"asset": {"type": "Models::Model", "m_parts": [
//         {"shape": "Tube", "colour": "#B07B4F", "path": [[0, 0, 0], [0.4, 3, 0], [1.2, 5, 0]],
//          "widths": [[0.4, 0.4], [0.3, 0.3], [0.2, 0.2]]},
//         {"shape": "Turned", "colour": "#5A3A22", "place": [1.2, 5, 0], "path": [[0, -0.3, 0], [0.3, 0, 0], [0, 0.3,
//         0]]}
//     ]}}
//
// A Tube goes along its path, as wide to the sides and across as its widths say. A Turned part goes around the upright:
// x and y of its path are how far out and how high. A Box has a size, and round edges; a Ball has a size.
class Model : public Engine::Asset
{
public:
    enum class Shape
    {
        Tube,
        Turned,
        Box,
        Ball
    };

    struct Part
    {
        void Visit(Engine::Archive& archive);

        Shape m_shape = Shape::Turned;
        NamedColour m_colour;
        NamedColour m_stripes; // Every other stripe, where they have a width: so many sides.
        int m_stripeWidth = 0;
        float m_gloss = 0.2F;
        std::vector<Engine::Vector3> m_path;
        std::vector<Engine::Vector2> m_widths; // By the path's points.
        Engine::Vector3 m_size{1, 1, 1};
        float m_edge = 0.1F;
        int m_sides = 10;
        int m_softness = 3;    // Pieces between two points of the path.
        float m_roughness = 0; // How far points stray.

        Engine::Vector3 m_place;
        Engine::Vector3 m_turn; // In degrees.
        Engine::Vector3 m_scale{1, 1, 1};
        int m_count = 1; // Copies, each turned further than the last.
        Engine::Vector3 m_further;
    };

    // Built at the first need.
    const Engine::Mesh& GetMesh() const;

    static void Describe(Engine::TypeBuilder<Model>& type);

private:
    std::vector<Part> m_parts;
    mutable Engine::Ref<Engine::Mesh> m_mesh;
};

} // namespace Models
