#pragma once

#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"

#include <span>

namespace Engine
{

// How a surface looks: a shader, and values for its properties by name. In data:
//
//     {"asset": {"type": "Engine::Material", "m_look": {"shader": "Surface", "_Colour": [1, 0.5, 0, 1]}}}
//
// Keywords switch variants of the shader: "keywords": ["ROUND"].
class Material : public Asset
{
public:
    static constexpr PropertyName MainTexture = "_MainTex";
    static constexpr PropertyName MainColour = "_Colour";

    static Material& Create(Shader& shader);
    // With the same shader, properties and keywords.
    static Material& Create(const Material& original);

    Shader* GetShader() const { return m_look.m_shader.Get(); }
    // Whether the shader takes it.
    bool Has(PropertyName name) const;

    // What was set here, or else the shader's own; 0, white or none for what it doesn't take.
    float GetFloat(PropertyName name) const;
    Colour GetColour(PropertyName name) const;
    Texture* GetTexture(PropertyName name) const;

    void Set(PropertyName name, int value) { Property(name) = float(value); }
    void Set(PropertyName name, float value) { Property(name) = value; }
    void Set(PropertyName name, const Colour& value) { Property(name) = Vector4{value.r, value.g, value.b, value.a}; }
    void Set(PropertyName name, const Vector4& value) { Property(name) = value; }
    void Set(PropertyName name, const Matrix& value) { Property(name) = value; }
    void Set(PropertyName name, const Texture* value) { Property(name) = Ref<Texture>(value); }
    void Set(PropertyName name, std::span<const float> values) { SetList(name, values); }
    void Set(PropertyName name, std::span<const Vector4> values) { SetList(name, values); }
    void Set(PropertyName name, std::span<const Matrix> values) { SetList(name, values); }
    void CopyPropertiesFrom(const Material& other);

    // Switches variants of the shader.
    void SetKeyword(std::string_view keyword, bool enabled);
    bool HasKeyword(std::string_view keyword) const;

    // For the device.
    const PropertyValue* Find(PropertyName name) const;
    std::span<const std::string> Keywords() const { return m_look.m_keywords; }
    unsigned Version() const { return m_version; } // Another one after each change.

    static void Describe(TypeBuilder<Material>& type);

private:
    struct Look
    {
        void Visit(Archive& archive);

        ShaderReference m_shader;
        std::vector<std::pair<PropertyName, PropertyValue>> m_properties;
        std::vector<std::string> m_keywords; // In their order.
    };

    PropertyValue& Property(PropertyName name); // To be changed.
    // Into the memory of the last list.
    template<class T>
    void SetList(PropertyName name, std::span<const T> values)
    {
        PropertyValue& value = Property(name);
        if (auto* list = std::get_if<std::vector<T>>(&value))
            list->assign(values.begin(), values.end());
        else
            value = std::vector<T>(values.begin(), values.end());
    }

    Look m_look;
    unsigned m_version = 0;
};

} // namespace Engine
