#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/Assets.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/SpriteGraphic.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/VisualDataManager.h"
#include "packages/ui/text/LocaliseText.h"
#include "tests/game/screens/ScreensTest.h"

#include <set>

namespace Game
{

namespace
{

// The smallest letters that one reads with ease on a phone, whose width has 1080 units.
constexpr float Readable = 26;
constexpr float ReadableName = 40; // Of what has just been won.
// A button whose letters are smaller than this part of its neighbours' looks forgotten.
constexpr float LeastOfNeighbours = 0.67F;

// Texts that show only at times count, too: a last day, a purchase that is pending, the results.
void ShowAllTexts()
{
    for (auto* text : Engine::FindObjects<UI::LocaliseSmartText>(true))
        for (Engine::Transform* above = &text->GetTransform(); above; above = above->Parent())
            if (!above->GetGameObject().ActiveSelf())
                above->GetGameObject().SetActive(true);
}

// The labels of buttons of one height beside each other; other texts stand alone.
using Row = std::tuple<const Engine::Transform*, float, std::string>;

Row RowOf(const UI::LocaliseSmartText& text)
{
    const auto* button = text.GetGameObject().GetComponentInParent<UI::SuperButton>();
    if (!button || !text.GetGameObject().GetComponentInParent<UI::SuperButtonVisual>())
        return {&text.GetTransform(), 0.0F, ""};
    return {button->GetTransform().Parent(), Engine::RectTransform::Of(&button->GetTransform())->Size().y, text.Name()};
}

std::string FindFaults()
{
    struct Written
    {
        const UI::LocaliseSmartText* m_text;
        float m_size;
        bool m_isWhole;
    };
    std::vector<Written> texts;
    std::map<Row, float> largest;
    for (const auto* localised : Engine::FindObjects<UI::LocaliseSmartText>())
    {
        UI::SmartText& text = *localised->TextComponent();
        if (text.GetText().empty())
            continue;
        const UI::SmartTextGenerator& laidOut = text.CachedSmartTextGenerator();
        texts.push_back({localised, float(laidOut.FontSize()) / text.PixelsPerUnit(), laidOut.IsWhole()});
        float& size = largest[RowOf(*localised)];
        size = std::max(size, texts.back().m_size);
    }
    std::string faults;
    for (const auto& [text, size, isWhole] : texts)
        if (const float beside = largest[RowOf(*text)];
            size < Readable || !isWhole || size < LeastOfNeighbours * beside)
            faults += Engine::Format(
                "\n{0}: '{1}' in {2} beside {3}", text->Key(), text->TextComponent()->GetText(), int(size),
                int(beside));
    return faults;
}

// ---- Pictures ------------------------------------------------------------------------------------------------------

bool IsClear(const Engine::Graphic& graphic)
{
    float alpha = graphic.GetColour().a;
    for (const Engine::GameObject* object = &graphic.GetGameObject(); object; object = object->Parent())
        if (const auto* group = object->GetComponent<Engine::CanvasGroup>())
            alpha *= group->Alpha();
    return alpha == 0;
}

std::string PathOf(const Engine::Transform& transform)
{
    return (transform.Parent() ? PathOf(*transform.Parent()) + "/" : "") + transform.Name();
}

std::string LookOf(const Engine::Graphic& graphic)
{
    if (const auto* text = dynamic_cast<const UI::SmartText*>(&graphic))
        return "'" + text->GetText() + "'";
    const auto* picture = dynamic_cast<const Engine::SpriteGraphic*>(&graphic);
    const Engine::Sprite* sprite = picture ? picture->ActiveSprite() : nullptr;
    return sprite ? Engine::Assets::Current().PathOf(*sprite).value_or("a picture") : "a plain box";
}

// All that shows in a scene, a line for each text and picture.
std::set<std::string> LookAt(const Engine::Scene& scene)
{
    std::set<std::string> seen;
    for (const auto* graphic : Engine::FindObjects<Engine::Graphic>())
    {
        if (graphic->GetGameObject().GetScene() != &scene || !graphic->IsActiveAndEnabled() || IsClear(*graphic))
            continue;
        const Engine::Colour32 colour = Engine::ToColour32(graphic->GetColour());
        seen.insert(Engine::Format(
            "{0}: {1} in {2}, {3}, {4}", PathOf(graphic->GetTransform()), LookOf(*graphic), int(colour.r),
            int(colour.g), int(colour.b)));
    }
    return seen;
}

} // namespace

// Each by the triggers and buttons that lead there.
using Way = std::vector<std::string>;

const auto Screens = testing::Values(
    Way{"Store", "MainMenu"}, Way{"Store"}, Way{"Customization"}, Way{"ChestInfoPopup"},
    Way{"CustomizationUnlockedPopup"}, Way{"LevelUpPopup"}, Way{"RewardPopup"}, Way{"FTOPopup"}, Way{"EnterNamePopup"},
    Way{"TutorialPopup"}, Way{"JoinFriendsPopup"}, Way{"RateGamePopup"}, Way{"ShareScreen"}, Way{"CloudConflict"},
    Way{"NotificationTurnOn"}, Way{"PurchaseConfirmationPopup"}, Way{"PurchaseMessagePopup"}, Way{"Settings"},
    Way{"Settings", "InboxPopup"}, Way{"Settings", "CreditsPopup"}, Way{"QuitPopup"});
const auto Others = testing::Values(Way{"Settings", "PrivacyButton"}, Way{"LobbyUI"}, Way{"LobbyUI", "ToyUI"});

class NamesTest : public ScreensTest
{
protected:
    NamesTest() : ScreensTest({}, std::make_shared<Engine::FreeTypeFonts>()) {}

    void Speak(const std::string& language)
    {
        const Engine::Task<bool> changing = Localisation::LocalisationManager::Instance()->ChangeLanguage(language);
        while (!changing.IsComplete())
            Step();
        Pass(0.05F); // Layouts follow.
    }
};

class TextsTest : public NamesTest, public testing::WithParamInterface<Way>
{
protected:
    void Go(const std::string& step)
    {
        if (step.ends_with("Button"))
            return Press(step);
        Fire(step);
        ASSERT_EQ(Active(), step);
    }
};

TEST_P(TextsTest, CanBeReadInEveryLanguage)
{
    for (const std::string& step : GetParam())
        Go(step);
    ShowAllTexts();
    for (const std::string& language : Localisation::LocalisationManager::Instance()->SupportedLanguages())
    {
        Speak(language);
        const std::string faults = FindFaults();
        EXPECT_TRUE(faults.empty()) << language << faults;
    }
}

TEST_F(NamesTest, HaveRoomInThePopupOfANewItem)
{
    constexpr CustomizationType Winnable[] = {
        CustomizationType::Balls, CustomizationType::Flags, CustomizationType::Trails, CustomizationType::GoalVFX};

    Fire("CustomizationUnlockedPopup");
    auto& name = *Find<UI::LocaliseSmartText>("Name");
    UI::SmartText& text = *name.TextComponent();
    for (const std::string& language : Localisation::LocalisationManager::Instance()->SupportedLanguages())
    {
        Speak(language);
        for (const CustomizationType type : Winnable)
            for (const auto* item : VisualDataManager::Instance()->GetCustomisationDatabase(type).GetDefinitions(true))
            {
                name.SetKey(GetNameKey(*item));
                const UI::SmartTextGenerator& laidOut = text.CachedSmartTextGenerator();
                EXPECT_TRUE(laidOut.IsWhole() && float(laidOut.FontSize()) / text.PixelsPerUnit() >= ReadableName)
                    << language << ": " << text.GetText();
            }
    }
}

// Watches what comes with a screen, from the first frame on. A match's come behind the loading screen.
class FirstFramesTest : public TextsTest
{
protected:
    using Scenes = std::map<std::string, std::set<std::string>>;

    static Scenes LookAtAll()
    {
        Scenes scenes;
        for (const auto& scene : Engine::SceneList::Current().Scenes())
            scenes[scene->Name()] = LookAt(*scene);
        return scenes;
    }

    void StepFriend() override
    {
        if (m_isWatching)
            for (auto& [scene, lines] : LookAtAll())
                m_seen[scene].merge(lines);
    }

    bool m_isWatching = false;
    Scenes m_seen;
};

TEST_P(FirstFramesTest, ShowNothingThatIsntThereLater)
{
    // A flash, and a level that rises.
    constexpr std::string_view OnPurpose[] = {"ShareScreen/Flash/Light", "LevelUpPopup/Canvas/SafeArea/Popup/Shield/"};

    Pass(2); // Clocks of a new game.
    const std::string& screen = GetParam().back();
    for (const std::string& trigger : GetParam())
        if (trigger != screen)
            Fire(trigger);
    const Scenes before = LookAtAll();
    m_isWatching = true;
    Fire(screen);
    Pass(0.5F);
    bool isAnyNew = false;
    for (const auto& [scene, lines] : LookAtAll())
    {
        if (before.contains(scene))
            continue;
        isAnyNew = true;
        for (const std::string& line : m_seen[scene])
            EXPECT_TRUE(
                lines.contains(line) ||
                std::ranges::any_of(OnPurpose, [&](auto& start) { return line.starts_with(start); }))
                << line;
    }
    EXPECT_TRUE(isAnyNew);
}

const auto NameOf = [](const testing::TestParamInfo<Way>& test) { return test.param.back(); };
INSTANTIATE_TEST_SUITE_P(Screens, TextsTest, Screens, NameOf);
INSTANTIATE_TEST_SUITE_P(Others, TextsTest, Others, NameOf);
INSTANTIATE_TEST_SUITE_P(Screens, FirstFramesTest, Screens, NameOf);

} // namespace Game
