/*
 * Lays the shapes of a level out as a tree in one flat array, parents before children, so that a
 * search runs forward and jumps over branches that it doesn't overlap. NearShapes keeps a sorted
 * list from such a search for as long as its widened box covers what is asked.
 */
#include "engine/physics/ShapeTree.h"

#include <numeric>

namespace Engine
{

ShapeTree::ShapeTree(std::vector<LevelShape> shapes) : m_shapes(std::move(shapes))
{
    std::vector<int> order(m_shapes.size());
    std::iota(order.begin(), order.end(), 0);
    if (!order.empty())
        Build(order);
}

// Halves the shapes across the longer side of the ground that they cover.
void ShapeTree::Build(std::span<int> shapes)
{
    Bounds bounds = m_shapes[shapes[0]].m_bounds;
    for (int shape : shapes)
        bounds = Join(bounds, m_shapes[shape].m_bounds);

    // An index, since the calls below grow m_nodes and would leave a reference dangling.
    const std::size_t node = m_nodes.size();
    m_nodes.push_back({bounds, 0, shapes.size() == 1 ? shapes[0] : -1});
    if (shapes.size() > 1)
    {
        const Vector3 size = bounds.m_max - bounds.m_min;
        std::ranges::sort(
            shapes, {},
            [&](int shape)
            {
                const Vector3 middle = m_shapes[shape].m_bounds.m_min + m_shapes[shape].m_bounds.m_max;
                return size.x > size.z ? middle.x : middle.z;
            });
        Build(shapes.first(shapes.size() / 2));
        Build(shapes.subspan(shapes.size() / 2));
    }
    // Three shapes give root 0, leaf 1, branch 2 and leaves 3 and 4: leaf 1 leads to 2, the root
    // to 5, which ends a search.
    m_nodes[node].m_next = m_nodes.size();
}

void NearShapes::SetTree(const ShapeTree* tree)
{
    *this = {};
    m_tree = tree;
}

void NearShapes::Gather(const Bounds& bounds)
{
    constexpr Vector3 Spare = Vector3::One;

    m_covered = {bounds.m_min - Spare, bounds.m_max + Spare};
    m_near.clear();
    m_tree->ForEach(m_covered, [&](int shape) { m_near.push_back(shape); });
    // The tree yields shapes by place. By index, those of one collider stand together, if they
    // were given so.
    std::ranges::sort(m_near);
}

} // namespace Engine
