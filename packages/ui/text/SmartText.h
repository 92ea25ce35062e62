#pragma once

#include "packages/ui/text/GlobalFontList.h"
#include "packages/ui/text/SmartTextGenerator.h"

namespace UI
{

// The interface's text: for all languages, with tags (SmartTextParser) and pictures among the letters. Texts by other
// people go through SmartTextParser::Escape.
class SmartText : public Engine::MaskableGraphic, public Engine::ILayoutElement
{
public:
    enum class BidiSetting
    {
        Off = 0,
        UseGlobalFlag = 2, // As the player's language is written.
        DetectFromText,
        LeftToRight,
        RightToLeft
    };

    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);
    const FontData& GetFontData() const { return m_fontData; }
    void SetFontData(const FontData& fontData);
    // One of them: label.SetFontData(&FontData::m_fontSize, 20)
    template<class T>
    void SetFontData(T FontData::*field, const std::type_identity_t<T>& value)
    {
        FontData fontData = m_fontData;
        fontData.*field = value;
        SetFontData(fontData);
    }
    void SetBidiSetting(BidiSetting setting);
    // For UseGlobalFlag. To see the game written the other way, it can be set: texts that are laid out from then on
    // follow, until the language changes.
    static Localisation::BidiMode GlobalBidiMode();
    static void SetGlobalBidiMode(Localisation::BidiMode mode);
    AInlineImageSet* ImageSet() const { return m_imageSet.Get(); }
    void SetImageSet(AInlineImageSet* imageSet);

    // The one of the GlobalFontList, or the text's own when it names none.
    Engine::Font* ActiveFont() const { return m_activeFont.Get(); }
    float PixelsPerUnit() const;

    // Keeps where each character stands, for carets.
    void SetCacheForInputField(bool cache);
    // Has the text as it is now laid out, drawn or not.
    const SmartTextGenerator& CachedSmartTextGenerator();

    Engine::Texture* MainTexture() override;

    float MinWidth() override { return 0; }
    float PreferredWidth() override;
    float MinHeight() override { return 0; }
    float PreferredHeight() override;

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<SmartText>& type);

protected:
    void OnPopulateMesh(Engine::Mesh& mesh) override;
    void UpdateMaterial() override;

private:
    SmartTextGenerationSettings GetGenerationSettings() const;
    Localisation::BidiMode GetBidiMode() const;
    void RefreshActiveFont();
    void FollowImageSet();
    void OnTexturesChanged();
    void SetImageTextures();

    std::string m_text;
    FontData m_fontData;
    BidiSetting m_bidiSetting = BidiSetting::Off;
    Engine::Ref<AInlineImageSet> m_imageSet;
    bool m_cacheForInputField = false;

    Engine::Ref<Engine::Font> m_activeFont;
    SmartTextGenerator m_textCache;
    SmartTextGenerator m_textCacheForLayout;
    std::vector<Engine::Ref<Engine::Texture>> m_inlineTextures; // Each has a sub-mesh behind the letters' one.
    bool m_isPopulating = false;

    Engine::Subscription<> m_textureRebuilt;
    Engine::Subscription<> m_imageSetChanged;
    Engine::Subscription<> m_fontsChanged;
    Engine::Subscription<> m_coloursChanged;
};
constexpr auto EnumNames(SmartText::BidiSetting)
{
    return Engine::NamesBetween<SmartText::BidiSetting::Off, SmartText::BidiSetting::RightToLeft>();
}

} // namespace UI
