#include "engine/graphics/Drawn.h"
#include "engine/text/Utf16.h"
#include "packages/ui/input/SmartTextInputField.h"
#include "tests/engine/ui/UITest.h"

#include <random>

#include <gmock/gmock.h>

using namespace UI;
using Engine::Key;
using Engine::KeyEvent;
using Engine::PointerEvent;
using Engine::ScreenKeyboard;
using Field = SmartTextInputField;

namespace
{

// A field of 200 by 40 pixels at (100, 100). Each letter is 10 pixels wide.
class InputFieldTest : public Engine::UITest
{
protected:
    InputFieldTest()
    {
        m_text.SetFontData(&FontData::m_font, &Engine::Asset::Create<Engine::Font>());
        m_text.SetFontData(&FontData::m_fontSize, 20);
        m_application.Step();
        m_field.m_onEndEdit.Add([this](const std::string& text) { m_log += "end:" + text + " "; });
        m_field.m_onSubmit.Add([this](const std::string& text) { m_log += "submit:" + text + " "; });
    }

    ~InputFieldTest() override { m_field.DeactivateInputField(); } // While there is a log to tell.

    static Field& MakeField(InputFieldTest& test)
    {
        return *test.Load(
                        R"({"name": "field", "components": [
                            {"type": "Engine::UIImage"},
                            {"type": "UI::SmartTextInputField", "m_TextComponent": "#2", "m_TextViewport": "#1"}],
                            "transform": {"type": "Engine::RectTransform", "anchorMin": [0, 0], "anchorMax": [0, 0],
                                          "pivot": [0, 0], "anchoredPosition": [100, 100], "sizeDelta": [200, 40]},
                            "children": [{"name": "view", "transform": {"id": 1, "type": "Engine::RectTransform",
                                "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
                                "children": [{"name": "text", "transform": {"type": "Engine::RectTransform",
                                    "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
                                    "components": [{"id": 2, "type": "UI::SmartText"}]}]}]})",
                        &test.m_canvas.GetTransform())
                    .GetComponent<Field>();
    }

    void Focus()
    {
        m_field.ActivateInputField();
        m_application.Step();
        m_application.Step();
    }
    void Press(const KeyEvent& key)
    {
        Engine::Input::Current().m_keys.push_back(key);
        m_application.Step();
    }
    void Type(std::string_view text)
    {
        while (!text.empty())
            Engine::Input::Current().m_keys.push_back({.m_character = Engine::TakeCodePoint(text)});
        m_application.Step();
    }
    std::pair<std::size_t, std::size_t> Selection() const
    {
        return {m_field.SelectionAnchorPosition(), m_field.SelectionFocusPosition()};
    }
    // What is drawn behind the text: the caret, or what is selected. From where the text begins.
    std::vector<Engine::Rect> Marks()
    {
        m_application.Step();
        std::vector<Engine::Rect> marks;
        const auto& draws = Engine::Drawn::Current().m_canvases.at(0)->Draws();
        if (draws.size() < 2 || draws[1].m_texture.Get() == &m_text.ActiveFont()->GetTexture())
            return marks;
        const std::vector<Engine::Vertex>& vertices = draws[1].m_mesh->m_vertices;
        for (std::size_t i = 0; i < vertices.size(); i += 4)
        {
            const auto corners = std::span(vertices).subspan(i, 4);
            const auto byX = [](const Engine::Vertex& v) { return v.m_position.x; };
            const auto byY = [](const Engine::Vertex& v) { return v.m_position.y; };
            const float left = std::ranges::min(corners, {}, byX).m_position.x;
            const float bottom = std::ranges::min(corners, {}, byY).m_position.y;
            marks.push_back(
                {left + 100, bottom, std::ranges::max(corners, {}, byX).m_position.x - left,
                 std::ranges::max(corners, {}, byY).m_position.y - bottom});
        }
        return marks;
    }

    Field& m_field = MakeField(*this);
    SmartText& m_text = *m_field.GetGameObject().GetComponentInChildren<SmartText>();
    std::string m_log;
};

// What a person expects of a text field, written down plainly.
struct PlainModel
{
    std::u16string m_text;
    std::size_t m_anchor = 0;
    std::size_t m_focus = 0;
    bool m_isRTL = false;

    static bool IsLetter(char16_t c) { return c != ' ' && c != ','; }

    std::size_t Step(std::size_t place, int way, bool word) const
    {
        const int length = int(m_text.size());
        int at = int(place);
        const auto letter = [&](int index) { return IsLetter(m_text[std::size_t(index)]); };
        if (!word)
            return std::size_t(std::clamp(at + way, 0, length));
        if (way > 0)
        {
            while (at < length && letter(at))
                ++at;
            while (at < length && !letter(at))
                ++at;
        }
        else
        {
            while (at > 0 && !letter(at - 1))
                --at;
            while (at > 0 && letter(at - 1))
                --at;
        }
        return std::size_t(at);
    }

    void Go(std::size_t place, bool selects)
    {
        m_focus = place;
        if (!selects)
            m_anchor = place;
    }

    void Replace(std::size_t from, std::size_t to, const std::u16string& with)
    {
        m_text.replace(from, to - from, with);
        Go(from + with.size(), false);
    }

    void Press(const KeyEvent& key)
    {
        const auto [from, to] = std::minmax({m_anchor, m_focus});
        const bool isWord = key.m_control && !key.m_shift;
        switch (key.m_key)
        {
        case Key::None:
            return Replace(from, to, std::u16string(1, char16_t(key.m_character)));
        case Key::Backspace:
            return Replace(isWord || from == to ? Step(from, -1, isWord) : from, to, u"");
        case Key::Delete:
            return Replace(from, isWord || from == to ? Step(to, 1, isWord) : to, u"");
        case Key::Home:
            return Go(0, key.m_shift);
        case Key::End:
            return Go(m_text.size(), key.m_shift);
        default:
        {
            const bool isForward = (key.m_key == Key::Right) != m_isRTL;
            if (from != to && !key.m_shift)
                return Go(isForward ? to : from, false);
            return Go(Step(m_focus, isForward ? 1 : -1, key.m_control), key.m_shift);
        }
        }
    }
};

// A platform's keyboard whose text the test writes.
struct FakeKeyboard : ScreenKeyboard
{
    struct State
    {
        std::string m_text;
        Status m_status = Status::Visible;
        int m_open = 0;
    };
    explicit FakeKeyboard(State& state) : m_state(state) { ++m_state.m_open; }
    ~FakeKeyboard() override { --m_state.m_open; }
    Status GetStatus() const override { return m_state.m_status; }
    std::string GetText() const override { return m_state.m_text; }
    void SetText(const std::string& text) override { m_state.m_text = text; }
    void SetCharacterLimit(int) override {}
    State& m_state;
};

} // namespace

TEST_F(InputFieldTest, TypingIsAsInAPlainTextInBothDirections)
{
    constexpr Key Keys[] = {Key::Backspace, Key::Delete, Key::Home, Key::End,
                            Key::Left,      Key::Right,  Key::Left, Key::Right};
    constexpr std::u16string_view Characters = u"abc  ,\u05D0\u05D1\u0628 1";
    const unsigned seed = std::random_device()();
    std::mt19937 random(seed);
    for (const bool isRTL : {false, true})
    {
        m_text.SetBidiSetting(isRTL ? SmartText::BidiSetting::RightToLeft : SmartText::BidiSetting::LeftToRight);
        m_field.SetText("");
        Focus();
        PlainModel model;
        model.m_isRTL = isRTL;
        for (int i = 0; i < 1500; ++i)
        {
            KeyEvent key;
            if (random() % 2 == 0)
                key.m_character = Characters[random() % Characters.size()];
            else
                key = {Keys[random() % std::size(Keys)], 0, random() % 3 == 0, random() % 4 == 0};
            model.Press(key);
            Engine::Input::Current().m_keys.push_back(key);
            if (random() % 3 == 0) // Several keys may come in one frame.
                continue;
            m_application.Step();
            ASSERT_EQ(m_field.GetText(), Engine::ToUtf8(model.m_text)) << "seed " << seed << ", key " << i;
            ASSERT_EQ(Selection(), std::pair(model.m_anchor, model.m_focus)) << "seed " << seed << ", key " << i;
        }
        m_application.Step();
        m_field.DeactivateInputField();
    }
}

TEST_F(InputFieldTest, OnlyFittingCharactersAreTaken)
{
    using Type = Field::ContentType;
    constexpr struct
    {
        Type m_type;
        std::string_view m_typed;
        std::string_view m_text;
    } Cases[] = {
        {Type::Standard, "a\tb \u00E9", "ab \u00E9"},
        {Type::IntegerNumber, "-1-2a3.", "-123"},
        {Type::DecimalNumber, "1.5,2", "1.52"},
        {Type::Alphanumeric, "a-B 1\u00E9", "aB1"},
        {Type::Name, "jANE o'BRIEN-smith''  x", "Jane O'Brien-Smith X"},
        {Type::Name, "\u00E9MILE \u03A3\u03A3", "\u00C9mile \u03A3\u03C3"},
        {Type::EmailAddress, "a.b..c@@d e", "a.b.c@de"},
        {Type::Pin, "12a", "12"}};
    for (const auto& [type, typed, text] : Cases)
    {
        m_field.SetText("");
        m_field.SetContentType(type);
        Focus();
        this->Type(typed);
        EXPECT_EQ(m_field.GetText(), text);
        m_field.DeactivateInputField();
        m_field.SetText("");
        m_field.SetText(typed);
        EXPECT_EQ(m_field.GetText(), text);
    }
    m_field.SetContentType(Type::IntegerNumber);
    m_field.SetText("-5");
    Focus();
    m_field.SetCaretPosition(0);
    this->Type("-1");
    EXPECT_EQ(m_field.GetText(), "-5");
    m_field.SelectAll();
    this->Type("-1");
    EXPECT_EQ(m_field.GetText(), "-1");
    m_field.SetCharacterLimit(2);
    this->Type("9");
    EXPECT_EQ(m_field.GetText(), "-1");
    m_field.SetText("12a3");
    EXPECT_EQ(m_field.GetText(), "12");
}

TEST_F(InputFieldTest, ASceneNamesAKindOfContent)
{
    Engine::GameObject& object = Load(
        R"({"name": "pin", "transform": {"type": "Engine::RectTransform"}, "components": [
        {"type": "UI::SmartTextInputField", "m_ContentType": "Pin", "m_TextComponent": "#text"}],
        "children": [{"name": "text", "components": [{"id": "text", "type": "UI::SmartText"}]}]})",
        &m_canvas.GetTransform());
    auto& text = *object.GetComponentInChildren<SmartText>();
    text.SetFontData(&FontData::m_font, m_text.ActiveFont());
    object.GetComponent<Field>()->SetText("1a2");
    EXPECT_EQ(object.GetComponent<Field>()->GetText(), "12");
    EXPECT_EQ(text.GetText(), "**");
}

TEST_F(InputFieldTest, KeysEndItAndCopy)
{
    std::string& clipboard = Engine::Device::Current().m_clipboard;
    m_field.SetText("one two");
    Focus();
    EXPECT_EQ(Selection(), std::pair(std::size_t(7), std::size_t(0)));
    Press({.m_key = Key::C, .m_control = true});
    EXPECT_EQ(clipboard, "one two");
    Press({.m_key = Key::End});
    Press({.m_key = Key::V, .m_control = true});
    EXPECT_EQ(m_field.GetText(), "one twoone two");
    Press({.m_key = Key::Escape});
    EXPECT_FALSE(m_field.IsFocused());
    EXPECT_EQ(m_field.GetText(), "one two");
    EXPECT_EQ(std::exchange(m_log, ""), "end:one two ");

    Press({.m_key = Key::Return, .m_character = '\n'}); // It is still selected.
    EXPECT_TRUE(m_field.IsFocused());
    Type("x");
    Press({.m_key = Key::Return, .m_character = '\n'});
    EXPECT_EQ(std::exchange(m_log, ""), "submit:x end:x ");

    m_field.SetContentType(Field::ContentType::Password);
    Focus();
    Type("secret");
    EXPECT_EQ(m_text.GetText(), "******");
    m_field.m_asteriskChar = "•";
    m_field.UpdateLabel();
    EXPECT_EQ(m_text.GetText(), "••••••");
    m_field.SelectAll();
    Press({.m_key = Key::X, .m_control = true});
    EXPECT_EQ(clipboard, "");
    EXPECT_EQ(m_field.GetText(), "");
}

TEST_F(InputFieldTest, InputMethodsShowTheirTextAtTheCaret)
{
    Engine::Input& input = Engine::Input::Current();
    m_field.SetText("ab");
    Focus();
    EXPECT_TRUE(input.m_wantsText);
    m_field.SetCaretPosition(1);
    input.m_composition = "\u3042\u3044";
    m_application.Step();
    EXPECT_EQ(m_text.GetText(), "a\u3042\u3044b");
    EXPECT_EQ(m_field.GetText(), "ab");
    EXPECT_EQ(Marks().at(0).x, 10 + 2 * 10);
    input.m_composition.clear();
    Press({.m_key = Key::Backspace}); // Took the last of its characters.
    EXPECT_EQ(m_text.GetText(), "ab");
    Type("\u611B");
    EXPECT_EQ(m_field.GetText(), "a\u611Bb");
    EXPECT_EQ(Selection().second, 2U);
}

TEST_F(InputFieldTest, PressesPlaceTheCaretAndSelect)
{
    m_field.SetText("one two");
    Tap({250, 120}); // The first press only takes the keys.
    m_application.Step();
    EXPECT_EQ(Selection(), std::pair(std::size_t(7), std::size_t(0)));
    m_clock->Advance(std::chrono::seconds(1));
    Tap({124, 120});
    EXPECT_EQ(Selection(), std::pair(std::size_t(2), std::size_t(2)));
    EXPECT_EQ(Marks().at(0).x, 20);
    m_clock->Advance(std::chrono::seconds(1));
    Tap({152, 120});
    Tap({152, 120});
    EXPECT_EQ(m_field.GetSelectedString(), "two");
    EXPECT_THAT(Marks(), testing::ElementsAre(Engine::Rect{40, 0, 30, 20}));

    // Outside of the field the selection goes on by itself, and the text follows.
    m_field.SetText(std::string(40, 'x'));
    m_clock->Advance(std::chrono::seconds(1));
    Act(PointerEvent::Phase::Down, {150, 120});
    Act(PointerEvent::Phase::Move, {250, 120});
    Act(PointerEvent::Phase::Move, {320, 120});
    m_application.Step();
    const std::size_t before = Selection().second;
    for (int i = 0; i < 10; ++i)
    {
        m_clock->Advance(std::chrono::milliseconds(51));
        m_application.Step();
    }
    EXPECT_EQ(Selection(), std::pair(std::size_t(5), before + 10));
    EXPECT_LT(m_text.GetRectTransform().AnchoredPosition().x, -90);
}

TEST_F(InputFieldTest, SelectionsFollowTheDirectionOfLetters)
{
    m_text.SetBidiSetting(SmartText::BidiSetting::LeftToRight);
    m_field.SetText("ab\u05D0\u05D1\u05D2");
    Focus();
    m_field.SetSelection(1, 3);
    EXPECT_THAT(Marks(), testing::ElementsAre(Engine::Rect{10, 0, 10, 20}, Engine::Rect{40, 0, 10, 20}));
    m_clock->Advance(std::chrono::seconds(1));
    Tap({142, 120}); // The left half of the first Hebrew letter: behind it.
    EXPECT_EQ(Selection().second, 3U);
}

TEST_F(InputFieldTest, CaretsMoveFromLineToLine)
{
    m_field.SetLineType(Field::LineType::MultiLineNewline);
    m_field.SetText("a long first line, and another");
    Focus();
    m_field.SetCaretPosition(3);
    Press({.m_key = Key::Down});
    EXPECT_EQ(Selection().second, 22U); // "a long first line, " is one line.
    Press({.m_key = Key::Home});
    Press({.m_key = Key::Return, .m_character = '\n'});
    EXPECT_EQ(m_field.GetText(), "a long first line, \nand another");
    Press({.m_key = Key::Up});
    Press({.m_key = Key::End, .m_shift = true});
    Press({.m_key = Key::Up});
    EXPECT_EQ(Selection().second, 0U);
}

TEST_F(InputFieldTest, TheTextStaysInViewAndReturns)
{
    m_field.SetText(std::string(30, 'x'));
    Focus();
    Press({.m_key = Key::End});
    const Engine::Rect caret = Marks().at(0);
    const float end = caret.x + m_text.GetRectTransform().AnchoredPosition().x;
    EXPECT_NEAR(end + caret.width, 200, 0.1F);
    Press({.m_key = Key::Backspace}); // The caret keeps its place.
    EXPECT_NEAR(Marks().at(0).x + m_text.GetRectTransform().AnchoredPosition().x, end, 0.1F);
    m_field.DeactivateInputField();
    EXPECT_EQ(m_text.GetRectTransform().AnchoredPosition().x, 0);
    EXPECT_TRUE(Marks().empty());
}

TEST_F(InputFieldTest, PlatformsMayBringTheirOwnKeyboard)
{
    FakeKeyboard::State state;
    Engine::ScreenKeyboards::Current().m_open = [&](const ScreenKeyboard::Settings& settings)
    {
        state.m_text = settings.m_text;
        state.m_status = ScreenKeyboard::Status::Visible;
        return std::make_unique<FakeKeyboard>(state);
    };
    int changes = 0;
    m_field.m_onValueChanged.Add([&](const std::string&) { ++changes; });
    m_field.SetLineType(Field::LineType::MultiLineSubmit);
    m_field.SetTextWithoutNotify("ab");
    Focus();
    EXPECT_EQ(state.m_text, "ab");
    EXPECT_EQ(Selection().second, 2U);
    state.m_text = "abcd";
    m_application.Step();
    EXPECT_EQ(m_field.GetText(), "abcd");
    EXPECT_EQ(changes, 1);
    state.m_text = "abcd\nnext";
    m_application.Step();
    EXPECT_EQ(std::exchange(m_log, ""), "submit:abcd end:abcd ");
    EXPECT_EQ(state.m_open, 0);

    Focus();
    state.m_text = "other";
    m_application.Step();
    state.m_status = ScreenKeyboard::Status::Canceled;
    m_application.Step();
    EXPECT_EQ(m_log, "end:abcd ");
    EXPECT_EQ(m_field.GetText(), "abcd");
}
