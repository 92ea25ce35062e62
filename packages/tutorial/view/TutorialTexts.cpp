#include "packages/tutorial/view/TutorialTexts.h"

#include "engine/objects/Values.h"

namespace Tutorial
{

namespace
{

const Engine::RegisteredType<CentredTutorialText> s_centred;
const Engine::RegisteredType<TargetedTutorialText> s_targeted;
const Engine::RegisteredType<TutorialText> s_text;
const Engine::RegisteredType<TutorialPlate> s_plate;

void ShowText(UI::LocaliseSmartText& text, std::string key)
{
    text.GetGameObject().SetActive(true);
    text.SetKey(std::move(key));
}

} // namespace

void CentredTutorialText::Show(std::string_view targetTag, int targetIndex, std::string key, bool above)
{
    m_above = above;
    SetTarget(targetTag, targetIndex);
    m_smartText->SetFontData(
        &UI::FontData::m_alignment, above ? Engine::TextAnchor::LowerCenter : Engine::TextAnchor::UpperCenter);
    ShowText(*m_localiseText, std::move(key));
}

void CentredTutorialText::Hide()
{
    ATargetedTutorialView::Hide();
    m_localiseText->GetGameObject().SetActive(false);
}

void CentredTutorialText::Position()
{
    const Engine::Rect target = GetTargetAlignment(m_padding);
    m_smartText->GetRectTransform().SetAnchoredPosition({0, m_above ? target.YMax() : target.y});
}

void TargetedTutorialText::Show(
    std::string_view targetTag, int targetIndex, std::string key, HighlightOrientation orientation)
{
    struct Place
    {
        Engine::Vector2 m_anchor;
        Engine::Vector2 m_pivot;
    };
    static constexpr Place Places[] = {
        {{0.5F, 1}, {0.5F, 0}}, {{0.5F, 0}, {0.5F, 1}}, {{0, 0.5F}, {1, 0.5F}}, {{1, 0.5F}, {0, 0.5F}}};

    SetTarget(targetTag, targetIndex);
    const Place& place = Places[std::size_t(orientation)];
    auto& transform = static_cast<Engine::RectTransform&>(m_text->GetTransform());
    transform.SetAnchorMin(place.m_anchor);
    transform.SetAnchorMax(place.m_anchor);
    transform.SetPivot(place.m_pivot);
    ShowText(*m_text, std::move(key));
}

void TargetedTutorialText::Hide()
{
    ATargetedTutorialView::Hide();
    m_text->GetGameObject().SetActive(false);
}

void TutorialText::Show(std::string key)
{
    m_visible = true;
    ShowText(*m_text, std::move(key));
}

void TutorialText::Hide()
{
    m_visible = false;
    m_text->GetGameObject().SetActive(false);
}

void CentredTutorialText::Describe(Engine::TypeBuilder<CentredTutorialText>& type)
{
    type.Base<ATargetedTutorialView>();
    type.Fields<
        &CentredTutorialText::m_padding, &CentredTutorialText::m_smartText, &CentredTutorialText::m_localiseText>();
}

void TargetedTutorialText::Describe(Engine::TypeBuilder<TargetedTutorialText>& type)
{
    type.Base<ATargetedTutorialView>();
    type.Fields<&TargetedTutorialText::m_text>();
}

void TutorialText::Describe(Engine::TypeBuilder<TutorialText>& type)
{
    type.Base<ATutorialView>();
    type.Fields<&TutorialText::m_text>();
}

// ---- The ground behind a text --------------------------------------------------------------------------------------

void TutorialPlate::OnLateUpdate()
{
    using enum Engine::TextAnchor;
    Engine::RectTransform& text = m_text->GetRectTransform();
    const Engine::Rect room = text.GetRect();
    const Engine::Vector2 size{std::min(m_text->PreferredWidth(), room.width), m_text->PreferredHeight()};
    const Engine::TextAnchor alignment = m_text->GetFontData().m_alignment;
    float middle = room.y + room.height / 2;
    if (alignment == UpperCenter)
        middle = room.YMax() - size.y / 2;
    else if (alignment == LowerCenter)
        middle = room.y + size.y / 2;

    Engine::RectTransform& plate = GetRectTransform();
    const bool isShown = m_text->IsActiveAndEnabled() && !m_text->GetText().empty();
    plate.SetLocalScale(isShown ? text.LocalScale() : Engine::Vector3());
    plate.SetSizeDelta(size + 2 * m_margin);
    plate.SetLocalPosition(text.LocalPosition() + Engine::Vector3{room.x + room.width / 2, middle, 0});
}

void TutorialPlate::Describe(Engine::TypeBuilder<TutorialPlate>& type)
{
    type.Base<Engine::UIImage>();
    type.Fields<&TutorialPlate::m_text, &TutorialPlate::m_margin>();
}

} // namespace Tutorial
