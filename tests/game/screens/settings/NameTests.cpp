#include "engine/device/Input.h"
#include "game/player/NUFManager.h"
#include "game/profile/RIROSave.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "packages/ui/text/SmartText.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

class NameTest : public ScreensTest
{
protected:
    static UI::SmartTextInputField& Field() { return *Find<UI::SmartTextInputField>("NameField"); }
    const std::string& Name() const { return m_game.Player().Name(); }
    void Choose(std::string_view name)
    {
        Field().SetText("");
        Field().Append(name);
        Press("OkayButton");
        Rest();
    }
};

TEST_F(NameTest, IsCheckedAsItIsTyped)
{
    const struct
    {
        const char* m_typed;
        const char* m_name;
        bool m_isEnough = true;
    } cases[] = {
        {" Ann  Lee. ", "Ann Lee "},
        {"Zo\u00EB_9!-'", "Zo\u00EB_9!-'"},
        {"Bo@#<b>,/", "Bob"},
        {"  Al ", "Al ", false},
        {"Maximilian the Great", "Maximilian t"},
        {"\u0E1B\u0E34\u0E48\u0E19", "\u0E1B\u0E34\u0E48\u0E19"}, // Thai, with a vowel and a tone on one letter.
        {"\u092E\u0940\u0930\u093E", "\u092E\u0940\u0930\u093E"}, // Hindi.
        {"\u05E9\u05DC\u05D5\u05DD", "\u05E9\u05DC\u05D5\u05DD"},
        {"\u7F8E\u54B2\u3055\u3093", "\u7F8E\u54B2\u3055\u3093"},
        {"\u3164\u3164\u3164\u200B\u202E", "", false}, // What nobody can see.
        {"\u0301\u0301\u0301", "", false}};
    Fire("EnterNamePopup");
    EXPECT_EQ(Field().GetText(), "Ann");
    for (const auto& [typed, name, isEnough] : cases)
    {
        Field().SetText("");
        Field().Append(typed);
        EXPECT_EQ(Field().GetText(), name);
        Step();
        EXPECT_EQ(CanPress("OkayButton"), isEnough) << name;
    }
    Field().SetText("AnnLee");
    Field().SetCaretPosition(0);
    Field().Append(" ");
    EXPECT_EQ(Field().GetText(), "AnnLee");
}

TEST_F(NameTest, NewPlayersAreAskedForItOnce)
{
    Fire("EnterNamePopup");
    Choose("Tavelu1234"); // As the back-end calls new players.
    for (const bool answers : {false, true})
    {
        RIROSave::PlayerAskedForName.Set(false);
        NUFManager::Instance()->SetNUFPart(NUFManager::SECOND_GAME);
        Press("PlayButton");
        WaitFor("EnterNamePopup");
        EXPECT_EQ(Field().GetText(), "");
        if (answers)
            Choose("Mia");
        else
        {
            Press("CloseButton");
            WaitFor("MainMenu");
            EXPECT_EQ(Name(), "Tavelu1234");
            Press("PlayButton");
        }
        WaitFor("TutorialPopup");
        Fire("Back");
    }
    EXPECT_EQ(Name(), "Mia");
    EXPECT_TRUE(std::ranges::any_of(
        Engine::FindObjects<UI::SmartText>(), [](const auto* text) { return text->GetText() == "Mia"; }));
    EXPECT_TRUE(RIROSave::PlayerChangedName.Get());
}

TEST_F(NameTest, WhoSkipsTheLessonsIsAskedForItAtOnce)
{
    Fire("EnterNamePopup");
    Choose("Tavelu1234");
    RIROSave::PlayerAskedForName.Set(false);
    NUFManager::Instance()->ResetNUF();
    Flow().CreateGuidedMatch().Forget();
    WaitFor("WaitingForPlayers");
    Pass(2);
    Press("SkipButton");
    Press("MessageButton2"); // The lessons aren't lost by a slip.
    WaitFor("EnterNamePopup");
    Choose("Mia");
    WaitFor("MainMenu");
    EXPECT_TRUE(NUFManager::GetNUFCompleted());
}

TEST_F(NameTest, StaysUntilTheBackEndTakesAnother)
{
    Fire("EnterNamePopup");
    m_backEnd.m_losesRequest = [](std::string_view path) { return path == "/user/alias"; };
    Choose("Mia");
    EXPECT_EQ(Active(), "EnterNamePopup");
    EXPECT_EQ(Name(), "Ann");
    EXPECT_FALSE(RIROSave::PlayerChangedName.Get());

    m_backEnd.m_losesRequest = [](auto) { return false; };
    Engine::Input::Current().m_keys.push_back({.m_key = Engine::Key::Return, .m_character = U'\n'});
    WaitFor("MainMenu");
    EXPECT_EQ(Name(), "Mia");
}

} // namespace Game
