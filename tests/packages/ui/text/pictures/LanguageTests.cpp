#include "engine/application/Application.h"
#include "engine/fonts/freetype/FreeTypeFonts.h"
#include "engine/objects/Find.h"
#include "engine/objects/Scene.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/ObjectFile.h"
#include "engine/text/Utf16.h"
#include "engine/window/Window.h"
#include "packages/ui/text/LocaliseText.h"
#include "tests/pictures/Pictures.h"

using namespace Engine;

namespace
{

const std::string Folder = "tests/packages/ui/text/pictures/";

// The game's content, but with this folder's texts and settings.
class TextsSource : public AssetSource
{
public:
    std::optional<std::string> Read(std::string_view path) const override
    {
        const auto own = FolderSource(Folder).Read(path.substr(path.rfind('/') + 1));
        return own ? own : m_content->Read(path);
    }

private:
    std::shared_ptr<const AssetSource> m_content = OpenContent();
};

class LanguageTest : public testing::Test
{
protected:
    Application m_application{
        {.m_assets = std::make_shared<TextsSource>(),
         .m_fonts = std::make_shared<FreeTypeFonts>(),
         .m_repeatable = true}};
    Context::Scope m_current{m_application.GetContext()};
};

} // namespace

TEST_F(LanguageTest, AScreenFollowsTheLanguage)
{
    const Window window(m_application, {.m_width = 540, .m_height = 700, .m_isOffscreen = true});
    ObjectFile::Contents contents;
    ObjectFile("Texts", FolderSource(Folder).Read("Texts.json").value()).Load(contents);
    GameObject::Place(contents.m_roots, SceneList::Current().Active());
    for (UI::LocaliseSmartText* text : FindObjects<UI::LocaliseSmartText>())
        text->m_parameters = {UI::SmartTextParser::Escape("<b>Zoë</b>")};
    for (const std::string language : {"english", "german", "arabic", "thai", "japanese"})
    {
        const Task<bool> change = Localisation::LocalisationManager::Instance()->ChangeLanguage(language);
        while (!change.IsComplete())
            m_application.Step();
        ASSERT_TRUE(change.Result());
        m_application.Step();
        m_application.Step();
        EXPECT_TRUE(Tests::LooksLike(GraphicsDevice::Current().Read(nullptr), Folder + language + ".png"));
    }
}

TEST_F(LanguageTest, LettersComeAndGoOneByOne)
{
    const Window window(m_application, {.m_width = 540, .m_height = 400, .m_isOffscreen = true});
    ObjectFile::Contents contents;
    ObjectFile("Fades", FolderSource(Folder).Read("Fades.json").value()).Load(contents);
    GameObject::Place(contents.m_roots, SceneList::Current().Active());
    m_application.Step();
    m_application.Step();
    EXPECT_TRUE(Tests::LooksLike(GraphicsDevice::Current().Read(nullptr), Folder + "Fades.png"));
}

// No language has letters of its own that its fonts lack.
TEST_F(LanguageTest, FontsHaveEveryLanguagesLetters)
{
    auto& fonts = *UI::GlobalFontList::Instance();
    for (const Localisation::LanguageDetails& language : Localisation::LanguageTable::Current().m_languages)
    {
        fonts.UnsetActiveOverride();
        for (const auto& set : fonts.m_overrideFontSets)
            if (set.m_name == language.m_key)
                fonts.SetActiveOverride(set.m_name);
        std::string words = language.m_title;
        for (const auto* list : {&language.m_dateFormat.m_longMonths, &language.m_dateFormat.m_shortMonths})
            for (const std::string& word : *list)
                words += word;
        for (const std::string& word : language.m_timeSpanFormatLong)
            words += word;

        UI::BidiContext shaped;
        UI::BidiEmbedding().ProcessRTL(ToUtf16(words), language.m_bidiMode, shaped);
        for (const char16_t letter : shaped.m_text)
            EXPECT_TRUE(letter == UnicodeData::NonChar || fonts.GetFont("Game")->HasCharacter(letter))
                << language.m_key << " " << std::hex << int(letter);
    }
}
