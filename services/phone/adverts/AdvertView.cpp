#include "services/phone/adverts/AdvertView.h"

#include "engine/device/Device.h"
#include "engine/objects/Scene.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectMask2D.h"
#include "packages/ui/layout/ImageContentFitter.h"
#include "services/phone/sheet/Parts.h"
#include "services/phone/sheet/PhoneInput.h"

#include <cmath>
#include <fstream>

namespace Phones
{

using namespace Engine;

namespace
{

constexpr Colour White{1, 1, 1, 1};
constexpr Colour Night{0.05F, 0.08F, 0.2F, 1};
constexpr Colour Glass{0.05F, 0.08F, 0.2F, 0.72F};
constexpr Colour PaleInk{0.33F, 0.38F, 0.5F, 1};
constexpr Colour Blue{0.145F, 0.408F, 0.69F, 1};
constexpr Colour Sun{1, 0.78F, 0.18F, 1};

constexpr Style Label{14, White, true};
constexpr Style Title{34, Night, true};
constexpr Style Text{17, PaleInk};
constexpr Style BannerTitle{18, White, true};
constexpr Style BannerCall{15, Night, true};

constexpr float PictureSeconds = 3.5F;
constexpr float FadeSeconds = 0.6F;
constexpr float Zoom = 0.08F; // How much a picture grows while it is seen.

std::vector<Image> ReadPictures(const std::filesystem::path& folder)
{
    std::vector<std::filesystem::path> files;
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(folder, none))
        files.push_back(entry.path());
    std::ranges::sort(files);
    std::vector<Image> pictures;
    for (const std::filesystem::path& path : files)
    {
        std::ifstream file(path, std::ios::binary);
        if (auto picture = ReadPng(std::string(std::istreambuf_iterator<char>(file), {})))
            pictures.push_back(*std::move(picture));
    }
    return pictures;
}

RectTransform& Place(RectTransform& rect, Vector2 anchor, Vector2 position, Vector2 size)
{
    rect.SetAnchorMin(anchor);
    rect.SetAnchorMax(anchor);
    rect.SetPivot(anchor);
    rect.SetAnchoredPosition(position);
    rect.SetSizeDelta(size);
    return rect;
}

UI::SmartText& AddLine(RectTransform& parent, const std::string& text, const Style& style, float top, float height)
{
    UI::SmartText& line = *AddText(parent, text, style);
    RectTransform& rect = Place(line.GetRectTransform(), {0.5F, 1}, {0, -top}, {0, height});
    rect.SetAnchorMin({0, 1});
    rect.SetAnchorMax({1, 1});
    line.SetFontData(&UI::FontData::m_alignment, TextAnchor::MiddleCenter);
    return line;
}

// Pictures of the game, one after the other, with the time that is left.
class FullScreenAdvert : public PhoneInput
{
public:
    void OnUpdate() override
    {
        PhoneInput::OnUpdate();
        m_seconds += Clock::Current().UnscaledDeltaTime();
        Refresh();
    }

    void Refresh()
    {
        for (std::size_t i = 0; i < m_pictures.size(); ++i)
            ShowPicture(i);
        const float left = m_duration - m_seconds;
        m_close->SetActive(left <= 0);
        m_timeLeft->GetGameObject().GetTransform().Parent()->GetGameObject().SetActive(left > 0);
        m_timeLeft->SetText(std::to_string(int(std::ceil(left))));
        if (m_skip)
            m_skip->SetActive(left > 0);
    }

    // The next one fades in over it.
    void ShowPicture(std::size_t index)
    {
        const float round = PictureSeconds * float(m_pictures.size());
        const float age = std::fmod(m_seconds - PictureSeconds * float(index) + round, round);
        UIImage& picture = *m_pictures[index];
        const bool isFirst = m_seconds < PictureSeconds && index == 0;
        picture.SetColour({1, 1, 1, isFirst ? 1 : std::clamp(age / FadeSeconds, 0.0F, 1.0F)});
        picture.SetNativeSize();
        RectTransform& rect = picture.GetRectTransform();
        rect.SetSizeDelta(rect.SizeDelta() * (1 + Zoom * age / PictureSeconds));
        if (age < FadeSeconds)
            rect.SetSiblingIndex(int(m_pictures.size()) - 1);
    }

    float m_duration = 0;
    float m_seconds = 0;
    std::vector<UIImage*> m_pictures;
    UI::SmartText* m_timeLeft = nullptr;
    GameObject* m_close = nullptr;
    GameObject* m_skip = nullptr;
};

// Covers its parent, whatever shape that has.
UIImage& AddBackground(RectTransform& parent, const Image& picture)
{
    UIImage& image = AddPicture("Scene", parent, picture);
    image.SetNativeSize();
    const Vector2 size = image.GetRectTransform().SizeDelta();
    auto& fitter = image.GetGameObject().AddComponent<UI::ImageContentFitter>();
    fitter.SetContentRect({-size.x / 2, -size.y / 2, size.x, size.y});
    fitter.SetContentFitMode(UI::ImageContentFitter::FitMode::Shrink);
    return image;
}

// In an upper corner: side 0 is the left one, 1 the right one.
GameObject& AddPill(RectTransform& top, std::string name, const std::string& label, float side)
{
    RectTransform& pill = AddPlate(std::move(name), top, Glass);
    Place(pill, {side, 1}, {side > 0 ? -14.0F : 14.0F, -14}, {label.size() > 2 ? 84.0F : 44.0F, 44});
    AddLabel(pill, label, Label);
    return pill.GetGameObject();
}

PhoneInput& Open(const std::vector<Image>& pictures, float seconds, bool canBeSkipped)
{
    RectTransform& root = OpenOverAll("PhoneAdvert");
    auto& advert = root.GetGameObject().AddComponent<FullScreenAdvert>();
    advert.m_duration = seconds;
    Fill(RectTransform::Create("Ground", &root)).GetGameObject().AddComponent<UIImage>().SetColour(Night);

    RectTransform& scenes = Fill(RectTransform::Create("Scenes", &root));
    for (const Image& picture : pictures)
        advert.m_pictures.push_back(&AddBackground(scenes, picture));

    RectTransform& safe = Fill(RectTransform::Create("Safe", &root));
    const Device& device = Device::Current();
    const Rect& area = device.m_safeArea;
    safe.SetAnchorMin({0, area.y / float(device.m_screenHeight)});
    safe.SetAnchorMax({1, (area.y + area.height) / float(device.m_screenHeight)});

    RectTransform& card = Place(AddPlate("Card", safe, White), {0.5F, 0}, {0, 18}, {364, 124});
    AddLine(card, "Riro", Title, 14, 52);
    AddLine(card, "One ball, one hole, and everybody at once.", Text, 72, 30);

    advert.m_timeLeft = AddPill(safe, "AdvertTime", "0", 1).GetComponentInChildren<UI::SmartText>();
    advert.m_close = &AddPill(safe, "AdvertClose", "Close", 1);
    advert.Listen(*advert.m_close, "AdvertClose");
    if (canBeSkipped)
    {
        advert.m_skip = &AddPill(safe, "AdvertSkip", "Skip", 0);
        advert.Listen(*advert.m_skip, "AdvertSkip");
    }
    advert.Refresh();
    return advert;
}

} // namespace

Task<bool> AdvertView::ShowFullScreen(float seconds, bool canBeSkipped) const
{
    const double begin = Clock::Current().UnscaledTime();
    const std::string pressed = co_await PhoneInput::ShowUntilPressed(
        [pictures = ReadPictures(m_pictures), seconds, canBeSkipped]() -> PhoneInput&
        { return Open(pictures, seconds, canBeSkipped); });
    co_return pressed == "AdvertClose" || Clock::Current().UnscaledTime() >= begin + seconds;
}

GameObject& AdvertView::OpenBanner(Adverts::Banner::AdPosition position, Adverts::Banner::AdSize size) const
{
    const Device& device = Device::Current();
    RectTransform& root = OpenOverAll("PhoneBanner", -1);
    const float scale = root.GetGameObject().GetComponent<Canvas>()->ScaleFactor();
    const Vector2 units = Adverts::Banner::SizeInPoints(size) * (device.m_dpi / 160 / scale);
    const Rect& area = device.m_safeArea;
    const bool isTop = position == Adverts::Banner::AdPosition::Top;
    const float edge = (isTop ? area.YMax() : area.y) / float(device.m_screenHeight);

    // The picture goes from side to side, with the advert's words in its middle.
    RectTransform& ground = RectTransform::Create("Ground", &root);
    ground.GetGameObject().AddComponent<UIImage>().SetColour(Blue);
    ground.GetGameObject().AddComponent<RectMask2D>();
    ground.SetAnchorMin({0, edge});
    ground.SetAnchorMax({1, edge});
    ground.SetPivot({0.5F, isTop ? 1.0F : 0.0F});
    ground.SetAnchoredPosition({});
    ground.SetSizeDelta({0, units.y});
    if (const std::vector<Image> pictures = ReadPictures(m_pictures); !pictures.empty())
        AddBackground(ground, pictures.front());
    RectTransform& strip = Place(RectTransform::Create("Banner", &ground), {0.5F, 0.5F}, {}, units);

    RectTransform& name = AddPlate("Name", strip, Blue);
    AddLabel(Place(name, {0, 0.5F}, {8, 0}, {74, units.y - 12}), "Riro", BannerTitle);
    RectTransform& call = AddPlate("Call", strip, Sun);
    AddLabel(Place(call, {1, 0.5F}, {-8, 0}, {172, units.y - 12}), "One ball, one hole", BannerCall);
    KeepOnLoad(root.GetGameObject());
    return root.GetGameObject();
}

} // namespace Phones
