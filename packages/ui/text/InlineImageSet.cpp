#include "packages/ui/text/InlineImageSet.h"

#include "engine/objects/Values.h"

#include <algorithm>
#include <ranges>

namespace UI
{

namespace
{
const Engine::RegisteredType<InlineImageSet> s_set;
const Engine::RegisteredType<InlineImageSetGroup> s_group;
} // namespace

void AInlineImageSet::InlineImageInfo::Visit(Engine::Archive& archive)
{
    archive.Require("Key", m_key);
    archive.Require("Image", m_image);
    archive.Field("MatchingGlyphHeight", m_matchingGlyphHeight);
    archive.Field("Pivot", m_pivot);
    archive.Field("AdvanceOffset", m_advanceOffset);
    archive.Field("InheritColour", m_inheritColour);
    if (m_matchingGlyphHeight <= 0)
        archive.Fail("MatchingGlyphHeight has to be above 0");
}

float AInlineImageSet::InlineImageInfo::GetSpriteWidth(int glyphHeight) const
{
    return (m_image->Size().x + float(m_advanceOffset)) * ScaleAt(glyphHeight);
}

void InlineImageSet::Describe(Engine::TypeBuilder<InlineImageSet>& type)
{
    type.Base<AInlineImageSet>();
    type.Field<&InlineImageSet::m_inlineImageList>("m_InlineImageList");
}

const AInlineImageSet::InlineImageInfo* InlineImageSet::GetByKey(std::string_view key) const
{
    const auto found = std::ranges::find(m_inlineImageList, key, &InlineImageInfo::m_key);
    return found != m_inlineImageList.end() && found->m_image ? &*found : nullptr;
}

void InlineImageSetGroup::Describe(Engine::TypeBuilder<InlineImageSetGroup>& type)
{
    type.Base<AInlineImageSet>();
    type.Fields<&InlineImageSetGroup::m_inlineImageSets>();
}

void InlineImageSetGroup::AddRealtimeInlineImageSet(InlineImageSet& set)
{
    m_realtimeInlineImageSets.emplace_back(&set);
    m_setChanges.clear();
    m_onImageSetChanged.Raise();
}

void InlineImageSetGroup::RemoveRealtimeInlineImageSet(const InlineImageSet& set)
{
    std::erase(m_realtimeInlineImageSets, &set);
    m_setChanges.clear();
    m_onImageSetChanged.Raise();
}

void InlineImageSetGroup::FollowSets() const
{
    for (const auto* sets : {&m_realtimeInlineImageSets, &m_inlineImageSets})
        for (const Engine::Ref<InlineImageSet>& set : *sets)
            if (set)
                m_setChanges.emplace_back(set->m_onImageSetChanged, [this] { m_onImageSetChanged.Raise(); });
}

const AInlineImageSet::InlineImageInfo* InlineImageSetGroup::GetByKey(std::string_view key) const
{
    if (m_setChanges.empty())
        FollowSets();
    for (const auto* sets : {&m_realtimeInlineImageSets, &m_inlineImageSets})
        for (const Engine::Ref<InlineImageSet>& set : std::views::reverse(*sets))
            if (const InlineImageInfo* image = set ? set->GetByKey(key) : nullptr)
                return image;
    return nullptr;
}

} // namespace UI
