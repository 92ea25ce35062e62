#include "engine/objects/Instantiate.h"
#include "engine/scenes/Assets.h"
#include "game/interface/widgets/CurrencySpendButton.h"
#include "game/interface/widgets/GainFlows.h"
#include "game/player/NUFManager.h"
#include "game/screens/rewards/LevelUpPopup.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

class GainTest : public ScreensTest
{
protected:
    // On the main menu.
    template<class T>
    T& Add(std::string_view name)
    {
        return Engine::Instantiate(*Engine::LoadResource<T>(name), &Engine::FindObject<RIROPopup>()->GetTransform());
    }
    static std::string TextIn(const Engine::Component& part, std::string_view name)
    {
        for (const auto* text : part.GetGameObject().GetComponentsInChildren<UI::SmartText>(true))
            if (text->Name() == name)
                return text->GetText();
        return "none";
    }

    Economy& m_economy = m_game.Managers().m_economy;
};

} // namespace

TEST(CoinGainFlow, ManyCoinsAreNeverManyMorePictures)
{
    for (const auto& [coins, pictures] :
         std::map<int, int>{{0, 0}, {1, 1}, {10, 12}, {50, 59}, {100, 100}, {200, 140}, {1000, 187}, {100'000, 199}})
        EXPECT_EQ(CoinGainFlow::ParticlesFor(coins), pictures) << coins;
}

TEST_F(GainTest, TheCounterWaitsForItsCoins)
{
    auto& counter = Add<CurrencyDisplayUI>("Interface/Gains/CoinCounter");
    auto& flow = *counter.GetGameObject().GetComponentInChildren<CoinGainFlow>();
    const auto shown = [&] { return TextIn(counter, "Amount"); };
    Step();
    EXPECT_EQ(shown(), "0");
    m_economy.m_currency.AddCoins(500);
    flow.PlayerGainedCoins(500, Engine::FindObject<RIROPopup>()->GetTransform());
    while (!flow.HasParticleReachedTarget())
    {
        ASSERT_EQ(shown(), "0");
        Step();
    }
    Pass(0.3F);
    EXPECT_GT(std::stoi(shown()), 0);
    EXPECT_LT(std::stoi(shown()), 500);
    Pass(3);
    EXPECT_EQ(shown(), "500");
    EXPECT_TRUE(flow.HasCompleted());

    EXPECT_TRUE(m_economy.m_currency.TrySpendValue(200, CurrencyTypes::PREMIUM));
    Pass(0.3F);
    EXPECT_LT(std::stoi(shown()), 500);
    m_economy.m_currency.AddCurrencyValue(1000, CurrencyTypes::PREMIUM, true);
    EXPECT_EQ(shown(), "1300");
}

TEST_F(GainTest, ClearedCoinsAreGoneAtOnce)
{
    auto& counter = Add<CurrencyDisplayUI>("Interface/Gains/CoinCounter");
    auto& flow = *counter.GetGameObject().GetComponentInChildren<CoinGainFlow>();
    flow.PlayerGainedCoins(100, counter.GetTransform());
    Pass(0.5F);
    EXPECT_GT(flow.GetTransform().Children().size(), 5);
    flow.Clear();
    Step();
    EXPECT_EQ(flow.GetTransform().Children().size(), 0);
    EXPECT_FALSE(flow.HasParticleReachedTarget());
}

TEST_F(GainTest, AButtonTakesWhatItCosts)
{
    auto& button = Add<RIROSuperButton>("Interface/Gains/SpendButton");
    auto& price = *button.GetComponent<CurrencySpendButton>();
    std::vector<bool> answers;
    price.m_onPurchaseCallback.Add([&](bool hasPaid) { answers.push_back(hasPaid); });
    price.SetCostData(CurrencyTypes::PREMIUM, 30);
    m_economy.m_currency.AddCoins(50);
    Step();
    EXPECT_EQ(TextIn(button, "Label"), "30");
    button.m_onClick.Raise();
    button.m_onClick.Raise();
    EXPECT_EQ(answers, (std::vector<bool>{true, false}));
    EXPECT_EQ(m_economy.m_currency.Coins(), 20);
}

TEST_F(GainTest, TheBarFillsOverAllNewLevelsAndThenTheirPrizesShow)
{
    auto& level = Add<CurrentLevelUI>("Interface/Gains/LevelBar");
    const auto& bar = *level.GetGameObject().GetComponentInChildren<Engine::Slider>();
    Step();
    EXPECT_EQ(TextIn(level, "Level"), "1");
    EXPECT_EQ(bar.MaxValue(), 60); // To level 2; then 80 to level 3.
    m_economy.m_levels.AddXP(60 + 80 + 25);
    std::string levels;
    float highest = 0;
    for (int frame = 0; frame < 600 && Active() == "MainMenu"; ++frame)
    {
        Step();
        highest = std::max(highest, bar.NormalisedValue());
        if (const std::string now = TextIn(level, "Level"); !levels.ends_with(now))
            levels += now;
    }
    EXPECT_EQ(levels, "123");
    EXPECT_EQ(highest, 1);
    Pass(4);
    EXPECT_EQ(bar.Value(), 25);
    EXPECT_EQ(Active(), "LevelUpPopup");

    const auto& popup = *Engine::FindObject<LevelUpPopup>();
    EXPECT_EQ(TextIn(popup, "Level"), "3");
    EXPECT_EQ(TextIn(popup, "Amount"), std::to_string(m_economy.m_currency.Coins()));
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 0);
    Press("CollectButton");
    WaitFor("CustomizationUnlockedPopup"); // Level 3 brings an item.
    Press("ContinueButton");
    WaitFor("MainMenu");
    Pass(1);
    EXPECT_EQ(Active(), "MainMenu"); // They were seen.

    Fire("Settings");
    m_economy.m_levels.AddLevels(1);
    Pass(5);
    EXPECT_EQ(Active(), "Settings"); // They don't disturb.
    Fire("Back");
    WaitFor("LevelUpPopup");
}

TEST_F(GainTest, TheFirstMatchEndsWithItsPrizes)
{
    NUFManager::Instance()->SetNUFPart(NUFManager::FIRST_GAME);
    Flow().CreatePrivateRoom(GameMode::NUF).Forget();
    for (int frame = 0; frame < 60'000 && m_screens.State() != "LevelUpPopup"; ++frame)
        Step();
    EXPECT_EQ(m_screens.State(), "LevelUpPopup");
    Pass(5);
    Press("CollectButton");
    WaitFor("MainMenu");
}

TEST_F(GainTest, WithoutPrizesTheLevelsPopupCloses)
{
    Flow().Trigger("LevelUpPopup");
    Rest();
    Rest();
    EXPECT_EQ(Active(), "MainMenu");
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 1);
}

} // namespace Game
