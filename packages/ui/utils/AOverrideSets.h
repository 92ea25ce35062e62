#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Asset.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace UI
{

// The base of settings that are looked up by a key, where a named set can replace some of them all at once.
class AOverrideSets : public Engine::Asset
{
public:
    static constexpr int NoOverride = -1;

    // An index or name that there isn't leaves everything as it is.
    void SetActiveOverride(int index);
    void SetActiveOverride(std::string_view overrideName);
    void UnsetActiveOverride();
    int ActiveOverrideIndex() const { return m_activeOverrideIndex; }
    // Raised by these.
    Engine::Event<> m_overrideSetChanged;

protected:
    virtual std::size_t OverrideSetCount() const = 0;
    virtual std::string_view OverrideSetName(std::size_t index) const = 0;
    // What the sets replace, for warnings.
    virtual std::string_view Kind() const = 0;

    // The set that replaces now, if any.
    template<class Set>
    const Set* ActiveOf(const std::vector<Set>& sets) const
    {
        return m_activeOverrideIndex != NoOverride ? &sets[std::size_t(m_activeOverrideIndex)] : nullptr;
    }

    // None when the list has no item with that key.
    template<class Item>
    static const Item* Find(const std::vector<Item>& items, std::string_view key)
    {
        const auto found = std::ranges::find(items, key, &Item::m_key);
        return found != items.end() ? &*found : nullptr;
    }

private:
    int m_activeOverrideIndex = NoOverride;
};

} // namespace UI
