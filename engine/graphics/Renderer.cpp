#include "engine/graphics/Renderer.h"

#include "engine/graphics/Drawn.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<MeshRenderer> s_meshRenderer;
} // namespace

Material* Renderer::SharedMaterial(std::size_t slot) const
{
    return slot < m_materials.size() ? m_materials[slot].Get() : nullptr;
}

void Renderer::SetMaterial(Material* material, std::size_t slot)
{
    m_materials.resize(std::max(m_materials.size(), slot + 1));
    m_materials[slot] = material;
}

Material& Renderer::OwnMaterial(std::size_t slot)
{
    m_ownMaterials.resize(std::max(m_ownMaterials.size(), slot + 1));
    Ref<Material>& own = m_ownMaterials[slot];
    if (!own || own != m_materials.at(slot))
    {
        if (own)
            Destroy(own.Get());
        own = &Material::Create(*m_materials.at(slot));
        m_materials[slot] = own;
    }
    return *own;
}

Matrix Renderer::ToWorld() const
{
    return GetTransform().LocalToWorld();
}

void Renderer::OnEnable()
{
    Drawn::Current().m_renderers.push_back(this);
}

void Renderer::OnDisable()
{
    std::erase(Drawn::Current().m_renderers, this);
}

void Renderer::OnDestroy()
{
    for (const Ref<Material>& own : m_ownMaterials)
        if (own)
            DestroyImmediate(own.Get());
}

void Renderer::Describe(TypeBuilder<Renderer>& type)
{
    type.Base<Component>();
    type.Fields<&Renderer::m_materials, &Renderer::m_castsShadows, &Renderer::m_sortingOrder>();
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type)
{
    type.Base<Renderer>();
    type.Fields<&MeshRenderer::m_mesh>();
}

} // namespace Engine
