#include "services/phone/sheet/Parts.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/ui/canvas/Canvas.h"

namespace Phones
{

using namespace Engine;

namespace
{

constexpr int OverAll = 1000;
constexpr Vector2 SmallestScreen{400, 720};

constexpr const char* TextFont =
    R"({"asset": {"type": "Engine::Font", "m_faces": ["Noto Sans", "Noto Sans CJK JP", "DejaVu Sans", "Waree"]}})";
constexpr const char* BoldFont =
    R"({"asset": {"type": "Engine::Font", "m_faces": ["Noto Sans:bold", "Noto Sans CJK JP:bold", "DejaVu Sans:bold", "Waree:bold"]}})";

Font& MakeFont(const char* file)
{
    ObjectFile::Contents font;
    ObjectFile("The phone's font", file).Load(font);
    return dynamic_cast<Font&>(*font.m_asset);
}

// A disc, of which rounded rectangles are made.
Sprite& MakeDisc()
{
    constexpr int Radius = 64;
    constexpr float CornerInUnits = 24;
    Image image(2 * Radius, 2 * Radius);
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x)
        {
            const float distance = Length(Vector2{float(x - Radius) + 0.5F, float(y - Radius) + 0.5F});
            const float cover = std::clamp(float(Radius) - distance, 0.0F, 1.0F);
            image.Pixel(x, y) = ToColour32({1, 1, 1, cover});
        }
    Texture& texture = Texture::Create(std::move(image));
    texture.m_hasMipmaps = true;
    Sprite& disc = Sprite::Create(texture);
    disc.m_border = {Radius, Radius, Radius, Radius};
    disc.m_pixelsPerUnit *= Radius / CornerInUnits;
    return disc;
}

struct Supplies
{
    Font& m_font = MakeFont(TextFont);
    Font& m_boldFont = MakeFont(BoldFont);
    Sprite& m_disc = MakeDisc();
};
const ApplicationState<Supplies> s_supplies;

// Sprites and textures last until somebody destroys them.
class OwnedPicture : public Component
{
public:
    void OnDestroy() override
    {
        if (Sprite* sprite = m_sprite.Get())
        {
            Destroy(sprite->m_texture.Get());
            Destroy(sprite);
        }
    }

    Ref<Sprite> m_sprite;
};

// Follows a screen that changes its size.
class GrowsWithScreen : public Component
{
public:
    void OnEnable() override { OnUpdate(); }
    void OnUpdate() override
    {
        const Device& device = Device::Current();
        const float scale =
            std::min(float(device.m_screenWidth) / SmallestScreen.x, float(device.m_screenHeight) / SmallestScreen.y);
        GetComponent<Canvas>()->SetScale(scale, 100);
    }
};

} // namespace

RectTransform& OpenOverAll(std::string name, int layer)
{
    RectTransform& root = RectTransform::Create(std::move(name));
    root.GetGameObject().AddComponent<Canvas>().m_sortingLayer = OverAll + layer;
    root.GetGameObject().AddComponent<GrowsWithScreen>();
    return root;
}

RectTransform& Fill(RectTransform& rect)
{
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetSizeDelta({0, 0});
    return rect;
}

RectTransform& AddPlate(std::string name, Transform& parent, const Colour& colour)
{
    RectTransform& rect = RectTransform::Create(std::move(name), &parent);
    auto& plate = rect.GetGameObject().AddComponent<UIImage>();
    plate.SetSprite(&s_supplies->m_disc);
    plate.SetType(UIImage::Type::Sliced);
    plate.SetColour(colour);
    return rect;
}

VerticalLayoutGroup& AddColumn(RectTransform& rect, const RectOffset& padding, float gap)
{
    auto& column = rect.GetGameObject().AddComponent<VerticalLayoutGroup>();
    column.m_padding = padding;
    column.m_spacing = gap;
    column.m_childForceExpandWidth = true;
    return column;
}

UIImage& AddPicture(std::string name, Transform& parent, const Image& picture)
{
    GameObject& object = RectTransform::Create(std::move(name), &parent).GetGameObject();
    auto& image = object.AddComponent<UIImage>();
    Sprite& sprite = Sprite::Create(Texture::Create(picture));
    image.SetSprite(&sprite);
    object.AddComponent<OwnedPicture>().m_sprite = &sprite;
    return image;
}

UI::SmartText* AddText(Transform& parent, const std::string& text, const Style& style)
{
    if (text.empty())
        return nullptr;
    auto& label = RectTransform::Create("Text", &parent).GetGameObject().AddComponent<UI::SmartText>();
    UI::FontData font;
    font.m_font = style.m_isBold ? &s_supplies->m_boldFont : &s_supplies->m_font;
    font.m_fontSize = style.m_size;
    font.m_richText = false;
    label.SetFontData(font);
    label.SetBidiSetting(UI::SmartText::BidiSetting::DetectFromText);
    label.SetColour(style.m_colour);
    label.SetText(text);
    label.m_raycastTarget = false;
    return &label;
}

UI::SmartText& AddLabel(Transform& plate, const std::string& text, const Style& style)
{
    UI::SmartText& label = *AddText(plate, text, style);
    label.SetFontData(&UI::FontData::m_alignment, TextAnchor::MiddleCenter);
    Fill(label.GetRectTransform());
    return label;
}

} // namespace Phones
