#include "packages/ui/text/FontData.h"

#include "engine/objects/Values.h"

namespace UI
{

void FontData::Visit(Engine::Archive& archive)
{
    archive.Field("m_GlobalFont", m_globalFont);
    archive.Field("m_Font", m_font);
    archive.Field("m_FontSize", m_fontSize);
    archive.Field("m_FontStyle", m_fontStyle);
    archive.Field("m_BestFit", m_bestFit);
    archive.Field("m_MinSize", m_minSize);
    archive.Field("m_MaxSize", m_maxSize);
    archive.Field("m_AlignByGeometry", m_alignByGeometry);
    archive.Field("m_Alignment", m_alignment);
    archive.Field("m_RichText", m_richText);
    archive.Field("m_HorizontalOverflow", m_horizontalOverflow);
    archive.Field("m_VerticalOverflow", m_verticalOverflow);
    archive.Field("m_LineSpacing", m_lineSpacing);
    archive.Field("m_CharacterSpacing", m_characterSpacing);
    archive.Field("m_UnruntWordFit", m_unruntWordFit);
    archive.Field("m_UnruntRatio", m_unruntRatio);
}

} // namespace UI
