#include "game/screens/settings/CreditsPopup.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "packages/ui/credits/CreditsData.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<CreditsPopup> s_type;
} // namespace

Engine::Task<> CreditsPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    Refresh();
    m_scroll->SetNormalisedPosition(1, 1);
}

void CreditsPopup::Refresh()
{
    for (Engine::Transform* line : m_container->Children()) // They go at the end of the frame.
        Engine::Destroy(&line->GetGameObject());
    const UI::CreditsData* credits = UI::CreditsData::LoadFromResources();
    if (!credits)
        return;
    Populate(credits->m_coreTeam);
    Populate(credits->m_management);
    Populate(credits->m_supportAndPublishing);
    Populate(credits->m_specialThanks);
    AddText("");
    Engine::Instantiate(*m_logo, m_container.Get()).SetActive(true);
    for (const std::string& notice : m_notices)
        Add(*m_noticeTemplate).SetText(notice);
    AddText("");
}

void CreditsPopup::Populate(std::span<const std::string> lines)
{
    if (lines.size() < 2)
        return;
    AddText("");
    for (const std::string& line : lines)
        if (line.starts_with('#'))
            Add(*m_titleTemplate).SetKey(line.substr(1));
        else
            AddText(line);
}

void CreditsPopup::AddText(std::string text)
{
    Add(*m_nameTemplate).SetText(std::move(text));
}

template<class T>
T& CreditsPopup::Add(const T& templateOfLine)
{
    T& line = Engine::Instantiate(templateOfLine, m_container.Get());
    line.GetGameObject().SetActive(true);
    return line;
}

void CreditsPopup::Describe(Engine::TypeBuilder<CreditsPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &CreditsPopup::m_titleTemplate, &CreditsPopup::m_nameTemplate, &CreditsPopup::m_noticeTemplate,
        &CreditsPopup::m_logo, &CreditsPopup::m_notices, &CreditsPopup::m_container, &CreditsPopup::m_scroll>();
}

} // namespace Game
