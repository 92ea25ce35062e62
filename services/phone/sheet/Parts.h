#pragma once

#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "packages/ui/text/SmartText.h"

namespace Phones
{

// What all that the phone shows is made of.

// A root that fills the screen, above the application's own layers. Its units grow with the screen.
Engine::RectTransform& OpenOverAll(std::string name, int layer = 0);
// Over its whole parent.
Engine::RectTransform& Fill(Engine::RectTransform& rect);
// With round corners.
Engine::RectTransform& AddPlate(std::string name, Engine::Transform& parent, const Engine::Colour& colour);
// Puts what lies in it one below the other, as wide as it is.
Engine::VerticalLayoutGroup& AddColumn(Engine::RectTransform& rect, const Engine::RectOffset& padding, float gap);
// Lives as long as its object.
Engine::UIImage& AddPicture(std::string name, Engine::Transform& parent, const Engine::Image& picture);

struct Style
{
    int m_size;
    const Engine::Colour& m_colour;
    bool m_isBold = false;
};
// In any language; none without a text.
UI::SmartText* AddText(Engine::Transform& parent, const std::string& text, const Style& style);
// In the middle of a plate.
UI::SmartText& AddLabel(Engine::Transform& plate, const std::string& text, const Style& style);

} // namespace Phones
