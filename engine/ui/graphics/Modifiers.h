#pragma once

namespace Engine
{

class Material;
class Mesh;

// A component that changes the triangles of the graphic on its object, each time when they were made anew.
class IMeshModifier
{
public:
    virtual ~IMeshModifier() = default;
    virtual void ModifyMesh(Mesh& mesh) = 0;
};

// A component that gives the graphic on its object another material to be drawn with. The components are asked in their
// order, each with what the last one gave.
class IMaterialModifier
{
public:
    virtual ~IMaterialModifier() = default;
    virtual Material* GetModifiedMaterial(Material* baseMaterial) = 0;
};

} // namespace Engine
