#include "packages/ui/cheats/CheatSystemScreen.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "packages/ui/cheats/CheatButtonContents.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<CheatSystemScreen> s_type;

// What stands behind the page in a path; none when the path leads elsewhere.
std::optional<std::string_view> Below(std::string_view page, std::string_view path)
{
    if (page.empty())
        return path;
    if (!path.starts_with(page))
        return std::nullopt;
    path.remove_prefix(page.size());
    if (path.starts_with('/'))
        return path.substr(1);
    return path.empty() ? std::optional(path) : std::nullopt;
}

} // namespace

void CheatSystemScreen::Describe(Engine::TypeBuilder<CheatSystemScreen>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &CheatSystemScreen::m_tints, &CheatSystemScreen::m_panel, &CheatSystemScreen::m_generalParent,
        &CheatSystemScreen::m_textOutputArea, &CheatSystemScreen::m_buttonParent,
        &CheatSystemScreen::m_cheatButtonTemplate, &CheatSystemScreen::m_navigationButtonTemplate,
        &CheatSystemScreen::m_breadcrumbParent, &CheatSystemScreen::m_breadcrumbButtonTemplate,
        &CheatSystemScreen::m_cheatValueInput, &CheatSystemScreen::m_customCheatScreens, &CheatSystemScreen::m_path>();
    type.Method<&CheatSystemScreen::Hide>("Hide");
}

void CheatSystemScreen::OnWake()
{
    BaseSingleton::OnWake();
    m_buttonParent->SetProvider(this);
}

void CheatSystemScreen::AddCheats(HasCheats& provider)
{
    m_cheats.push_back(provider.Cheats());
}

// ---- Showing -------------------------------------------------------------------------------------------------------

bool CheatSystemScreen::IsShown() const
{
    return m_panel->ActiveSelf();
}

void CheatSystemScreen::Show()
{
    const auto* context = Engine::FindObject<CheatMenuContext>();
    m_panel->SetActive(true);
    Tell("");
    OpenPage(context ? context->m_path : m_path);
    m_onCheatScreenShown.Raise();
}

void CheatSystemScreen::Hide()
{
    m_panel->SetActive(false);
    m_onCheatScreenHidden.Raise();
}

void CheatSystemScreen::GoBack()
{
    if (!m_generalParent->ActiveSelf()) // A custom screen lies on its page.
        return OpenPage(m_path);
    if (m_path.empty())
        return Hide();
    const std::size_t slash = m_path.rfind('/');
    OpenPage(slash == m_path.npos ? "" : m_path.substr(0, slash));
}

void CheatSystemScreen::Tell(const std::string& text)
{
    m_textOutputArea->SetText(SmartTextParser::Escape(text));
}

void CheatSystemScreen::OpenPage(const std::string& path)
{
    m_path = path;
    ShowCustomScreen(nullptr);
    m_cheatValueInput->Hide();
    ListEntries();
    m_buttonParent->ResetAll(true);
}

void CheatSystemScreen::ShowCustomScreen(CustomCheatScreen* screen)
{
    for (const Engine::Ref<CustomCheatScreen>& custom : m_customCheatScreens)
        custom->Hide();
    if (screen)
        screen->Show();
    m_generalParent->SetActive(!screen);
    ShowBreadcrumbs();
    if (screen)
        AddBreadcrumb(screen->m_label, m_path);
}

// The way to the current page, each part a button.
void CheatSystemScreen::ShowBreadcrumbs()
{
    for (BreadcrumbButton* breadcrumb : std::exchange(m_breadcrumbs, {}))
        Engine::Destroy(&breadcrumb->GetGameObject());
    AddBreadcrumb("Cheats", "");
    for (std::size_t end = 0, start = 0; start < m_path.size(); start = end + 1)
    {
        end = std::min(m_path.find('/', start), m_path.size());
        AddBreadcrumb(m_path.substr(start, end - start), m_path.substr(0, end));
    }
}

void CheatSystemScreen::AddBreadcrumb(const std::string& label, const std::string& path)
{
    auto& breadcrumb = Engine::Instantiate(*m_breadcrumbButtonTemplate, m_breadcrumbParent.Get());
    breadcrumb.SetName(label);
    breadcrumb.m_button->SetContent(SuperButtonText(label));
    breadcrumb.m_button->m_onClick.Add([this, path] { OpenPage(path); });
    m_breadcrumbs.push_back(&breadcrumb);
}

// ---- The buttons of a page -----------------------------------------------------------------------------------------

void CheatSystemScreen::ListEntries()
{
    m_entries.clear();
    for (const std::vector<Cheat>& cheats : m_cheats)
        for (const Cheat& cheat : cheats)
            Add(cheat, &cheat, [this, &cheat] { Press(cheat); });
    for (const Engine::Ref<CustomCheatScreen>& screen : m_customCheatScreens)
        Add(*screen, nullptr, [this, screen = screen.Get()] { ShowCustomScreen(screen); });
    constexpr int PagesFirst = std::numeric_limits<int>::min();
    std::ranges::stable_sort(
        m_entries, {}, [](const Entry& entry) { return entry.m_button ? entry.m_button->m_priority : PagesFirst; });
}

void CheatSystemScreen::Add(const ICreatesCheatButton& button, const Cheat* cheat, std::function<void()> press)
{
    const std::optional<std::string_view> rest = Below(m_path, button.m_path);
    if (!rest)
        return;
    const std::string page(rest->substr(0, rest->find('/')));
    if (page.empty())
        m_entries.push_back({button.m_label, std::move(press), &button, cheat});
    else if (std::ranges::none_of(m_entries, [&](const Entry& e) { return !e.m_button && e.m_label == page; }))
        m_entries.push_back({page, [this, path = (m_path.empty() ? "" : m_path + "/") + page] { OpenPage(path); }});
}

ScrollGridObject& CheatSystemScreen::ScrollGridTemplate(int itemIndex)
{
    if (m_entries[std::size_t(itemIndex)].m_button)
        return *m_cheatButtonTemplate;
    return *m_navigationButtonTemplate;
}

void CheatSystemScreen::UpdateScrollGridObject(ScrollGridObject& object, int itemIndex)
{
    const Entry& entry = m_entries[std::size_t(itemIndex)];
    SuperButton& button = *static_cast<CheatButton&>(object).m_button;
    object.SetName(entry.m_label);
    button.SetContent(SuperButtonText(entry.m_label));
    button.m_onClick.Clear();
    button.m_onClick.Add(entry.m_press);
    if (!entry.m_button)
        return;
    const auto* toggle = entry.m_cheat ? std::get_if<Cheat::Switch>(&entry.m_cheat->m_action) : nullptr;
    const bool takesValue = entry.m_cheat && std::holds_alternative<Cheat::ValueAction>(entry.m_cheat->m_action);
    button.SetContent(SuperButtonColourTint(m_tints.At(entry.m_button->m_tint)));
    button.SetContent(SuperButtonToggle(toggle ? std::optional(toggle->m_isOn()) : std::nullopt));
    button.SetInteractable(takesValue || IsValid(*entry.m_button, ""));
}

bool CheatSystemScreen::IsValid(const ICreatesCheatButton& button, const std::string& value) const
{
    return button.m_validator.empty() || m_validators.at(button.m_validator)(value);
}

void CheatSystemScreen::Press(const Cheat& cheat)
{
    if (const auto* action = std::get_if<Cheat::Action>(&cheat.m_action))
        Tell((*action)());
    else if (const auto* change = std::get_if<Cheat::Switch>(&cheat.m_action))
        change->m_set(!change->m_isOn());
    else
        m_cheatValueInput->Ask(
            cheat.m_label, [this, &cheat](const std::string& value) { return IsValid(cheat, value); },
            [this, &cheat](const std::string& value) { Tell(std::get<Cheat::ValueAction>(cheat.m_action)(value)); });
    m_buttonParent->RefreshVisibleObjects(); // Some may be usable now, or not any more.
}

} // namespace UI
