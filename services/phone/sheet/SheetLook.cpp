#include "services/phone/sheet/SheetLook.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/graphics/UIText.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace Phones
{

using namespace Engine;

namespace
{

constexpr int OverAll = 1000;               // The application's own layers lie below.
constexpr Vector2 SmallestScreen{400, 720}; // In units, which grow with the screen.
constexpr int Margin = 12;
constexpr int Padding = 24;
constexpr float Gap = 10;     // Between lines and between buttons,
constexpr float WideGap = 20; // and between these two.
constexpr float ButtonHeight = 48;
constexpr float PictureHeight = 220;

constexpr Colour Shade{0, 0, 0, 0.55F};
constexpr Colour Paper{1, 1, 1, 1};
constexpr Colour Ink{0.11F, 0.11F, 0.12F, 1};
constexpr Colour PaleInk{0.38F, 0.39F, 0.41F, 1};
constexpr Colour Accent{0.04F, 0.34F, 0.82F, 1};
constexpr Colour PaleAccent{0.91F, 0.94F, 0.99F, 1};

struct Style
{
    int m_size;
    const Colour& m_colour;
    bool m_isBold = false;
};
constexpr Style From{13, PaleInk, true};
constexpr Style Title{21, Ink, true};
constexpr Style Text{15, PaleInk};
constexpr Style MainLabel{16, Paper, true};
constexpr Style Label{16, Accent, true};

constexpr const char* TextFont =
    R"({"asset": {"type": "Engine::Font", "m_faces": ["Noto Sans", "Noto Sans CJK JP", "DejaVu Sans"]}})";
constexpr const char* BoldFont =
    R"({"asset": {"type": "Engine::Font", "m_faces": ["Noto Sans:bold", "Noto Sans CJK JP:bold", "DejaVu Sans:bold"]}})";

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

RectTransform& Fill(RectTransform& rect)
{
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetSizeDelta({0, 0});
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

RectTransform& AddPlate(std::string name, Transform& parent, const Colour& colour)
{
    RectTransform& rect = RectTransform::Create(std::move(name), &parent);
    auto& plate = rect.GetGameObject().AddComponent<UIImage>();
    plate.SetSprite(&s_supplies->m_disc);
    plate.SetType(UIImage::Type::Sliced);
    plate.SetColour(colour);
    return rect;
}

// None without a text.
UIText* AddText(Transform& parent, const std::string& text, const Style& style)
{
    if (text.empty())
        return nullptr;
    auto& label = RectTransform::Create("Text", &parent).GetGameObject().AddComponent<UIText>();
    label.SetFont(style.m_isBold ? &s_supplies->m_boldFont : &s_supplies->m_font);
    label.SetFontSize(style.m_size);
    label.SetColour(style.m_colour);
    label.SetText(text);
    label.m_raycastTarget = false;
    return &label;
}

void AddHeading(Transform& texts, const Sheet& sheet)
{
    RectTransform& row = RectTransform::Create("Heading", &texts);
    row.GetGameObject().AddComponent<HorizontalLayoutGroup>().m_spacing = Margin;
    if (UIText* title = AddText(row, sheet.m_title, Title))
        title->GetGameObject().AddComponent<LayoutElement>().SetFlexibleWidth(1);
    if (UIText* aside = AddText(row, sheet.m_aside, Title))
        aside->GetGameObject().AddComponent<LayoutElement>().SetMinWidth(aside->PreferredWidth());
}

Sprite& AddPicture(Transform& card, const Image& picture)
{
    GameObject& object = RectTransform::Create("Picture", &card).GetGameObject();
    auto& image = object.AddComponent<UIImage>();
    Sprite& sprite = Sprite::Create(Texture::Create(picture));
    image.SetSprite(&sprite);
    image.SetPreserveAspect(true);
    object.AddComponent<LayoutElement>().SetPreferredHeight(PictureHeight);
    return sprite;
}

GameObject& AddButton(Transform& buttons, const Sheet::Button& button, bool isMain)
{
    RectTransform& plate = AddPlate(button.m_name, buttons, isMain ? Accent : PaleAccent);
    plate.GetGameObject().AddComponent<LayoutElement>().SetMinHeight(ButtonHeight);
    UIText& label = *AddText(plate, button.m_label, isMain ? MainLabel : Label);
    label.SetAlignment(TextAnchor::MiddleCenter);
    Fill(label.GetRectTransform());
    return plate.GetGameObject();
}

} // namespace

BuiltSheet BuildSheet(const Sheet& sheet)
{
    const Device& device = Device::Current();
    const float scale =
        std::min(float(device.m_screenWidth) / SmallestScreen.x, float(device.m_screenHeight) / SmallestScreen.y);
    RectTransform& root = RectTransform::Create("PhoneSheet");
    auto& canvas = root.GetGameObject().AddComponent<Canvas>();
    canvas.m_sortingLayer = OverAll;
    canvas.SetScale(scale, 100);

    RectTransform& surroundings = Fill(RectTransform::Create("PhoneSurroundings", &root));
    surroundings.GetGameObject().AddComponent<UIImage>().SetColour(Shade);
    const int bar = int(device.m_safeArea.y / scale);
    auto& column = AddColumn(Fill(RectTransform::Create("Column", &root)), {Margin, Margin, Margin, Margin + bar}, 0);
    column.m_childAlignment = TextAnchor::LowerCenter;

    RectTransform& card = AddPlate("Card", column.GetTransform(), Paper);
    AddColumn(card, {Padding, Padding, Padding, Padding}, WideGap);
    RectTransform& texts = RectTransform::Create("Texts", &card);
    AddColumn(texts, {}, Gap);
    AddText(texts, sheet.m_from, From);
    AddHeading(texts, sheet);
    AddText(texts, sheet.m_text, Text);
    BuiltSheet built{root.GetGameObject(), surroundings.GetGameObject(), {}};
    if (sheet.m_picture)
        built.m_picture = &AddPicture(card, *sheet.m_picture);
    RectTransform& buttons = RectTransform::Create("Buttons", &card);
    AddColumn(buttons, {}, Gap);
    for (const Sheet::Button& button : sheet.m_buttons)
        built.m_buttons.push_back(&AddButton(buttons, button, built.m_buttons.empty()));
    return built;
}

} // namespace Phones
