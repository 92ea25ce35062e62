#pragma once

#include "engine/objects/Asset.h"

#include <string>
#include <vector>

namespace Localisation
{

// A text by its id. It may hold places for parameters: "{0} coins".
struct StringTableEntry
{
    std::string m_key;
    std::string m_value;

    void Visit(Engine::Archive& archive);
};

// The texts of one language from one source.
class StringTableData : public Engine::Asset
{
public:
    std::vector<StringTableEntry> m_strings;

    static void Describe(Engine::TypeBuilder<StringTableData>& type);
};

} // namespace Localisation
