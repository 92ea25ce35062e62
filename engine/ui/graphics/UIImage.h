#pragma once

#include "engine/ui/graphics/SpriteGraphic.h"

namespace Engine
{

// A sprite over a rectangle.
class UIImage : public SpriteGraphic
{
public:
    enum class Type
    {
        Simple, // Stretched as a whole.
        Sliced  // The sprite's borders keep their size, and what lies between them is stretched.
    };

    void SetType(Type type) { Set(m_type, type); }
    // For simple ones: as large as fits without changing the sprite's shape.
    void SetPreserveAspect(bool preserve) { Set(m_preserveAspect, preserve); }
    // For sliced ones: whether there is something within the borders.
    void SetFillCentre(bool fill) { Set(m_fillCentre, fill); }

    void SetNativeSize() override;
    static void Describe(TypeBuilder<UIImage>& type);

protected:
    void OnPopulateMesh(Mesh& mesh) override;
    bool IsSliced() const override { return m_type == Type::Sliced; }
    // How much the borders take of a rectangle.
    virtual Vector4 BorderIn(const Rect& rect) const;

    template<class T>
    void Set(T& field, T value)
    {
        if (field == value)
            return;
        field = value;
        SetVerticesDirty();
    }

private:
    Type m_type = Type::Simple;
    bool m_preserveAspect = false;
    bool m_fillCentre = true;
};
constexpr auto EnumNames(UIImage::Type)
{
    return NamesBetween<UIImage::Type::Simple, UIImage::Type::Sliced>();
}

} // namespace Engine
