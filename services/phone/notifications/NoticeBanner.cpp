/*
 * Shows due notices as cards that slide in over the application, and waits until one is tapped or
 * the time is up. ShowNotices runs the endless loop, Open builds the cards, and NoticeCards
 * reports the outcome through m_tapped. One batch is shown at a time; what falls due meanwhile
 * stays on the board until the next round.
 */
#include "services/phone/notifications/NoticeBanner.h"

#include "engine/animation/Tween.h"
#include "engine/application/Application.h"
#include "engine/async/FrameLoop.h"
#include "engine/device/DeepLinks.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/objects/Scene.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventSystem.h"
#include "services/phone/Phone.h"
#include "services/phone/sheet/Parts.h"

namespace Phones
{

using namespace Engine;

namespace
{

constexpr float Seconds = 7;
constexpr float SlideIn = 0.3F;
constexpr float Height = 160; // More than a card has.
constexpr int Margin = 10;
constexpr int Padding = 16;
constexpr float Gap = 3;

constexpr Colour Paper{1, 1, 1, 1};
constexpr Colour Ink{0.11F, 0.11F, 0.12F, 1};
constexpr Colour PaleInk{0.38F, 0.39F, 0.41F, 1};

constexpr Style From{12, PaleInk, true};
constexpr Style Title{17, Ink, true};
constexpr Style Text{15, PaleInk};

// Takes only what the person does on the cards, whether the application has its own input on or not.
class NoticeCards : public Component
{
public:
    static constexpr int ExecutionOrder = -32001;

    void OnUpdate() override
    {
        // Events that belong to a card are removed from the shared list, so whatever reads the
        // input afterwards doesn't see them.
        std::erase_if(Input::Current().m_pointers, [this](const PointerEvent& event) { return Takes(event); });
        // Unscaled, so a paused or slowed game doesn't hold the cards on the screen.
        m_secondsLeft -= Clock::Current().UnscaledDeltaTime();
        if (m_secondsLeft <= 0)
            m_tapped.SetResult(std::nullopt);
    }

    std::vector<const Transform*> m_cards;
    Completion<std::optional<std::size_t>> m_tapped; // None when nobody wanted any.

private:
    bool Takes(const PointerEvent& event)
    {
        // The press decides who owns the gesture. If it begins on a card, all that follows up to
        // the release is taken, even off the card; if it begins elsewhere, all is left to the
        // application. It counts as a tap only when released on the same card: down on card 1 and
        // up on card 0 is taken but opens nothing.
        const std::optional<std::size_t> card = CardAt(event.m_position);
        if (event.m_phase == PointerEvent::Phase::Down)
            m_pressed = card;
        if (!m_pressed)
            return false;
        if (event.m_phase == PointerEvent::Phase::Up && card == std::exchange(m_pressed, std::nullopt))
            m_tapped.SetResult(card);
        return true;
    }

    std::optional<std::size_t> CardAt(Vector2 point) const
    {
        // The ray mostly meets a part of a card, such as its text, so the card is found through
        // the parents. If it meets nothing, the loop doesn't start.
        const GameObject* reached = EventSystem::Raycast(point).m_object;
        for (std::size_t i = 0; reached && i < m_cards.size(); ++i)
            if (reached->GetTransform().IsChildOf(*m_cards[i]))
                return i;
        return std::nullopt;
    }

    float m_secondsLeft = Seconds;
    std::optional<std::size_t> m_pressed;
};

NoticeCards& Open(const std::vector<Notice>& notices)
{
    const Device& device = Device::Current();
    RectTransform& root = OpenOverAll("PhoneNotices", 1);
    KeepOnLoad(root.GetGameObject());
    const float scale = root.GetGameObject().GetComponent<Canvas>()->ScaleFactor();
    const Rect& area = device.m_safeArea;
    // The strip above the safe area, turned from pixels into canvas units. With a screen height of
    // 2400, y 60, height 2220 and scale 3 it is (2400 - 60 - 2220) / 3 = 40, which is added to the
    // margin.
    const int notch = int((float(device.m_screenHeight) - area.y - area.height) / scale);
    RectTransform& column = Fill(RectTransform::Create("Column", &root));
    AddColumn(column, {Margin, Margin, Margin + notch, Margin}, Margin).m_childAlignment = TextAnchor::UpperCenter;

    auto& cards = root.GetGameObject().AddComponent<NoticeCards>();
    for (const Notice& notice : notices)
    {
        RectTransform& card = AddPlate("PhoneNotice", column, Paper);
        AddColumn(card, {Padding, Padding, Padding - 4, Padding - 4}, Gap);
        AddText(card, "Riro", From);
        AddText(card, notice.m_title, Title);
        AddText(card, notice.m_text, Text);
        cards.m_cards.push_back(&card);
    }
    // Starts above its place by 160 for each notice, so two begin at 320, and slides to zero, even
    // while the game's time stands still.
    column.SetAnchoredPosition({0, Height * float(notices.size())});
    Tween::To(column, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, Vector2{}, SlideIn)
        .IgnoreTimeScale();
    return cards;
}

} // namespace

Task<> ShowNotices(Phone& phone, Application& application)
{
    while (true)
    {
        // Comes first so that each continue below waits for a frame instead of spinning.
        co_await NextFrame();
        // Notices are taken off the board before the permission is checked, so those that fall due
        // without it are dropped and not shown later.
        const std::vector<Notice> due = phone.m_notices.TakeDue();
        if (due.empty() || !phone.m_permissions.HasUserAuthorizedPermission(Permissions::Notices))
            continue;
        NoticeCards& cards = Open(due);
        const std::optional<std::size_t> tapped = co_await cards.m_tapped.GetTask();
        Destroy(&cards.GetGameObject());
        if (!tapped)
            continue;
        // The link is opened while the application is out of focus, as if the person had come back
        // to it from outside. The index fits because Open adds the cards in the order of due.
        application.Focus(false);
        if (const std::string& link = due[*tapped].m_link; !link.empty())
            DeepLinks::Current().Open(link);
        application.Focus(true);
    }
}

} // namespace Phones
