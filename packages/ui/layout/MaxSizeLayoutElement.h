#pragma once

#include "engine/ui/layout/LayoutElement.h"

namespace UI
{

// Lets what is on its object, such as a text, have the size that it prefers, but no more than a largest one.
class MaxSizeLayoutElement : public Engine::LayoutElement
{
public:
    float PreferredWidth() override;
    float PreferredHeight() override;
    static void Describe(Engine::TypeBuilder<MaxSizeLayoutElement>& type);

private:
    // The first other one on the object.
    Engine::ILayoutElement* MainLayoutElement() const;

    float m_maxWidth = -1; // Only above 0.
    float m_maxHeight = -1;
};

} // namespace UI
