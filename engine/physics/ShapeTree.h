#pragma once

#include "engine/physics/Shapes.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Engine
{

// A shape with the index of the collider that it belongs to.
struct LevelShape
{
    Shape m_shape;
    int m_collider;
    bool m_isTrigger;
    Bounds m_bounds;
};

// Finds the shapes of a level by place.
class ShapeTree
{
public:
    ShapeTree() = default;
    explicit ShapeTree(std::vector<LevelShape> shapes);

    const LevelShape& operator[](int index) const { return m_shapes[index]; }

    // Calls with the index of each shape whose bounds overlap.
    template<class Function>
    void ForEach(const Bounds& bounds, Function&& function) const
    {
        for (std::size_t i = 0; i < m_nodes.size();)
        {
            const Node& node = m_nodes[i];
            const bool overlap = Overlap(node.m_bounds, bounds);
            if (overlap && node.m_shape >= 0)
                function(node.m_shape);
            i = overlap ? i + 1 : node.m_next;
        }
    }

private:
    // A node's children follow it; `m_next` is the first node after them.
    struct Node
    {
        Bounds m_bounds;
        std::size_t m_next;
        int m_shape; // -1 for a branch
    };

    void Build(std::span<int> shapes);

    std::vector<LevelShape> m_shapes;
    std::vector<Node> m_nodes;
};

// Finds shapes for one ball. It keeps those around the last place, since the next is mostly close by; what it finds is
// the same as without.
class NearShapes
{
public:
    void SetTree(const ShapeTree* tree);

    // Calls with each shape whose bounds overlap, in the tree's own order.
    template<class Function>
    void ForEach(const Bounds& bounds, Function&& function)
    {
        if (!Contains(m_covered, bounds))
            Gather(bounds);
        for (int index : m_near)
            if (const LevelShape& shape = (*m_tree)[index]; Overlap(shape.m_bounds, bounds))
                function(shape);
    }

private:
    void Gather(const Bounds& bounds);

    const ShapeTree* m_tree = nullptr;
    Bounds m_covered;
    std::vector<int> m_near;
};

} // namespace Engine
