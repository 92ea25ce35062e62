#include "engine/graphics/Material.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{

const RegisteredType<Material> s_material;

template<class T>
const T* As(const PropertyValue* value)
{
    return value ? std::get_if<T>(value) : nullptr;
}

} // namespace

Material& Material::Create(Shader& shader)
{
    auto& material = Asset::Create<Material>();
    material.m_look.m_shader = ShaderReference(&shader);
    material.SetName(shader.Name());
    return material;
}

Material& Material::Create(const Material& original)
{
    auto& material = Asset::Create<Material>();
    material.m_look = original.m_look;
    material.SetName(original.Name());
    return material;
}

bool Material::Has(PropertyName name) const
{
    return GetShader() && GetShader()->Text().Find(name);
}

float Material::GetFloat(PropertyName name) const
{
    const auto* value = As<float>(Find(name));
    return value ? *value : 0;
}

Colour Material::GetColour(PropertyName name) const
{
    const auto* value = As<Vector4>(Find(name));
    return value ? Colour{value->x, value->y, value->z, value->w} : Colour();
}

Texture* Material::GetTexture(PropertyName name) const
{
    const auto* value = As<Ref<Texture>>(Find(name));
    return value ? value->Get() : nullptr;
}

void Material::CopyPropertiesFrom(const Material& other)
{
    m_look.m_properties = other.m_look.m_properties;
    m_look.m_keywords = other.m_look.m_keywords;
    ++m_version;
}

void Material::SetKeyword(std::string_view keyword, bool enabled)
{
    std::vector<std::string>& keywords = m_look.m_keywords;
    const auto place = std::ranges::lower_bound(keywords, keyword);
    if (enabled == (place != keywords.end() && *place == keyword))
        return;
    if (enabled)
        keywords.emplace(place, keyword);
    else
        keywords.erase(place);
    ++m_version;
}

bool Material::HasKeyword(std::string_view keyword) const
{
    return std::ranges::binary_search(m_look.m_keywords, keyword);
}

const PropertyValue* Material::Find(PropertyName name) const
{
    for (const auto& [propertyName, value] : m_look.m_properties)
        if (propertyName == name)
            return &value;
    const ShaderText::Property* property = GetShader() ? GetShader()->Text().Find(name) : nullptr;
    return property ? &property->m_default : nullptr;
}

PropertyValue& Material::Property(PropertyName name)
{
    ++m_version;
    for (auto& [propertyName, value] : m_look.m_properties)
        if (propertyName == name)
            return value;
    return m_look.m_properties.emplace_back(name, PropertyValue()).second;
}

void Material::Look::Visit(Archive& archive)
{
    if (archive.BeginField("shader"))
    {
        m_shader.Visit(archive);
        archive.EndField();
    }
    if (!m_shader)
        return;
    archive.Field("keywords", m_keywords);
    std::ranges::sort(m_keywords);
    for (const ShaderText::Property& property : m_shader->Text().m_properties)
    {
        const auto own =
            std::ranges::find(m_properties, PropertyName(property.m_name), &decltype(m_properties)::value_type::first);
        if ((!archive.IsReading() && own == m_properties.end()) || !archive.BeginField(property.m_name))
            continue;
        PropertyValue value = own != m_properties.end() ? own->second : property.m_default;
        std::visit([&](auto& held) { VisitValue(archive, held); }, value);
        archive.EndField();
        if (own != m_properties.end())
            own->second = std::move(value);
        else
            m_properties.emplace_back(property.m_name, std::move(value));
    }
}

void Material::Describe(TypeBuilder<Material>& type)
{
    type.Base<Asset>();
    type.Fields<&Material::m_look>();
}

} // namespace Engine
