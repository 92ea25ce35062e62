#include "services/phone/sheet/Sheet.h"

#include "engine/device/Device.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/UIImage.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "services/phone/sheet/Parts.h"
#include "services/phone/sheet/PhoneInput.h"

namespace Phones
{

using namespace Engine;

namespace
{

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

constexpr Style From{13, PaleInk, true};
constexpr Style Title{21, Ink, true};
constexpr Style Text{15, PaleInk};
constexpr Style MainLabel{16, Paper, true};
constexpr Style Label{16, Accent, true};

void AddHeading(Transform& texts, const Sheet& sheet)
{
    RectTransform& row = RectTransform::Create("Heading", &texts);
    row.GetGameObject().AddComponent<HorizontalLayoutGroup>().m_spacing = Margin;
    if (UI::SmartText* title = AddText(row, sheet.m_title, Title))
        title->GetGameObject().AddComponent<LayoutElement>().SetFlexibleWidth(1);
    if (UI::SmartText* aside = AddText(row, sheet.m_aside, Title))
        aside->GetGameObject().AddComponent<LayoutElement>().SetMinWidth(aside->PreferredWidth());
}

void AddButton(PhoneInput& input, Transform& buttons, const Sheet::Button& button, bool isMain)
{
    RectTransform& plate = AddPlate(button.m_name, buttons, isMain ? Accent : PaleAccent);
    plate.GetGameObject().AddComponent<LayoutElement>().SetMinHeight(ButtonHeight);
    AddLabel(plate, button.m_label, isMain ? MainLabel : Label);
    input.Listen(plate.GetGameObject(), button.m_name);
}

PhoneInput& Open(const Sheet& sheet)
{
    RectTransform& root = OpenOverAll("PhoneSheet");
    auto& input = root.GetGameObject().AddComponent<PhoneInput>();
    const float scale = root.GetGameObject().GetComponent<Canvas>()->ScaleFactor();
    RectTransform& surroundings = Fill(RectTransform::Create("PhoneSurroundings", &root));
    surroundings.GetGameObject().AddComponent<UIImage>().SetColour(Shade);
    input.Listen(surroundings.GetGameObject(), "");
    const int bar = int(Device::Current().m_safeArea.y / scale);
    auto& column = AddColumn(Fill(RectTransform::Create("Column", &root)), {Margin, Margin, Margin, Margin + bar}, 0);
    column.m_childAlignment = TextAnchor::LowerCenter;

    RectTransform& card = AddPlate("Card", column.GetTransform(), Paper);
    AddColumn(card, {Padding, Padding, Padding, Padding}, WideGap);
    RectTransform& texts = RectTransform::Create("Texts", &card);
    AddColumn(texts, {}, Gap);
    AddText(texts, sheet.m_from, From);
    AddHeading(texts, sheet);
    AddText(texts, sheet.m_text, Text);
    if (sheet.m_picture)
    {
        UIImage& picture = AddPicture("Picture", card, *sheet.m_picture);
        picture.SetPreserveAspect(true);
        picture.GetGameObject().AddComponent<LayoutElement>().SetPreferredHeight(PictureHeight);
    }
    RectTransform& buttons = RectTransform::Create("Buttons", &card);
    AddColumn(buttons, {}, Gap);
    for (const Sheet::Button& button : sheet.m_buttons)
        AddButton(input, buttons, button, &button == &sheet.m_buttons.front());
    return input;
}

} // namespace

Task<std::string> ShowSheet(Sheet sheet)
{
    return PhoneInput::ShowUntilPressed([sheet = std::move(sheet)]() -> PhoneInput& { return Open(sheet); });
}

} // namespace Phones
