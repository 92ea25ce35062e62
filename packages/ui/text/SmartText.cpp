#include "packages/ui/text/SmartText.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/ui/text/MasterColourSmartText.h"

namespace UI
{

using Engine::Font;
using Engine::Vector2;
using Localisation::BidiMode;
using Localisation::LocalisationManager;

namespace
{

const Engine::RegisteredType<SmartText> s_type;
const Engine::RegisteredType<MasterColourSmartText> s_colourItem;

struct GlobalBidiSetting
{
    std::optional<BidiMode> m_mode; // None for the language's.
    Engine::Subscription<> m_languageChanged;
};
const Engine::ApplicationState<GlobalBidiSetting> s_globalBidi;

// Sets a flag for as long as it lives.
class FlagScope
{
public:
    explicit FlagScope(bool& flag) : m_flag(flag) { m_flag = true; }
    ~FlagScope() { m_flag = false; }
    FlagScope(const FlagScope&) = delete;
    FlagScope& operator=(const FlagScope&) = delete;

private:
    bool& m_flag;
};

} // namespace

void SmartText::Describe(Engine::TypeBuilder<SmartText>& type)
{
    type.Base<MaskableGraphic>();
    type.Fields<&SmartText::m_text, &SmartText::m_fontData, &SmartText::m_bidiSetting, &SmartText::m_imageSet>();
    type.Method<&SmartText::SetText>("SetText");
}

// ---- Settings ------------------------------------------------------------------------------------------------------

void SmartText::SetText(std::string text)
{
    if (m_text == text)
        return;
    m_text = std::move(text);
    SetVerticesDirty();
    SetLayoutDirty();
}

void SmartText::SetFontData(const FontData& fontData)
{
    if (m_fontData == fontData)
        return;
    m_fontData = fontData;
    RefreshActiveFont();
}

void SmartText::SetBidiSetting(BidiSetting setting)
{
    if (std::exchange(m_bidiSetting, setting) == setting)
        return;
    SetVerticesDirty();
    SetLayoutDirty();
}

void SmartText::SetImageSet(AInlineImageSet* imageSet)
{
    if (m_imageSet.Get() == imageSet)
        return;
    m_imageSet = imageSet;
    FollowImageSet();
    SetAllDirty();
}

void SmartText::SetCacheForInputField(bool cache)
{
    if (std::exchange(m_cacheForInputField, cache) != cache)
        SetVerticesDirty();
}

// ---- What the text follows -----------------------------------------------------------------------------------------

void SmartText::OnEnable()
{
    m_textCache.Invalidate(); // The font's texture may have changed meanwhile.
    m_textCacheForLayout.Invalidate();
    MaskableGraphic::OnEnable();
    RefreshActiveFont();
    FollowImageSet();
    if (GlobalFontList* fonts = GlobalFontList::Instance())
        m_fontsChanged = {fonts->m_overrideSetChanged, [this] { RefreshActiveFont(); }};
    if (MasterColourList* colours = MasterColourList::Instance())
        m_coloursChanged = {colours->m_overrideSetChanged, [this] { OnTexturesChanged(); }};
}

void SmartText::OnDisable()
{
    m_textureRebuilt.Reset();
    m_imageSetChanged.Reset();
    m_fontsChanged.Reset();
    m_coloursChanged.Reset();
    MaskableGraphic::OnDisable();
}

void SmartText::RefreshActiveFont()
{
    const GlobalFontList* fonts = m_fontData.m_globalFont.empty() ? nullptr : GlobalFontList::Instance();
    Font* font = fonts ? fonts->GetFont(m_fontData.m_globalFont) : nullptr;
    m_activeFont = font ? font : m_fontData.m_font.Get();
    m_textureRebuilt.Reset();
    if (m_activeFont && IsActiveAndEnabled())
        m_textureRebuilt = {m_activeFont->m_textureRebuilt, [this] { OnTexturesChanged(); }};
    SetAllDirty();
}

void SmartText::FollowImageSet()
{
    m_imageSetChanged.Reset();
    if (m_imageSet && IsActiveAndEnabled())
        m_imageSetChanged = {m_imageSet->m_onImageSetChanged, [this] { OnTexturesChanged(); }};
}

// The text is the same, but not what it is drawn with.
void SmartText::OnTexturesChanged()
{
    if (m_isPopulating)
        return; // By the letters that it asks for itself.
    m_textCache.Invalidate();
    m_textCacheForLayout.Invalidate();
    if (Engine::CanvasUpdateRegistry::Current().IsRebuildingGraphics())
        UpdateGeometry(); // This frame is drawn with the new texture already.
    else
        SetAllDirty();
}

BidiMode SmartText::GlobalBidiMode()
{
    const BidiMode ofLanguage =
        LocalisationManager::Exists() ? LocalisationManager::Instance()->GlobalBidiMode() : BidiMode::Off;
    return s_globalBidi->m_mode.value_or(ofLanguage);
}

void SmartText::SetGlobalBidiMode(BidiMode mode)
{
    s_globalBidi->m_mode = mode;
    if (LocalisationManager::Exists())
        s_globalBidi->m_languageChanged = {
            LocalisationManager::Instance()->OnLanguageChanged(), [] { s_globalBidi->m_mode.reset(); }};
}

BidiMode SmartText::GetBidiMode() const
{
    switch (m_bidiSetting)
    {
    case BidiSetting::UseGlobalFlag:
        return GlobalBidiMode();
    case BidiSetting::DetectFromText:
        return BidiMode::DetectFromText;
    case BidiSetting::LeftToRight:
        return BidiMode::LeftToRight;
    case BidiSetting::RightToLeft:
        return BidiMode::RightToLeft;
    default:
        return BidiMode::Off;
    }
}

// ---- Sizes ---------------------------------------------------------------------------------------------------------

float SmartText::PixelsPerUnit() const
{
    const Engine::Canvas* canvas = GetCanvas();
    if (!canvas)
        return 1;
    if (!m_activeFont || m_activeFont->IsDynamic())
        return canvas->ScaleFactor() > 0 ? canvas->ScaleFactor() : 1;
    return m_fontData.m_fontSize > 0 ? float(m_activeFont->FontSize()) / float(m_fontData.m_fontSize) : 1;
}

SmartTextGenerationSettings SmartText::GetGenerationSettings() const
{
    const float scale = PixelsPerUnit();
    const auto inPixels = [scale](int size) { return int(scale * float(size)); };
    SmartTextGenerationSettings settings;
    settings.m_font = m_activeFont.Get();
    settings.m_fontSize = inPixels(m_fontData.m_fontSize);
    settings.m_fontStyle = m_fontData.m_fontStyle;
    settings.m_colour = Engine::ToColour32(GetColour());
    settings.m_richText = m_fontData.m_richText;
    settings.m_bidiMode = GetBidiMode();
    settings.m_characterSpacing = m_fontData.m_characterSpacing;
    settings.m_lineSpacing = m_fontData.m_lineSpacing;
    settings.m_generationExtents = GetRectTransform().Size() * scale;
    settings.m_pivot = GetRectTransform().Pivot();
    settings.m_textAnchor = m_fontData.m_alignment;
    settings.m_alignByGeometry = m_fontData.m_alignByGeometry;
    settings.m_horizontalOverflow = m_fontData.m_horizontalOverflow;
    settings.m_verticalOverflow = m_fontData.m_verticalOverflow;
    settings.m_resizeTextForBestFit = m_fontData.m_bestFit && (!m_activeFont || m_activeFont->IsDynamic());
    settings.m_resizeTextMinSize = inPixels(m_fontData.m_minSize);
    settings.m_resizeTextMaxSize = inPixels(m_fontData.m_maxSize);
    settings.m_unruntWordFit = m_fontData.m_unruntWordFit;
    settings.m_unruntRatio = m_fontData.m_unruntRatio;
    return settings;
}

float SmartText::PreferredWidth()
{
    return std::ceil(
        m_textCacheForLayout.GetPreferredWidth(m_text, GetGenerationSettings(), m_imageSet.Get()) / PixelsPerUnit());
}

float SmartText::PreferredHeight()
{
    return m_textCacheForLayout.GetPreferredHeight(m_text, GetGenerationSettings(), m_imageSet.Get()) / PixelsPerUnit();
}

// ---- Drawing -------------------------------------------------------------------------------------------------------

Engine::Texture* SmartText::MainTexture()
{
    return m_activeFont ? &m_activeFont->GetTexture() : MaskableGraphic::MainTexture();
}

const SmartTextGenerator& SmartText::CachedSmartTextGenerator()
{
    const FlagScope isPopulating(m_isPopulating);
    SmartTextGenerationSettings settings = GetGenerationSettings();
    settings.m_cacheForInputField = m_cacheForInputField;
    m_textCache.Populate(m_text, settings, m_imageSet.Get());
    return m_textCache;
}

void SmartText::OnPopulateMesh(Engine::Mesh& mesh)
{
    if (!m_activeFont)
        return;
    CachedSmartTextGenerator();

    // The whole text moves to whole pixels as one.
    const Engine::Rect rect = GetRectTransform().GetRect();
    const Vector2 reference{
        Engine::FractionOf(m_fontData.m_alignment, 0) == 1 ? rect.XMax() : rect.x,
        Engine::FractionOf(m_fontData.m_alignment, 1) == 1 ? rect.y : rect.YMax()};
    const Vector2 rounding = PixelAdjustPoint(reference) - reference;
    const float scale = 1 / PixelsPerUnit();
    const auto place = [&](Engine::Vertex vertex)
    {
        vertex.m_position = {vertex.m_position.x * scale + rounding.x, vertex.m_position.y * scale + rounding.y, 0};
        return vertex;
    };
    const auto addQuad = [&](std::span<const Engine::Vertex> corners, std::size_t subMesh) {
        mesh.AddQuad({place(corners[0]), place(corners[1]), place(corners[2]), place(corners[3])}, subMesh);
    };

    const std::span letters(m_textCache.Verts());
    for (std::size_t i = 0; i < letters.size(); i += 4)
        addQuad(letters.subspan(i, 4), 0);

    m_inlineTextures.clear();
    for (const SmartTextGenerator::ImageRect& image : m_textCache.Images())
    {
        const auto known = std::ranges::find(m_inlineTextures, image.m_texture);
        const std::size_t subMesh = std::size_t(known - m_inlineTextures.begin()) + 1;
        if (known == m_inlineTextures.end())
        {
            m_inlineTextures.push_back(image.m_texture);
            mesh.m_subMeshes.resize(subMesh + 1);
        }
        addQuad(image.m_corners, subMesh);
    }
    SetImageTextures();
}

void SmartText::UpdateMaterial()
{
    MaskableGraphic::UpdateMaterial();
    SetImageTextures();
}

void SmartText::SetImageTextures()
{
    Engine::CanvasRenderer& renderer = GetRenderer();
    for (std::size_t i = 0; i < m_inlineTextures.size(); ++i)
    {
        renderer.SetMaterial(renderer.GetMaterial(), i + 1);
        renderer.SetTexture(m_inlineTextures[i].Get(), i + 1);
    }
}

} // namespace UI
