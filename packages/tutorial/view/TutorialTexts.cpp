#include "packages/tutorial/view/TutorialTexts.h"

#include "engine/objects/Values.h"

namespace Tutorial
{

namespace
{

const Engine::RegisteredType<CentredTutorialText> s_centred;
const Engine::RegisteredType<TargetedTutorialText> s_targeted;
const Engine::RegisteredType<TutorialText> s_text;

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

} // namespace Tutorial
