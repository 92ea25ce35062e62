#pragma once

#include "engine/events/Event.h"
#include "engine/graphics/Sprite.h"

#include <string>
#include <string_view>
#include <vector>

namespace UI
{

// The pictures that a text can have among its letters: "<img=coin/>".
class AInlineImageSet : public Engine::Asset
{
public:
    struct InlineImageInfo
    {
        std::string m_key = {};
        Engine::Ref<Engine::Sprite> m_image = {};
        int m_matchingGlyphHeight = 10; // Letters of this size have the picture in its own size.
        Engine::Vector2 m_pivot = {};   // What stands on the baseline, as a fraction of the picture.
        int m_advanceOffset = 2;        // Room behind it, in its own pixels.
        bool m_inheritColour = false;   // Takes the text's colour.

        float ScaleAt(int glyphHeight) const { return float(glyphHeight) / float(m_matchingGlyphHeight); }
        float GetSpriteWidth(int glyphHeight) const;

        void Visit(Engine::Archive& archive);
    };

    // None for an unknown key.
    virtual const InlineImageInfo* GetByKey(std::string_view key) const = 0;

    // To be raised after changes. Texts with the pictures are made anew.
    Engine::Event<> m_onImageSetChanged;
};

class InlineImageSet : public AInlineImageSet
{
public:
    std::vector<InlineImageInfo> m_inlineImageList; // The first one with a key counts.

    const InlineImageInfo* GetByKey(std::string_view key) const override;
    static void Describe(Engine::TypeBuilder<InlineImageSet>& type);
};

// Several sets as one. The last one that has a key counts, and those added at run time before the others.
class InlineImageSetGroup : public AInlineImageSet
{
public:
    std::vector<Engine::Ref<InlineImageSet>> m_inlineImageSets;

    void AddRealtimeInlineImageSet(InlineImageSet& set);
    void RemoveRealtimeInlineImageSet(const InlineImageSet& set);

    const InlineImageInfo* GetByKey(std::string_view key) const override;
    static void Describe(Engine::TypeBuilder<InlineImageSetGroup>& type);

private:
    void FollowSets() const;

    std::vector<Engine::Ref<InlineImageSet>> m_realtimeInlineImageSets;
    mutable std::vector<Engine::Subscription<>> m_setChanges; // From the first look-up on.
};

} // namespace UI
